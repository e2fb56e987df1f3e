import { dirname } from 'node:path'
import { type Launch, run } from '../launch/index.ts'
import type { GitProgram } from './program.ts'

/** How to start the person's Git, or nothing when there is none. */
export async function findGit({ find, environment }: Launch): Promise<GitProgram | undefined> {
  const command = await find('git')
  const given = await environment()
  if (!command) return undefined
  // On a Mac without its tools for developers, this one only offers to install them.
  if (process.platform === 'darwin' && command[0] === '/usr/bin/git') {
    const asked = ['/usr/bin/xcode-select', '-p']
    const { code } = await run(asked, { folder: dirname(command[0]), environment: given })
    if (code !== 0) return undefined
  }
  return { command, path: given.PATH ?? given.Path ?? '' }
}
