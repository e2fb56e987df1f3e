/** Ends programs together with what they started. */

import { execFile } from 'node:child_process'
import { setTimeout as pause } from 'node:timers/promises'
import { Pauses } from '@zarvo/basics/pauses'
import { livingGroups, signalGroup } from './session.ts'

/** What a program gets to put its things in order, in milliseconds. */
const PATIENCE = 3000
/** The system takes its time only with a program that waits for a broken disk. */
const LAST_PATIENCE = 1000

/**
 * Ends the session that a program leads, gently first. Resolves when all of it is gone. The number must
 * still be the program's: call this at the latest when that one has just ended.
 */
export async function endSession(leader: number): Promise<void> {
  if (process.platform === 'win32') return endTree(leader)
  signalSession(leader, 'SIGTERM')
  if (await isGone(leader, PATIENCE)) return
  signalSession(leader, 'SIGKILL')
  await isGone(leader, LAST_PATIENCE)
}

export function signalSession(leader: number, signal: NodeJS.Signals): void {
  for (const group of livingGroups(leader)) signalGroup(group, signal)
}

async function isGone(leader: number, patience: number): Promise<boolean> {
  const last = performance.now() + patience
  const pauses = new Pauses(5, 100)
  while (livingGroups(leader).length > 0) {
    if (performance.now() > last) return false
    await pause(pauses.next())
  }
  return true
}

function endTree(root: number): Promise<void> {
  return new Promise((resolve) => {
    execFile('taskkill', ['/PID', String(root), '/T', '/F'], { windowsHide: true }, () => resolve())
  })
}
