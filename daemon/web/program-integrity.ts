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
  /** Browsers load a module a second time if what the page's head asks for early does not say it too. */
  inHead: (markup: string) => string
}

const PRELOADS = /<link rel="modulepreload"[^>]* href="([^"]+)"/g

const digest = (data: string | Buffer) =>
  `sha256-${createHash('sha256').update(data).digest('base64')}`

/** `modules` is the folder of the built modules, and `path` where the pages find it. */
export async function programIntegrity(modules: string, path: string): Promise<ProgramIntegrity> {
  const names = await readdir(modules).catch(() => [])
  const digests = names
    .filter((name) => name.endsWith('.js'))
    .map(async (name) => [path + name, digest(await readFile(join(modules, name)))] as const)
  const integrity = new Map(await Promise.all(digests))
  const map = JSON.stringify({ integrity: Object.fromEntries(integrity) })
  return {
    element: `<script type="importmap">${map}</script>`,
    source: `'${digest(map)}'`,
    inHead: (markup) =>
      markup.replaceAll(
        PRELOADS,
        (link, module: string) => `${link} integrity="${integrity.get(module) ?? ''}"`,
      ),
  }
}
