/**
 * Serves Zarvo to the browsers of this computer until it is interrupted, and prints the link that
 * lets one in. Where that runs already, it only prints a further link.
 */

import { parseArgs } from 'node:util'
import { Refusal } from '@zarvo/basics/refusal'
import { takeLock, tryLock } from '@zarvo/sqlite/lock'
import type { Context } from '../base/context.ts'
import { keepDeviceValue, openState, saveIfPossible } from '../base/state.ts'
import type { Command } from '../commands/command.ts'
import { buildOf } from '../host-process/index.ts'
import { keptPort, LOOPBACK, ownHost, USUAL_PORT } from './address.ts'
import { commandOf } from './command-name.ts'
import { openCredentials } from './credentials.ts'
import { startWebBridge } from './server.ts'
import {
  type BridgeIdentity,
  buildReplaced,
  REPLACED,
  succeed,
  takePredecessor,
} from './succession.ts'

/** Starting to listen takes a moment; more only on a very busy computer. */
const START_PATIENCE = 10_000

export const web: Command = async ({ context, words, print, interrupted }) => {
  const { system } = context
  const build = buildOf(system.programs)
  const last = takePredecessor(system.environment)
  const started = await startUnlessRunning(
    context,
    last,
    portIn(words, commandOf(system.environment)),
  )
  const state = context.use(openState)
  const port = started?.bridge.port ?? keptPort(state)
  const link = context.use(openCredentials).issue('link', started !== undefined)
  // In one piece: whoever reads only the link may close the pipe behind it.
  print(
    `Open Zarvo in your browser: http://${ownHost(state, port)}:${port}/?link=${link}\n` +
      'The link works once, within the next 10 minutes.\n' +
      `If your browser does not find that address: http://${LOOPBACK}:${port}/?link=${link}\n`,
  )
  if (!started) return 0

  const watching = new AbortController()
  const interruption = interrupted()
  const isReplaced = await Promise.race([
    interruption.then(() => false),
    buildReplaced(system.programs, build, watching.signal).then(() => true),
  ])
  watching.abort()
  // Whoever starts the next bridge is not shown to this one any more, and waits for its port.
  const starting = await takeLock(context.system.folder.webStartLock, START_PATIENCE)
  started.lock.release()
  await started.bridge.close()
  starting?.release()
  if (!isReplaced) return 0
  if (last) return REPLACED
  context.close()
  return succeed(system, words, started.bridge, interruption)
}

/** Gives the bridge, or nothing when another process has one. The kept port is that bridge's then. */
async function startUnlessRunning(
  context: Context,
  last: BridgeIdentity | undefined,
  wanted: number | undefined,
) {
  const { folder } = context.system
  const state = context.use(openState)
  // Who starts at the same moment waits until the first one has kept its port: a link that leads to
  // another port would tell its secret to whatever listens there.
  const starting = await takeLock(folder.webStartLock, START_PATIENCE)
  try {
    const lock = tryLock(folder.webLock)
    if (!lock) return
    const bridge = await startWebBridge(context, last?.port ?? wanted ?? keptPort(state), last?.key)
    saveIfPossible(state, () => keepDeviceValue(state, 'webPort', String(bridge.port)))
    return { bridge, lock }
  } finally {
    starting?.release()
  }
}

function portIn(words: readonly string[], command: string): number | undefined {
  try {
    const { port } = parseArgs({ args: [...words], options: { port: { type: 'string' } } }).values
    if (port === undefined) return undefined
    if (/^\d+$/.test(port) && Number(port) > 0 && Number(port) < 65_536) return Number(port)
  } catch {
    // Words that nobody knows are refused like a port that is none.
  }
  throw new Refusal(`Choose a port like this: ${command} --port ${USUAL_PORT}`)
}
