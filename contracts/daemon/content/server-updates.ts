/**
 * What a server tells of its own version and of updating itself. Servers of any age answer here, so
 * each answer is read field by field and only what this device understands is kept.
 */

import { fieldsOf } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import type { DeskReference } from './identity.ts'

/** The version of the channel interface that this device speaks. */
export const REMOTE_PROTOCOL = 5

export const SERVER_UPDATE_METHODS = {
  check: 'server.update.check',
  review: 'server.update.review',
  apply: 'server.update.apply',
} as const

/** The releases that a server follows; a stable release is published to both. */
export const SERVER_UPDATE_CHANNELS = ['beta', 'stable'] as const

export const SERVER_UPDATE_PHASES = [
  'current',
  'checking',
  'downloading',
  'ready',
  /** Fetched, but held back: `blocked` says why. */
  'waiting',
  'updating',
  /** The last check or download did not succeed: `cause` says why. A later attempt follows. */
  'failed',
  /** Its owner turned updating off. */
  'off',
  /** It does not run from an installed server bundle and never updates itself. */
  'source',
] as const
export type ServerUpdatePhase = (typeof SERVER_UPDATE_PHASES)[number]

/** Why a fetched update waits: work is running, or nothing would start the server again. */
export const SERVER_UPDATE_BLOCKS = ['busy', 'unsupervised'] as const

export const SERVER_UPDATE_CAUSES = [
  'offline',
  'signature',
  'checksum',
  'disk-full',
  'unpack',
  'unsupported-platform',
  'failed',
] as const

export interface ServerUpdateState {
  phase: ServerUpdatePhase
  channel: (typeof SERVER_UPDATE_CHANNELS)[number]
  version: string
  /** The newer version that was found. */
  available?: string
  blocked?: (typeof SERVER_UPDATE_BLOCKS)[number]
  cause?: (typeof SERVER_UPDATE_CAUSES)[number]
  checkedAt?: string
}

/** What installing the update now would stop. */
export interface ServerUpdateReview {
  /** The server that was reviewed; the update is applied to no other. */
  instanceId: string
  version: string
  available: string
  terminals: { id: string; title: string; quiet: boolean; work?: DeskReference }[]
  agents: number
  processes: number
  operations: number
}

/** The server restarts into the update, or it changed meanwhile and must be reviewed again. */
export type ServerUpdateApplied = { applied: true } | { applied: false; review: ServerUpdateReview }

const VERSION = 80
const TERMINALS = 1024
const TERMINAL_TITLE = 200

export type RemoteCompatibility = 'ok' | 'client-outdated' | 'server-outdated'

/** Whether this device and a server speak the same interface, and which of them must be updated. */
export function remoteCompatibility(status: unknown): RemoteCompatibility {
  const { protocol } = fieldsOf(status)
  const spoken = isWhole(protocol, 1) ? protocol : 1
  if (spoken === REMOTE_PROTOCOL) return 'ok'
  return spoken > REMOTE_PROTOCOL ? 'client-outdated' : 'server-outdated'
}

/** Nothing when the server reports no state, or one that cannot be read. */
export function parseServerUpdateState(value: unknown): ServerUpdateState | undefined {
  const { phase, channel, version, available, blocked, cause, checkedAt } = fieldsOf(value)
  if (
    !isOneOf(SERVER_UPDATE_PHASES, phase) ||
    !isOneOf(SERVER_UPDATE_CHANNELS, channel) ||
    !hasUnits(version, 1, VERSION)
  ) {
    return undefined
  }
  return {
    phase,
    channel,
    version,
    ...(hasUnits(available, 1, VERSION) && { available }),
    ...(isOneOf(SERVER_UPDATE_BLOCKS, blocked) && { blocked }),
    ...(isOneOf(SERVER_UPDATE_CAUSES, cause) && { cause }),
    ...(hasUnits(checkedAt, 1, 40) && { checkedAt }),
  }
}

export function parseServerUpdateReview(value: unknown): ServerUpdateReview {
  const { instanceId, version, available, terminals, agents, processes, operations } =
    fieldsOf(value)
  if (
    !hasUnits(instanceId, 1, VERSION) ||
    !hasUnits(version, 1, VERSION) ||
    !hasUnits(available, 1, VERSION) ||
    !Array.isArray(terminals) ||
    terminals.length > TERMINALS ||
    !isWhole(agents, 0) ||
    !isWhole(processes, 0) ||
    !isWhole(operations, 0)
  ) {
    throw unreadableReview()
  }
  return {
    instanceId,
    version,
    available,
    terminals: terminals.map(reviewedTerminal),
    agents,
    processes,
    operations,
  }
}

function reviewedTerminal(value: unknown): ServerUpdateReview['terminals'][number] {
  const { id, title, quiet, work } = fieldsOf(value)
  if (!hasUnits(id, 1, VERSION) || typeof title !== 'string' || typeof quiet !== 'boolean') {
    throw unreadableReview()
  }
  const { storeId, workId } = fieldsOf(work)
  return {
    id,
    title: title.slice(0, TERMINAL_TITLE),
    quiet,
    ...(hasUnits(storeId, 1, 200) && hasUnits(workId, 1, 200) && { work: { storeId, workId } }),
  }
}

function unreadableReview(): Error {
  return new Error('The server answered the update review in another format.')
}

export function parseServerUpdateApplied(value: unknown): ServerUpdateApplied {
  const { applied, review } = fieldsOf(value)
  if (applied === true) return { applied }
  if (applied === false) return { applied, review: parseServerUpdateReview(review) }
  throw new Error('The server answered the update in another format.')
}
