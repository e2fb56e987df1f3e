/**
 * The environment that the person's own programs run in. An application that was started from a menu
 * has a poor one: what their profile adds, above all to `PATH`, only a login shell knows.
 */

import { randomBytes } from 'node:crypto'
import { userInfo } from 'node:os'
import { jsonObject } from '@zarvo/basics/json'
import type { System } from '../base/context.ts'
import { run } from './run.ts'

/** A profile may wait for a network that is away. */
const PATIENCE = 5000
const LARGEST = 4 * 1024 * 1024

/** The shell that the person logs in with. */
export function loginShell({ environment }: Pick<System, 'environment'>): string {
  if (process.platform === 'win32') return environment.COMSPEC || 'cmd.exe'
  return environment.SHELL || userInfo().shell || '/bin/sh'
}

/** Without what is meant for the service's own processes, secrets and switches alike. */
export function withoutOwn(environment: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const own = /^(ZARVO_.*|ELECTRON_RUN_AS_NODE|NODE_OPTIONS|NODE_CHANNEL_.*)$/
  return Object.fromEntries(Object.entries(environment).filter(([name]) => !own.test(name)))
}

/** Never fails: a profile that does not get ready leaves the environment of this process. */
export async function personEnvironment(system: System): Promise<NodeJS.ProcessEnv> {
  const given = withoutOwn(system.environment)
  if (process.platform === 'win32') return given
  // What the profile prints stands around it.
  const mark = randomBytes(16).toString('hex')
  const print = `'${process.execPath.replaceAll("'", `'\\''`)}' -p '"${mark}"+JSON.stringify(process.env)+"${mark}"'`
  try {
    const { output } = await run([loginShell(system), '-ilc', print], {
      // Under the application's runtime, this makes the program behave as Node.
      environment: { ...given, ELECTRON_RUN_AS_NODE: '1' },
      folder: system.home,
      timeoutMs: PATIENCE,
      maxBytes: LARGEST,
    })
    const found: unknown = JSON.parse(output.toString().split(mark)[1] ?? '')
    if (jsonObject(found)) return withoutOwn(found as NodeJS.ProcessEnv)
  } catch {
    // The shell is missing, takes other arguments, or its profile ended it.
  }
  system.log.note('the login shell gave no environment')
  return given
}
