/**
 * What a program that the service started has started in turn. The program leads a session of its own,
 * and all that came of it belongs there, except what left it to live on by itself. Within the session
 * a shell gives every job a group, and signals go to groups.
 */

import { spawnSync } from 'node:child_process'
import { readdirSync, readFileSync } from 'node:fs'

export interface Member {
  pid: number
  group: number
}

interface Standing extends Member {
  session: number
  isDead: boolean
  /** In the system's own measure; together with the number, it names a process for good. */
  startedAt: string
}

/**
 * Whatever still runs in a session. Where the system has no list that tells, it is only known whether
 * anything does in the leader's own group.
 */
export function livingMembers(leader: number): Member[] {
  if (process.platform !== 'linux') {
    return signalGroup(leader, 0) ? [{ pid: leader, group: leader }] : []
  }
  const living = () => processes().filter(({ session, isDead }) => session === leader && !isDead)
  const found = living()
  if (found.length > 0 || !signalGroup(leader, 0)) return found
  // It may have started after the list was read.
  lastList.at = -FRESH
  return living()
}

/** Reading them all takes milliseconds, and many programs may be ended at once. */
const FRESH = 10
let lastList = { at: -FRESH, processes: [] as Standing[] }

function processes(): Standing[] {
  if (performance.now() - lastList.at > FRESH) {
    const entries = readdirSync('/proc').filter((entry) => /^\d/.test(entry))
    const found = entries.flatMap((entry) => standingOf(Number(entry)) ?? [])
    lastList = { at: performance.now(), processes: found }
  }
  return lastList.processes
}

/** When a process started, or nothing when there is none of that number. */
export function startOf(pid: number): string | undefined {
  if (process.platform === 'linux') return standingOf(pid)?.startedAt
  const { stdout } = spawnSync('ps', ['-o', 'lstart=', '-p', String(pid)], {
    encoding: 'utf8',
    env: { LC_ALL: 'C' },
  })
  return stdout.trim() || undefined
}

function standingOf(pid: number): Standing | undefined {
  const text = read(`/proc/${pid}/stat`)
  if (text === undefined) return undefined
  // The name in front may hold anything, brackets and blanks included.
  const fields = text.slice(text.lastIndexOf(')') + 2).split(' ')
  const [state = '', _parent, group, session] = fields
  return {
    pid,
    group: Number(group),
    session: Number(session),
    isDead: 'ZX'.includes(state),
    startedAt: fields[19] ?? '',
  }
}

/** What a process does when its terminal is closed. */
export function onHangUp(pid: number): 'ends' | 'decides' | 'stays' {
  const status = read(`/proc/${pid}/status`) ?? ''
  const holds = (set: string) =>
    /[13579bdf]$/.test(RegExp(`^${set}:\\s*(\\w+)$`, 'm').exec(status)?.[1] ?? '')
  if (holds('SigIgn')) return 'stays'
  return holds('SigCgt') ? 'decides' : 'ends'
}

/** Processes end while they are looked at. */
function read(path: string): string | undefined {
  try {
    return readFileSync(path, 'latin1')
  } catch {
    return undefined
  }
}

/** Says whether there is anyone in the group; the signal 0 only asks. */
export function signalGroup(group: number, signal: NodeJS.Signals | 0): boolean {
  try {
    return process.kill(-group, signal)
  } catch {
    return false
  }
}
