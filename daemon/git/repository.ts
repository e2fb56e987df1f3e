/** Where Git keeps what belongs to a folder. Git is not asked: it would do as the folder tells it. */

import { lstat, stat } from 'node:fs/promises'
import { dirname, join, resolve } from 'node:path'
import { inFolder, opened, readFile } from '../files/index.ts'

export interface Repository {
  /** The folder whose files it follows. */
  workTree: string
  /** What belongs to this working tree alone, above all its index. */
  own: string
  /** What it has in common with further working trees of the same repository. */
  common: string
}

/** Files that only name another folder hold one line. */
const LARGEST_POINTER = 64 * 1024

/** The repository that a folder lies in. */
export async function repositoryAround(folder: string): Promise<Repository | undefined> {
  const found = await repositoryAt(folder)
  const above = dirname(folder)
  return found || above === folder ? found : repositoryAround(above)
}

/** The repository whose files begin at this very folder. */
export async function repositoryAt(workTree: string): Promise<Repository | undefined> {
  try {
    // A link to a folder would lead to somebody else's files.
    return await inFolder(workTree, '', async () => {
      const own = await ownFolder(workTree)
      await lstat(join(own, 'HEAD'))
      const common = await pointer(own, 'commondir').catch(() => undefined)
      return { workTree, own, common: common === undefined ? own : resolve(own, common) }
    })
  } catch {
    return undefined
  }
}

/** Of further working trees and of submodules, a file tells where it is. */
async function ownFolder(workTree: string): Promise<string> {
  const path = join(workTree, '.git')
  if ((await stat(path)).isDirectory()) return path
  const [, target = ''] = /^gitdir: (.+)$/s.exec(await pointer(workTree, '.git')) ?? []
  return resolve(workTree, target)
}

async function pointer(folder: string, name: string): Promise<string> {
  const { bytes } = await opened(folder, (place) => readFile(place, name, LARGEST_POINTER))
  return String(bytes).replace(/[\r\n]+$/, '')
}
