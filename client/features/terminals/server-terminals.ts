/** The terminals on the person's other servers, with what is still known of those that are away. */
import type { RemoteTerminal } from '@zarvo/contracts/daemon/content/terminal-channel'

export interface TerminalServer {
  id: string
  name: string
}

/** A terminal as its server lists it. */
export type ServerTerminal = RemoteTerminal & { createdAt?: string }

export interface TerminalServers {
  /** The servers that can be asked; `offline` when there are others and none of them can. */
  servers: () => Promise<{ online: readonly TerminalServer[]; offline: boolean }>
  terminals: (environmentId: string) => Promise<readonly ServerTerminal[]>
  /** The word for why a server cannot be used now; nothing for one that can, or is the person's no more. */
  away?: (environmentId: string) => string | undefined
  rename?: (environmentId: string, id: string, title: string) => Promise<ServerTerminal>
  remove?: (environmentId: string, id: string) => Promise<unknown>
}

export interface ServerRow {
  environment: TerminalServer
  terminal: ServerTerminal
}

export const serverRowKey = ({ environment, terminal }: ServerRow) =>
  `${environment.id}:${terminal.id}`

/** What each server answered last, for as long as whoever asks is there. */
const answers = new WeakMap<TerminalServers, Map<string, readonly ServerRow[]>>()

export async function serverTerminals(
  source: TerminalServers,
): Promise<{ rows: ServerRow[]; offline: boolean }> {
  const { online, offline } = await source.servers()
  const kept = (source.away && answers.get(source)) ?? new Map<string, readonly ServerRow[]>()
  if (source.away) answers.set(source, kept)
  const isAway = (id: string) => source.away?.(id) !== undefined

  const asked = online.filter(({ id }) => !isAway(id))
  const read = await Promise.all(
    asked.map(async (environment) => {
      const terminals = await source.terminals(environment.id).catch(() => [])
      const rows = terminals
        .filter(({ agent }) => !agent)
        .map((terminal) => ({ environment, terminal }))
      kept.set(environment.id, rows)
      return rows
    }),
  )
  const askedIds = new Set(asked.map(({ id }) => id))
  for (const id of kept.keys()) {
    if (askedIds.has(id)) continue
    if (isAway(id)) read.push([...(kept.get(id) ?? [])])
    else kept.delete(id)
  }
  return { rows: read.flat(), offline }
}
