/**
 * Looks for a folder on behalf of the host, which has few threads for disks and needs them for everybody.
 * A disk on a network that is gone keeps the one that asks for ever, so each path is asked for once at a time.
 */

import { realpath, stat } from 'node:fs/promises'
import { within } from '../base/within.ts'

/** In milliseconds. Disks that were asleep take some seconds. */
const PATIENCE = 20_000

const asked = new Map<string, Promise<string | undefined>>()

/** The path that leads there without links; nothing when there is no folder, or none that answers. */
export async function folderAt(path: string): Promise<string | undefined> {
  let looking = asked.get(path)
  if (!looking) {
    looking = look(path).finally(() => asked.delete(path))
    asked.set(path, looking)
  }
  let found: string | undefined
  await within(
    PATIENCE,
    looking.then((root) => void (found = root)),
  )
  return found
}

async function look(path: string): Promise<string | undefined> {
  try {
    const root = await realpath(path)
    return (await stat(root)).isDirectory() ? root : undefined
  } catch {
    return undefined
  }
}
