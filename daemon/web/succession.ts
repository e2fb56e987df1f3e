/**
 * What a running bridge does when Zarvo is updated. The programs that it came from are gone, and it
 * would not understand what newer ones save: it ends, and the new bridge runs in its place, in the
 * same terminal and at the same address.
 */

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { wait } from '@zarvo/basics/node/wait'
import type { System } from '../base/context.ts'
import { buildOf } from '../host-process/index.ts'

const LOOK_EVERY = 1000

/** Tells a new bridge in whose place it runs. */
const SUCCESSOR = 'ZARVO_WEB_SUCCESSOR'

/** Resolves once the programs of another build than this process's own lie where it began. */
export async function buildReplaced(
  programs: string,
  build: string,
  signal: AbortSignal,
): Promise<void> {
  const present = () => {
    try {
      return buildOf(programs)
    } catch {
      // It is just being written.
      return build
    }
  }
  while (present() === build && !signal.aborted) await wait(LOOK_EVERY, signal)
}

/** What browsers know a bridge by. */
export interface BridgeIdentity {
  port: number
  /** The secret that its pages know as well. */
  key: string
}

/**
 * The bridge in whose place this process runs one, if it does. It is forgotten with that: what this
 * process starts, down to the programs in terminals, takes nobody's place.
 */
export function takePredecessor(environment: NodeJS.ProcessEnv): BridgeIdentity | undefined {
  const [port, key] = environment[SUCCESSOR]?.split(' ') ?? []
  delete environment[SUCCESSOR]
  return port && key ? { port: Number(port), key } : undefined
}

/**
 * The status with which such a bridge asks for its own successor. One process runs all of them, or every
 * update would add another.
 */
export const REPLACED = 75

/** Runs the new bridge, and every later one after it, and resolves with the last one's status. */
export async function succeed(
  { programs, environment }: System,
  words: readonly string[],
  { port, key }: BridgeIdentity,
  interrupted: Promise<void>,
): Promise<number> {
  for (;;) {
    const bridge = spawn(process.execPath, [join(programs, 'daemon-cli.js'), 'web', ...words], {
      env: { ...environment, [SUCCESSOR]: `${port} ${key}` },
      stdio: 'inherit',
    })
    void interrupted.then(() => bridge.kill())
    const [status] = (await once(bridge, 'exit')) as [number | null]
    if (status !== REPLACED) return status ?? 0
  }
}
