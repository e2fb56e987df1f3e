/**
 * Serves Zarvo to the browsers of this computer until it is interrupted, and prints the link that
 * lets one in. Where that runs already, it only prints a further link.
 */

import { parseArgs } from 'node:util'
import type { Database } from '@zarvo/content-engine/database'
import { tryLock } from '../base/lock.ts'
import { Refusal } from '../base/refusal.ts'
import { openState } from '../base/state.ts'
import type { Command } from '../commands/command.ts'
import { openPasses } from './passes.ts'
import { startWebBridge } from './server.ts'

const USUAL_PORT = 47_600

export const web: Command = async ({ ground, words, print, interrupted }) => {
  const state = ground.use(openState)
  const wanted = portIn(words)
  const printLink = (port: number) => {
    const link = ground.use(openPasses).issue('link')
    // In one piece: whoever reads only the link may close the pipe behind it.
    print(
      `Open Zarvo in your browser: http://127.0.0.1:${port}/?link=${link}\n` +
        'The link works once, within the next 10 minutes.\n',
    )
  }

  const lock = tryLock(ground.surroundings.folder.webLock)
  if (!lock) {
    printLink(keptPort(state))
    return 0
  }
  const bridge = await startWebBridge(ground, wanted ?? keptPort(state))
  state.run(`INSERT OR REPLACE INTO device VALUES ('webPort', ?)`, String(bridge.port))
  printLink(bridge.port)
  await interrupted()
  const closed = bridge.close()
  // Whoever starts the next bridge must not be shown to this one any more.
  lock.release()
  await closed
  return 0
}

/** Browsers remember the address, so it stays the same from one start to the next. */
function keptPort(state: Database): number {
  const row = state.get<{ value: string }>(`SELECT value FROM device WHERE name = 'webPort'`)
  return row ? Number(row.value) : USUAL_PORT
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
