/** Finds programs by name, where the person's own shell would find them. */

import { constants } from 'node:fs'
import { access, readFile, stat } from 'node:fs/promises'
import { delimiter, isAbsolute, join } from 'node:path'
import { Refusal } from '@zarvo/basics/refusal'
import type { Command } from './run.ts'

/** A name alone: what holds a slash would be a path, and lead anywhere. */
const PROGRAM_NAME = /^[A-Za-z0-9][A-Za-z0-9._-]{0,63}$/

/**
 * How to start a program, or nothing when it is not installed. The folder that something works in is
 * never searched: whatever lies there may have come with foreign files.
 */
export async function findProgram(
  name: string,
  environment: NodeJS.ProcessEnv,
): Promise<Command | undefined> {
  if (!PROGRAM_NAME.test(name)) throw new Refusal(`“${name}” is not the name of a program.`)
  const isWindows = process.platform === 'win32'
  const endings = isWindows ? (environment.PATHEXT || '.EXE;.CMD').split(';') : ['']
  const folders = (environment.PATH ?? environment.Path ?? '').split(delimiter)
  for (const folder of folders.filter((folder) => isAbsolute(folder))) {
    for (const ending of endings) {
      const path = join(folder, name + ending)
      if (!(await isProgram(path))) continue
      if (!/\.(cmd|bat)$/i.test(path)) return [path]
      const script = scriptOf(await readFile(path, 'utf8'))
      const node = script && (await findProgram('node', environment))
      if (node) return [...node, join(folder, script)]
    }
  }
  return undefined
}

async function isProgram(path: string): Promise<boolean> {
  try {
    await access(path, constants.X_OK)
    return (await stat(path)).isFile()
  } catch {
    return false
  }
}

/**
 * The script that a package manager's command file runs, beside that file. Other command files would
 * need a shell, which would read our arguments as commands.
 */
export function scriptOf(commandFile: string): string | undefined {
  return /"%~?dp0%?\\([^"%]+\.[cm]?js)"/i.exec(commandFile)?.[1]
}
