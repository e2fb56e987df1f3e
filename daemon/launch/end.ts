/** Ends programs together with what they started. */

import { execFile } from 'node:child_process'
import { basename } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { Pauses } from '@zarvo/basics/pauses'
import { livingMembers, type Member, onHangUp, signalGroup } from './session.ts'

/** What a program gets to put its things in order, in milliseconds. */
const PATIENCE = 3000
/** The system takes its time only with a program that waits for a broken disk. */
const LAST_PATIENCE = 1000

/** Shells in which a person can take a job out of the shell's care, so that it lives on. */
const DISOWNING_SHELL = /^(bash|zsh|fish|m?ksh\w*)$/

/**
 * Ends the session that a program leads, gently first. Resolves when all of it is gone. The number must
 * still be the program's: call this at the latest when that one has just ended.
 */
export async function endSession(leader: number): Promise<void> {
  if (process.platform === 'win32') return endTree(leader)
  signal(livingMembers(leader), 'SIGTERM')
  await endRest(leader, () => true)
}

/**
 * Closes the terminal of a shell as people know it: the jobs hear of it, from the shell where that
 * knows which ones, and only those stay that were started or disowned to live on.
 */
export async function hangUp(leader: number, shell: string): Promise<void> {
  if (process.platform === 'win32') return endTree(leader)
  const disowns = DISOWNING_SHELL.test(basename(shell))
  if (disowns) signalGroup(leader, 'SIGHUP')
  else signal(livingMembers(leader), 'SIGHUP')
  await endRest(
    leader,
    ({ pid, group }) => group === leader || onHangUp(pid) !== 'stays',
    // Had it been told, it would have ended.
    ({ pid, group }) => group !== leader && disowns && onHangUp(pid) === 'ends',
  )
}

/** Waits for the members of a session that are to end, and forces those that do not. */
async function endRest(
  leader: number,
  isToEnd: (member: Member) => boolean,
  isSpared = (_member: Member) => false,
): Promise<void> {
  const rest = () => livingMembers(leader).filter(isToEnd)
  if (await isEmpty(rest, PATIENCE)) return
  const forced = () => rest().filter((member) => !isSpared(member))
  signal(forced(), 'SIGKILL')
  await isEmpty(forced, LAST_PATIENCE)
}

async function isEmpty(list: () => Member[], patience: number): Promise<boolean> {
  const last = performance.now() + patience
  const pauses = new Pauses(5, 100)
  while (list().length > 0) {
    if (performance.now() > last) return false
    await pause(pauses.next())
  }
  return true
}

/** Ends at once all that a program started, without waiting for it. */
export function killSession(leader: number): void {
  signal(livingMembers(leader), 'SIGKILL')
}

function signal(members: Member[], name: NodeJS.Signals): void {
  for (const group of new Set(members.map(({ group }) => group))) signalGroup(group, name)
}

function endTree(root: number): Promise<void> {
  return new Promise((resolve) => {
    execFile('taskkill', ['/PID', String(root), '/T', '/F'], { windowsHide: true }, () => resolve())
  })
}
