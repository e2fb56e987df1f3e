/**
 * What a program that the service started has started in turn. The program leads a session of its own,
 * and all that came of it belongs there, except what left it to live on by itself. Within the session
 * a shell gives every job a group, and signals go to groups.
 */

import { readdirSync, readFileSync } from 'node:fs'

/**
 * The groups of a session in which something still runs. Where the system has no list of them, only
 * the leader's own group is known.
 */
export function livingGroups(leader: number): number[] {
  if (process.platform !== 'linux') return signalGroup(leader, 0) ? [leader] : []
  const groups = readdirSync('/proc').flatMap((entry) => {
    const { state, group, session } = standing(entry)
    return session === leader && state !== 'Z' && state !== 'X' ? [group] : []
  })
  return [...new Set(groups)]
}

interface Standing {
  state?: string
  group: number
  session?: number
}

function standing(pid: string): Standing {
  try {
    if (!/^\d/.test(pid)) return { group: 0 }
    const text = readFileSync(`/proc/${pid}/stat`, 'latin1')
    // The name in front may hold anything, brackets and blanks included.
    const [state, _parent, group, session] = text.slice(text.lastIndexOf(')') + 2).split(' ')
    return { state, group: Number(group), session: Number(session) }
  } catch {
    // It has ended meanwhile.
    return { group: 0 }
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
