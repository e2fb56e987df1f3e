/**
 * Serves Zarvo to the browsers of this computer until it is interrupted, and prints the link that
 * lets one in. Where that runs already, it only prints a further link.
 */

import { parseArgs } from 'node:util'
import { Refusal } from '@zarvo/basics/refusal'
import type { Database } from '@zarvo/sqlite/database'
import { takeLock, tryLock } from '@zarvo/sqlite/lock'
import type { Context } from '../base/context.ts'
import { deviceValue, keepDeviceValue, openState, saveIfPossible } from '../base/state.ts'
import type { Command } from '../commands/command.ts'
import { buildOf } from '../host-process/index.ts'
import { openCredentials } from './credentials.ts'
import { startWebBridge, USUAL_PORT } from './server.ts'
import { buildReplaced, succeed } from './succession.ts'

/** Starting to listen takes a moment; more only on a very busy computer. */
const START_PATIENCE = 10_000

export const web: Command = async ({ context, words, print, interrupted }) => {
  const { system } = context
  const build = buildOf(system.programs)
  const started = await startUnlessRunning(context, build, portIn(words))
  const port = started?.bridge.port ?? keptPort(context.use(openState))
  const link = context.use(openCredentials).issue('link', started !== undefined)
  // In one piece: whoever reads only the link may close the pipe behind it.
  print(
    `Open Zarvo in your browser: http://127.0.0.1:${port}/?link=${link}\n` +
      'The link works once, within the next 10 minutes.\n',
  )
  if (!started) return 0

  const watching = new AbortController()
  const interruption = interrupted()
  const isReplaced = await Promise.race([
    interruption.then(() => false),
    buildReplaced(system.programs, build, watching.signal).then(() => true),
  ])
  watching.abort()
  const closed = started.bridge.close()
  // Whoever starts the next bridge must not be shown to this one any more.
  started.lock.release()
  await closed
  if (!isReplaced) return 0
  context.close()
  return succeed(system, words, interruption)
}

/** Gives the bridge, or nothing when another process has one. The kept port is that bridge's then. */
async function startUnlessRunning(context: Context, build: string, wanted: number | undefined) {
  const { folder } = context.system
  const state = context.use(openState)
  // Who starts at the same moment waits until the first one has kept its port: a link that leads to
  // another port would tell its secret to whatever listens there.
  const starting = await takeLock(folder.webStartLock, START_PATIENCE)
  try {
    const lock = tryLock(folder.webLock)
    if (!lock) return
    const last = deviceValue(state, 'webBuild') ?? build
    // Pages of another build don't fit this one, and would go on as if they did.
    if (last !== build) context.use(openCredentials).endTokens()
    const bridge = await startWebBridge(context, wanted ?? keptPort(state))
    saveIfPossible(state, () => {
      keepDeviceValue(state, 'webBuild', build)
      keepDeviceValue(state, 'webPort', String(bridge.port))
    })
    return { bridge, lock }
  } finally {
    starting?.release()
  }
}

/** Browsers remember the address, so it stays the same from one start to the next. */
function keptPort(state: Database): number {
  return Number(deviceValue(state, 'webPort') ?? USUAL_PORT)
}

function portIn(words: readonly string[]): number | undefined {
  try {
    const { port } = parseArgs({ args: [...words], options: { port: { type: 'string' } } }).values
    if (port === undefined) return undefined
    if (/^\d+$/.test(port) && Number(port) > 0 && Number(port) < 65_536) return Number(port)
  } catch {
    // Words that nobody knows are refused like a port that is none.
  }
  throw new Refusal('Choose a port like this: zarvo web --port 47600')
}
