/** Reads single files for a device, and saves texts over what it has read. */

import { rmSync } from 'node:fs'
import { mkdir, readdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { contentFileMedia, decodeContentText } from '@zarvo/contracts/daemon/code-intelligence'
import {
  FILE_CHANNEL_LIMITS,
  type RemoteFile,
  type RemoteFileTarget,
} from '@zarvo/contracts/daemon/content/file-channel'
import { joinEntry } from '@zarvo/contracts/daemon/entry-paths'
import type { System } from '../base/context.ts'
import { readJsonFile, writePrivateFile } from '@zarvo/basics/node/private-file'
import { atEntry, FileRefusal, lockOf, readFile, replaceFile, wasWritten } from '../files/index.ts'

const { textBytes, imageBytes } = FILE_CHANNEL_LIMITS

export async function read({ folder, path }: RemoteFileTarget): Promise<RemoteFile> {
  const medium = contentFileMedia(path, '')
  const isImage = medium?.kind === 'image'
  const { bytes, revision, stats } = await atEntry(folder, path, (place, name) =>
    readFile(place, name, isImage ? imageBytes : textBytes),
  )
  const unreadable = { kind: 'unreadable', size: Number(stats.size) } as const
  if (!bytes) return { ...unreadable, reason: 'too-large' }
  if (isImage) {
    return { kind: 'image', mediaType: medium.mediaType, base64: bytes.toString('base64') }
  }
  const text = decodeContentText(bytes, true)
  return text === undefined
    ? { ...unreadable, reason: 'not-text' }
    : { kind: 'text', text, revision }
}

/** What a save leaves behind when it is cut off. */
interface Note extends RemoteFileTarget {
  draft?: string
  source: string
  /** The text that was there before. */
  old: string
}

const notesOf = ({ folder }: System) => join(folder.run, 'saves')

/** Answers the new revision. A save that is sent again succeeds again. */
export async function save(
  { folder, path }: RemoteFileTarget,
  revision: string,
  source: string,
  system: System,
): Promise<string> {
  const bytes = Buffer.from(source)
  if (bytes.length > textBytes) throw new FileRefusal('too-large')
  const file = joinEntry(folder, path)
  const noteFile = join(notesOf(system), digestOf(file))
  await mkdir(notesOf(system), { recursive: true })

  const isSaved = await atEntry(folder, path, async (place, name) => {
    const was = await readFile(place, name, textBytes)
    const old = was.bytes && decodeContentText(was.bytes, true)
    if (old === undefined) throw new FileRefusal('not-text')
    if (old === source) return true
    return (
      was.revision === revision &&
      replaceFile({
        place,
        name,
        was,
        bytes,
        lock: lockOf(system.folder.locks, file),
        note(plan) {
          const note: Note = { folder, path, ...plan, source, old }
          if (plan) writePrivateFile(noteFile, JSON.stringify(note))
          else rmSync(noteFile, { force: true })
        },
      })
    )
  })
  await rm(noteFile, { force: true })
  if (!isSaved) throw new FileRefusal('changed')
  return digestOf(bytes)
}

/** Brings to its end what the end of an earlier process cut off. */
export async function finishSaves(system: System): Promise<void> {
  for (const name of await readdir(notesOf(system)).catch(() => [])) {
    const noteFile = join(notesOf(system), name)
    const note = readJsonFile(noteFile) as Note | undefined
    if (note) await finish(note).catch(system.log.fault)
    await rm(noteFile, { force: true })
  }
}

/** A new text that is not in its place yet stays with the device that sent it. */
function finish({ folder, path, draft, source, old }: Note): Promise<unknown> {
  return atEntry(folder, path, async (place, name) => {
    if (draft !== undefined) return rm(place.at(draft), { force: true })
    const [bytes, before] = [Buffer.from(source), Buffer.from(old)]
    return wasWritten(place, name, { bytes, old: before, before: digestOf(before) })
  })
}
