/**
 * The environment that the person's own programs run in. An application that was started from a menu
 * has a poor one: what their profile adds, above all to `PATH`, only a login shell knows.
 */

import { randomBytes } from 'node:crypto'
import { userInfo } from 'node:os'
import { jsonObject } from '@zarvo/basics/json'
import type { System } from '../base/context.ts'
import { within } from '../base/within.ts'
import { run } from './run.ts'

/** A profile may wait for a network that is away. In milliseconds. */
const PATIENCE = 5000

/** The shell that the person logs in with. */
export function loginShell({ environment }: Pick<System, 'environment'>): string {
  if (process.platform === 'win32') return environment.COMSPEC || 'cmd.exe'
  return environment.SHELL || userInfo().shell || '/bin/sh'
}

/** Without what is meant for the service's own processes, secrets and switches alike. */
function withoutOwn(environment: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const own = /^(ZARVO_.*|ELECTRON_RUN_AS_NODE|NODE_OPTIONS|NODE_CHANNEL_.*)$/
  return Object.fromEntries(Object.entries(environment).filter(([name]) => !own.test(name)))
}

/**
 * Reads the environment, and answers how to get it. A profile that takes long is waited for once and read
 * to its end all the same: one that is broken off may leave locks behind that hold up every shell of the
 * person from then on. Until it is done, or when it fails, this process's own environment has to do.
 */
export function personEnvironment(system: System): () => Promise<NodeJS.ProcessEnv> {
  let environment = withoutOwn(system.environment)
  async function read() {
    const found = await environmentOfShell(system, environment)
    if (found) environment = found
    else system.log.note('the login shell gave no environment')
  }
  const soon = process.platform === 'win32' ? Promise.resolve() : within(PATIENCE, read())
  return async () => {
    await soon
    return environment
  }
}

async function environmentOfShell(
  system: System,
  given: NodeJS.ProcessEnv,
): Promise<NodeJS.ProcessEnv | undefined> {
  // What the profile prints stands around it.
  const mark = randomBytes(16).toString('hex')
  const node = `'${process.execPath.replaceAll("'", `'\\''`)}'`
  const print = `${node} -p '"${mark}"+JSON.stringify(process.env)+"${mark}"'`
  try {
    const { output } = await run([loginShell(system), '-ilc', print], {
      // Under the application's runtime, this makes the program behave as Node.
      environment: { ...given, ELECTRON_RUN_AS_NODE: '1' },
      folder: system.home,
    })
    const found: unknown = JSON.parse(output.toString().split(mark)[1] ?? '')
    return jsonObject(found) ? withoutOwn(found as NodeJS.ProcessEnv) : undefined
  } catch {
    // The shell is missing, takes other arguments, or its profile ended it.
    return undefined
  }
}
