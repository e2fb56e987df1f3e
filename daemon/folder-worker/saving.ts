/**
 * Puts what people typed into the folder's files. A file that another program changed in the meantime
 * keeps both changes. What cannot be saved stays in the journal until it can, or until the person has
 * chosen.
 */

import { randomUUID } from 'node:crypto'
import { lstat } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'
import { digestOf } from '@zarvo/basics/node/digest'
import { Refusal } from '@zarvo/basics/refusal'
import { decodeContentText } from '@zarvo/contracts/daemon/code-intelligence'
import { parentEntry } from '@zarvo/contracts/daemon/entry-paths'
import { MAX_PROJECT_FILE_BYTES, type ProjectFileSave } from '@zarvo/contracts/daemon/project-files'
import type { System } from '../base/context.ts'
import { forPerson } from '../base/refusal.ts'
import {
  atEntry,
  type DiskFile,
  errorCode,
  explained,
  inFolder,
  lockOf,
  makeFolders,
  type Place,
  readFile,
  removeDrafts,
  replaceFile,
  wasWritten,
} from '../files/index.ts'
import type { Journal, SaveOutcome, TypedText, Writing } from './journal.ts'
import { mergeTexts } from './merge.ts'
import { pathIn } from './paths.ts'

/** What lies where a text is to go: a file, with its text if it has one, or nothing. */
export interface Found {
  file?: DiskFile
  text: string | null
}

/** Says what to write where this was found; nothing when it is too early to tell. */
type Choose = (found: Found) => string | undefined

/** The text cannot be joined with what lies on disk. */
class Conflict extends Refusal {
  readonly disk: string | null

  constructor(disk: string | null) {
    super(
      disk === null
        ? 'The file is not on disk any more, or no text.'
        : 'The file was changed on disk in the same place.',
    )
    this.disk = disk
  }
}

/** A program that writes a file in pieces has finished after so many milliseconds of silence. */
const SETTLED = 50
const MAX_WAITS = 10
const MAX_ATTEMPTS = 50

export class Saving {
  readonly #root: string
  readonly #journal: Journal
  readonly #system: System
  readonly #draftFolders = new Set<string>()

  constructor(root: string, journal: Journal, system: System) {
    this.#root = root
    this.#journal = journal
    this.#system = system
  }

