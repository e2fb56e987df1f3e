/**
 * What the interface's modules have to be. A page loads many of them only when they are needed, and when
 * the bridge has ended by then, whoever has its port is asked for them: the browser runs none that differs
 * from what the bridge had.
 */

import { createHash } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'

export interface ProgramIntegrity {
  /** The element for the main page; it has to stand before all modules. */
  element: string
  /** How the page's policy names it. */
  source: string
}

const digest = (data: string | Buffer) =>
  `sha256-${createHash('sha256').update(data).digest('base64')}`

/** `modules` is the folder of the built modules, and `path` where the pages find it. */
export async function programIntegrity(modules: string, path: string): Promise<ProgramIntegrity> {
  const names = await readdir(modules).catch(() => [])
  const digests = names
    .filter((name) => name.endsWith('.js'))
    .map(async (name) => [path + name, digest(await readFile(join(modules, name)))])
  const map = JSON.stringify({ integrity: Object.fromEntries(await Promise.all(digests)) })
  return { element: `<script type="importmap">${map}</script>`, source: `'${digest(map)}'` }
}
