/**
 * Any folder of this computer, for windows and devices that browse it: what lies in it, and its files.
 * Only the named folder is reached, and no link on the way is followed.
 */

import { realpath, stat } from 'node:fs/promises'
import { jsonBytes } from '@zarvo/basics/json'
import { Queue } from '@zarvo/basics/queue'
import { hasUnits, isText } from '@zarvo/basics/text'
import {
  FILE_CHANNEL_LIMITS,
  type FileChannelCalls,
  remoteFileFolder,
  type RemoteFileCause,
  type RemoteFileEntry,
  type RemoteFileListing,
  type RemoteFileTarget,
} from '@zarvo/contracts/daemon/content/file-channel'
import { commandOf } from '../base/command-of.ts'
import type { System } from '../base/context.ts'
import { checked } from '../base/refusal.ts'
import { explained, FileRefusal, inFolder, inOrder, readFolder } from '../files/index.ts'
import type { GitProgram } from '../git/index.ts'
import { read, save } from './content.ts'
import { find } from './find.ts'

export { finishSaves } from './content.ts'

/** What has to look at disks, and is therefore answered in a process of its own. */
export type FileMethod = 'files.list' | 'files.find' | 'files.read' | 'files.save'

export type FileAnswer = FileChannelCalls[keyof FileChannelCalls]['answer']

/** How the process that answers says why it does not. */
export interface RefusedFile {
  refused: RemoteFileCause
}

export interface FileQuestion {
  method: FileMethod
  params: unknown
  /** How to start Git, where it is installed. */
  git?: GitProgram
}

/** Listings go in one frame, whoever asks for them. */
const LARGEST_LISTING = 180_000

const isFolder = (value: unknown) => checked(remoteFileFolder, value) === value
const isPath = (value: unknown) => hasUnits(value, 0, FILE_CHANNEL_LIMITS.pathUnits)
const target = { folder: isFolder, path: isPath }

type Save = RemoteFileTarget & { revision: string; source: string }

export function openFileChannel(system: System) {
  /** Of several that save one state of a file, only the first is to succeed. */
  const saves = new Queue()

  async function answer({ method, params, git }: FileQuestion): Promise<FileAnswer> {
    switch (method) {
      case 'files.list':
        return list(await found(commandOf<RemoteFileTarget>(params, target), system))
      case 'files.find': {
        const { folder } = commandOf<{ folder: string }>(params, { folder: isFolder })
        return find(await realFolder(folder, system), system, git)
      }
      case 'files.read':
        return {
          file: await read(await found(commandOf<RemoteFileTarget>(params, target), system)),
        }
      case 'files.save': {
        const { revision, source, ...named } = commandOf<Save>(params, {
          ...target,
          revision: (value) => hasUnits(value, 1, 100),
          source: (value) => isText(value, Infinity),
        })
        const file = await found(named, system)
        return { revision: await saves.run(() => save(file, revision, source, system)) }
      }
    }
  }

  return {
    answer: (question: FileQuestion) =>
      answer(question).catch((failure: unknown) => {
        throw explained(failure)
      }),
    close: saves.idle,
  }
}

async function found(
  { folder, path }: RemoteFileTarget,
  system: System,
): Promise<RemoteFileTarget> {
  return { folder: await realFolder(folder, system), path }
}

/** The person may name a folder by a link, which is then theirs to follow. */
async function realFolder(folder: string, { home }: System): Promise<string> {
  const path = folder.replace(/^~(?=\/|$)/, home)
  const real = await realpath(path).catch(() => undefined)
  if (real === undefined || !(await stat(real)).isDirectory()) throw new FileRefusal('unavailable')
  return real
}

async function list({ folder, path }: RemoteFileTarget): Promise<RemoteFileListing> {
  const entries: RemoteFileEntry[] = []
  let bytes = 0
  const inFolderOrder = (await inFolder(folder, path, readFolder)).sort(inOrder)
  for (const { name, kind } of inFolderOrder) {
    if (kind === 'symlink') continue
    const entry = { kind, name, path: path === '' ? name : `${path}/${name}` }
    bytes += jsonBytes(entry) + 1
    if (entries.length === FILE_CHANNEL_LIMITS.entries || bytes > LARGEST_LISTING) {
      return { entries, truncated: true }
    }
    entries.push(entry)
  }
  return { entries }
}
