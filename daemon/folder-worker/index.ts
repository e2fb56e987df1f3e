/**
 * The work on one open folder: its files are listed, read and saved here. This runs in a process of
 * its own, so that no folder, however large or hostile, holds up the host and its terminals.
 */

import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { Queue } from '@zarvo/basics/queue'
import { Refusal } from '@zarvo/basics/refusal'
import type { CheckoutAnswer, GitBranches } from '@zarvo/contracts/daemon/checkouts'
import { joinEntry, parentEntry } from '@zarvo/contracts/daemon/entry-paths'
import {
  MAX_PROJECT_FILE_BYTES,
  type ProjectEntry,
  type ProjectFile,
  type ProjectFileSave,
  type ProjectFileVersion,
} from '@zarvo/contracts/daemon/project-files'
import type { SourceRecoveryReview } from '@zarvo/contracts/daemon/source-recovery'
import type { FileChanges, SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import type { System } from '../base/context.ts'
import {
  atEntry,
  explained,
  inFolder,
  inOrder,
  prepareOrder,
  readFile,
  readFolder,
} from '../files/index.ts'
import type { GitProgram } from '../git/index.ts'
import {
  branchOf,
  checkoutOf,
  historyOf,
  idOf,
  mutationOf,
  pathOf,
  resolutionOf,
  saveOf,
} from './commands.ts'
import { Checkout } from './checkout/index.ts'
import { Journal } from './journal.ts'
import { mutate } from './mutations.ts'
import { pathIn } from './paths.ts'
import { projectFile } from './project-file.ts'
import { Recovery } from './recovery.ts'
import { Saving } from './saving.ts'
import { Shown } from './shown.ts'

/** What the folder's session tells, as far as only this process knows it. */
export type FolderState = Pick<SourceSession, 'fileWatching' | 'sourceRecovery'> & {
  generation: string
}

/** What windows hear of the folder. */
export type FolderNews = Omit<FileChanges, 'project'>

/** What is answered, by the names of the windows' calls. */
export interface FolderAnswers {
  /** What the host asks first of all. */
  state(): Promise<FolderState>
  listDirectory(directory: unknown): Promise<ProjectEntry[]>
  readProjectFile(file: unknown): Promise<ProjectFile>
  saveProjectFile(save: unknown, asker: Asker): Promise<{ file: ProjectFile }>
  mutateProjectFile(mutation: unknown): Promise<ProjectEntry>
  projectFileHistory(request: unknown): Promise<{ versions: ProjectFileVersion[] }>
  sourceRecovery(id: unknown): Promise<SourceRecoveryReview>
  retrySourceRecovery(id: unknown): Promise<void>
  resolveSourceRecovery(resolution: unknown): Promise<void>
  workCheckout(request: unknown, asker: Asker): Promise<CheckoutAnswer>
  gitBranches(argument: unknown, asker: Asker): Promise<GitBranches>
  /** Answers the new generation. */
  switchBranch(request: unknown, asker: Asker): Promise<string>
}

export interface Asker {
  /** Who typed what is to be saved. */
  typist: string
  /** How to start Git, where it is installed. */
  git?: GitProgram
}

export type FolderAnswer<Method extends keyof FolderAnswers> = Awaited<
  ReturnType<FolderAnswers[Method]>
>

export interface FolderQuestion {
  method: keyof FolderAnswers
  argument: unknown
  asker: Asker
}

export interface FolderWork {
  answer(question: FolderQuestion): Promise<unknown>
  /** Ends once everything that writes has ended. */
  close(): Promise<void>
}

const MOST_ENTRIES = 100_000

export function openFolder(
  system: System,
  root: string,
  tell: (news: FolderNews) => void,
): FolderWork {
  const journal = new Journal(join(system.folder.hosts, `${digestOf(root)}.sqlite`), system.now)
  const saving = new Saving(root, journal, system)
  const recovery = new Recovery(journal, saving)
  const checkout = new Checkout(root, system)
  const shown = new Shown(root, tell, system.log)
  const started = shown.start()
  // The folder is told to be open first.
  void started.then(() => setImmediate(prepareOrder))
  /** Everything that writes goes one after the other, in the order in which it was asked for. */
  const writes = new Queue()
  let sourceRecovery = journal.entries()
  write(() => saving.finish()).catch(system.log.fault)

  /** Runs something that writes, and tells when other texts wait for the person afterwards. */
  function write<Result>(work: () => Promise<Result>): Promise<Result> {
    return writes.run(async () => {
      try {
        return await work()
      } finally {
        checkout.outdate()
        const entries = journal.entries()
        if (JSON.stringify(entries) !== JSON.stringify(sourceRecovery)) {
          sourceRecovery = entries
          tell({ files: [], sourceRecovery })
        }
      }
    })
  }

  async function list(directory: string): Promise<ProjectEntry[]> {
    const path = pathIn(root, directory)
    await shown.see(path)
    const entries = await inFolder(root, path, readFolder)
    // A window could not show them, and everything else would wait for their names.
    if (entries.length > MOST_ENTRIES) throw new Refusal('This folder holds too much to list.')
    shown.listed(path, entries)
    return entries
      .sort(inOrder)
      .map(({ name, kind }) => ({ file: joinEntry(directory, name), name, kind }))
  }

  async function read(file: string): Promise<ProjectFile> {
    const path = pathIn(root, file)
    await shown.see(parentEntry(path))
    const disk = await atEntry(root, path, (place, name) =>
      readFile(place, name, MAX_PROJECT_FILE_BYTES),
    )
    return projectFile(file, disk)
  }

  async function save(given: ProjectFileSave, typist: string): Promise<{ file: ProjectFile }> {
    const { file, source: typed } = given
    const { revision, source = typed, isRepeated } = await saving.save(given, typist)
    // What the first answer told may have changed since, and nobody has heard of it yet.
    if (isRepeated) shown.changed(pathIn(root, file))
    return { file: projectFile(file, { revision, bytes: Buffer.from(source) }) }
  }

  const answers: FolderAnswers = {
    async state() {
      await started
      return { generation: journal.generation, fileWatching: shown.watching, sourceRecovery }
    },
    listDirectory: async (directory) => list(pathOf(directory)),
    readProjectFile: async (file) => read(pathOf(file)),
    async saveProjectFile(argument, { typist }) {
      const given = saveOf(argument)
      return write(() => save(given, typist))
    },
    async mutateProjectFile(argument) {
      const mutation = mutationOf(argument)
      return write(async () => {
        if (mutation.action === 'upload') saving.expectDraft(mutation.directory)
        const entry = await mutate(root, mutation)
        if (mutation.action === 'rename') journal.rename(mutation.file, entry.file)
        return entry
      })
    },
    projectFileHistory: async (request) => ({
      versions: journal.versions(historyOf(request).file),
    }),
    async sourceRecovery(argument) {
      const id = idOf(argument)
      return write(() => recovery.review(id))
    },
    async retrySourceRecovery(argument) {
      const id = idOf(argument)
      return write(() => recovery.retry(id))
    },
    async resolveSourceRecovery(argument) {
      const resolution = resolutionOf(argument)
      return write(() => recovery.resolve(resolution))
    },
    async workCheckout(argument, { git }) {
      const request = checkoutOf(argument)
      if (!git) return { notGit: true }
      const gitFolder = await checkout.gitFolder()
      if (gitFolder !== undefined) shown.seeGit(gitFolder)
      const { action, mode } = request
      return action === 'changes' ? checkout.changes(mode, git) : checkout.diff(request, git)
    },
    gitBranches: async (_, { git }) => (git ? checkout.branches(git) : { branches: [] }),
    async switchBranch(argument, { git }) {
      const { branch } = branchOf(argument)
      if (!git) throw new Refusal('Git is not installed on this computer.')
      return write(async () => {
        // Even if this process ends in the middle: what was typed before is about other files by then.
        const before = journal.generation
        const generation = journal.renew()
        try {
          await checkout.switchTo(branch, git)
          return generation
        } catch (failure) {
          journal.renew(before)
          throw failure
        }
      })
    },
  }

  return {
    async answer({ method, argument, asker }) {
      try {
        return await answers[method](argument, asker)
      } catch (failure) {
        throw explained(failure)
      }
    },
    async close() {
      shown.close()
      await writes.idle()
      journal.close()
    },
  }
}
