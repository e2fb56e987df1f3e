/** The profile of the application's own pages, and one for each partition of outside pages. */
import { join } from 'node:path'
import { paths } from './paths.ts'
import { Session } from './session.ts'

const sessions = new Map<string, Session>()

function sessionOf(name: string): Session {
  const known = sessions.get(name)
  if (known) return known
  const made = new Session(() => join(paths.userData, 'chromium', name))
  sessions.set(name, made)
  return made
}

export const defaultSession = sessionOf('application')

export const session = {
  defaultSession,
  fromPartition: (partition: string) => sessionOf(partition.replace(/[^\w.-]/g, '-')),
}

export async function closeSessions(): Promise<void> {
  await Promise.all([...sessions.values()].map((open) => open.close()))
}
