/** The newest terminals of this device and of the person's servers together. */
import { serverTerminals, type TerminalServers } from './server-terminals.ts'

export interface RecentTerminal {
  id: string
  title: string
  directory: string
  createdAt?: string
  /** Known of another server's terminal. */
  running?: boolean
  /** Without an id it is this device. */
  server: { id?: string; name: string; state: 'available' | 'disconnected' | 'unavailable' }
}

/** What Home does with terminals, wherever they are. */
export interface HomeTerminals {
  list: () => Promise<{ terminals: readonly RecentTerminal[]; offline: boolean }>
  /** Another text once the list may have changed. */
  revision: () => string
  open: (terminal: RecentTerminal) => Promise<void>
  /** Answers the name that was saved. */
  rename: (terminal: RecentTerminal, name: string) => Promise<string>
  /** Asks where a new one is to start. */
  create: () => void
}

/** What has a date comes first, the newest on top; the rest keeps its order. */
export function newestFirst<Terminal extends { createdAt?: string }>(
  terminals: readonly Terminal[],
): Terminal[] {
  const time = ({ createdAt }: Terminal) => {
    const date = Date.parse(createdAt ?? '')
    return Number.isNaN(date) ? -Infinity : date
  }
  return terminals.toSorted((one, other) => {
    const [first, second] = [time(one), time(other)]
    return first === second ? 0 : second - first
  })
}

export async function recentTerminals(
  source: TerminalServers,
  local: () => Promise<readonly RecentTerminal[]> = () => Promise.resolve([]),
): Promise<{ terminals: RecentTerminal[]; offline: boolean }> {
  const [here, elsewhere] = await Promise.all([
    local().catch(() => undefined),
    serverTerminals(source).catch(() => ({ rows: [], offline: false })),
  ])
  if (!here && elsewhere.rows.length === 0) throw new Error('No terminals could be read.')

  const remote = elsewhere.rows.map(({ environment, terminal }): RecentTerminal => {
    const { id, title, directory, createdAt, running } = terminal
    const state = source.away?.(environment.id) === undefined ? 'available' : 'disconnected'
    return {
      id,
      title,
      directory,
      ...(createdAt !== undefined && { createdAt }),
      running,
      server: { ...environment, state },
    }
  })
  return { terminals: newestFirst([...(here ?? []), ...remote]), offline: elsewhere.offline }
}