  /** A save that was done before is answered as it was then. */
  async save(
    { operationId, baseSource: baseline, source: accepted, file, revision }: ProjectFileSave,
    typist: string,
  ): Promise<SaveOutcome & { isRepeated?: true }> {
    // What can never be saved is not kept either.
    pathIn(this.#root, file)
    const request = digestOf(JSON.stringify([file, revision, accepted, baseline]))
    const known = this.#journal.outcome(operationId)
    if (known?.request === request) return { ...known, isRepeated: true }
    if (known) throw new Refusal('This save was sent before with another text.')
    // A text that could not be saved gives way to what the same window made of it since. One that was
    // loaded anew begins with the save that its page tried last.
    const present = this.#journal
      .retainedFor(file)
      .find(
        ({ typed }) =>
          typed.operationId === operationId ||
          (typed.typist === typist && typed.revision === revision),
      )
    const id = present?.typed.id ?? randomUUID()
    return this.saveText({ id, file, operationId, request, typist, baseline, revision, accepted })
  }

  /** Saves a text. One that cannot be saved is retained, and the refusal says so. */
  async saveText(typed: TypedText): Promise<SaveOutcome> {
    try {
      const outcome = await this.put(typed, joining(typed, this.#system.now))
      this.#journal.settle(typed, outcome)
      return outcome
    } catch (failure) {
      const reason = forPerson(explained(failure), this.#system.log)
      this.#retain(typed, reason)
      throw new Refusal(`${reason.message} Your text is retained in journal.`)
    }
  }

  #retain(typed: TypedText, reason: Refusal): void {
    try {
      this.#journal.retain(
        typed,
        reason instanceof Conflict
          ? { state: 'conflict', conflictId: randomUUID(), disk: reason.disk }
          : { state: 'pending', error: reason.message },
      )
    } catch (failure) {
      // The journal's disk may be full as well. The window still has the text, and has to know.
      this.#system.log.fault(failure)
      throw reason
    }
  }

  /** The text that lies on disk now, or why there is none where a file is. */
  async look(file: string): Promise<{ text: string | null; problem?: string }> {
    try {
      const found = await this.#at(file, find)
      if (!found) return { text: null }
      const isUnreadable = found.file && found.text === null
      return {
        text: found.text,
        ...(isUnreadable && { problem: 'This file has no text to show.' }),
      }
    } catch (failure) {
      return { text: null, problem: forPerson(explained(failure), this.#system.log).message }
    }
  }

  /** Writes what is chosen for the file that is there, as often as that one changes on the way. */
  async put(typed: TypedText, choose: Choose): Promise<SaveOutcome> {
    for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt += 1) {
      const tried = await this.#at(typed.file, async (place, name) => ({
        outcome: await this.#attempt(place, name, typed, choose),
      }))
      if (tried?.outcome) return tried.outcome
      if (tried) continue
      if (choose({ text: null }) === undefined) await pause(SETTLED)
      else await makeFolders(this.#root, pathIn(this.#root, parentEntry(typed.file)))
    }
    throw new Refusal('The file does not stop changing on disk.')
  }

  /** Works where a file lies. Nothing is answered when the folder in which it lay is gone as well. */
  async #at<Result>(
    file: string,
    work: (place: Place, name: string) => Promise<Result>,
  ): Promise<Result | undefined> {
    try {
      return await atEntry(this.#root, pathIn(this.#root, file), work)
    } catch (failure) {
      if (errorCode(failure) !== 'ENOENT') throw failure
      // The whole folder may be on a disk that comes back.
      await lstat(this.#root)
      return undefined
    }
  }

  async #attempt(
    place: Place,
    name: string,
    typed: TypedText,
    choose: Choose,
  ): Promise<SaveOutcome | undefined> {
    const { file, text } = await find(place, name)
    if (file && text === typed.accepted) return { revision: file.revision }
    const chosen = choose({ file, text })
    if (chosen === undefined) return void (await pause(SETTLED))
    if (file && text === chosen) return { revision: file.revision, source: chosen }

    const bytes = Buffer.from(chosen)
    this.expectDraft(parentEntry(typed.file))
    const isWritten = await replaceFile({
      place,
      name,
      was: file,
      bytes,
      lock: lockOf(this.#system.folder.locks, typed.file),
      note: (plan) => {
        const old = plan?.draft === undefined ? (text ?? '') : undefined
        const writing = plan && { text: chosen, before: file?.revision ?? '', ...plan, old }
        this.#journal.retain(typed, { state: 'writing', writing })
      },
    })
    if (!isWritten) return undefined
    return { revision: digestOf(bytes), source: chosen === typed.accepted ? undefined : chosen }
  }

  /** A draft may be left in this folder, if the process ends before it has a use. */
  expectDraft(folder: string): void {
    if (this.#draftFolders.has(folder)) return
    pathIn(this.#root, folder)
    this.#journal.expectDrafts(folder)
    this.#draftFolders.add(folder)
  }

  /** Brings to its end what the end of an earlier process cut off. */
  async finish(): Promise<void> {
    const unwritten: TypedText[] = []
    for (const { typed, standing } of this.#journal.cutOff()) {
      const writing = standing.state === 'writing' ? standing.writing : undefined
      if (writing && (await this.#wasWritten(typed, writing))) {
        const source = writing.text === typed.accepted ? undefined : writing.text
        this.#journal.settle(typed, { revision: digestOf(writing.text), source })
      } else {
        this.#journal.retain(typed, { state: 'writing' })
        unwritten.push(typed)
      }
    }
    for (const folder of this.#journal.draftFolders()) {
      // It may be gone, with all that lay in it.
      await inFolder(this.#root, pathIn(this.#root, folder), removeDrafts).catch(() => undefined)
    }
    this.#journal.forgetDrafts()
    // What cannot be saved now either waits for the person.
    for (const typed of unwritten) await this.saveText(typed).catch(() => undefined)
  }

  async #wasWritten(typed: TypedText, { text, old, ...plan }: Writing): Promise<boolean> {
    const path = pathIn(this.#root, typed.file)
    const cutOff = { ...plan, bytes: Buffer.from(text), old: Buffer.from(old ?? '') }
    try {
      return await atEntry(this.#root, path, (place, name) => wasWritten(place, name, cutOff))
    } catch {
      // Nothing is there to tell; saving finds out why.
      return false
    }
  }
}

async function find(place: Place, name: string): Promise<Found> {
  try {
    const file = await readFile(place, name, MAX_PROJECT_FILE_BYTES)
    return { file, text: (file.bytes && decodeContentText(file.bytes, true)) ?? null }
  } catch (failure) {
    if (errorCode(failure) === 'ENOENT') return { text: null }
    throw failure
  }
}

/** Writes the text over the one that it began from, and joins it with any other. */
function joining({ accepted, baseline, revision }: TypedText, now: () => Date): Choose {
  let waits = 0
  return ({ file, text }) => {
    if (file?.revision === revision && text !== null) return accepted
    const isSettled = file && now().getTime() - Number(file.stats.mtimeMs) >= SETTLED
    if (!isSettled && waits < MAX_WAITS) {
      waits += 1
      return undefined
    }
    const merged = text === null ? undefined : mergeTexts(accepted, baseline, text)
    if (merged === undefined) throw new Conflict(text)
    return merged
  }
}
