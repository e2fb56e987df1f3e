/**
 * The registry in which this device keeps the agent sessions and terminals that the person saved:
 * its records, the requests that read and change it, and the announcements that tell every window
 * when something moved.
 */

import type { AgentRunTrigger } from './content/desk-agent.ts'
import type { DeskReference } from './content/identity.ts'
import type { ExecutionCause } from './execution-cause.ts'

/** The stages of an explicit connection to the endpoint. */
export const EXECUTION_STAGES = ['checking', 'connecting', 'preparing'] as const
export type ExecutionStage = (typeof EXECUTION_STAGES)[number]

export interface ExecutionStatus {
  state: 'available' | 'connecting' | 'disconnected' | 'unavailable'
  reason: string
  cause?: ExecutionCause
  stage?: ExecutionStage
}

/** This device's endpoint, as the local service describes it. */
export interface EndpointIdentity {
  environmentId: string
  endpointId: string
}

/** The Desk that something started from. It grants nothing. */
export type AgentChatOrigin = DeskReference

/** The chat of an agent Desk that a session belongs to: its Main chat, a thread, a run or neither. */
export interface AgentChatRef extends AgentChatOrigin {
  main?: true
  thread?: { id: string; at: string; from?: string; subject?: string }
  run?: { trigger: AgentRunTrigger; at: string; late?: true; subject?: string }
}

interface ExecutionRecord extends EndpointIdentity {
  id: string
  title: string
  directory: string
  createdAt?: string
}

export interface ExecutionAgent extends ExecutionRecord {
  kind: 'agent'
  /** The harness's own conversation; `sessionId` is its reference in one text. */
  native: { provider: string; backendId: string; nativeId: string }
  sessionId: string
  /** The person's own name for the session, shown in place of the harness's title. */
  name?: string
  from?: AgentChatOrigin
  agent?: AgentChatRef
}

export interface ExecutionTerminal extends ExecutionRecord {
  kind: 'terminal'
  runtimeId?: string
  profile?: string
  /** The command-line agent session that the terminal runs. */
  agent?: { sessionId: string; providerName: string; title: string; directory: string }
}

export type ExecutionResource = ExecutionAgent | ExecutionTerminal

export type ExecutionCommand =
  | { type: 'put'; resource: ExecutionResource }
  | { type: 'remove'; id: string }

export interface ExecutionOperation {
  operationId: string
  /** The revision that the commands were computed from. */
  revision: number
  commands: ExecutionCommand[]
}

export type ExecutionRequest =
  | { method: 'local' | 'connect' | 'endpoint' | 'associations' | 'environment-snapshot' }
  | { method: 'apply-environment'; operation: ExecutionOperation }

export interface EnvironmentSnapshot {
  revision: number
  local: EndpointIdentity
  endpointStatus: ExecutionStatus
  /** By the id of the saved session or terminal. */
  statuses: Record<string, ExecutionStatus>
  resources: ExecutionResource[]
}

/** A Desk that the tools of a saved session read or changed. */
export interface SessionActivity extends AgentChatOrigin {
  sessionId: string
}

/** What the local service answers to each request. */
export interface ExecutionAnswers {
  local: EndpointIdentity
  /** The endpoint that has let this window in, started if it had to be. */
  connect: EndpointIdentity
  endpoint: { local: EndpointIdentity; status: ExecutionStatus }
  /** The latest activity comes first. */
  associations: { environment: EnvironmentSnapshot; activity: SessionActivity[] }
  'environment-snapshot': EnvironmentSnapshot
  'apply-environment': Pick<EnvironmentSnapshot, 'revision' | 'resources'>
}

/** What every window hears when something was saved or moved, here or elsewhere. */
export type ExecutionAnnouncement =
  | { type: (typeof PLAIN_ANNOUNCEMENTS)[number] }
  | { type: 'endpoint' }
  | { type: 'sessions'; revision: number }
  | ContentAnnouncement

/** The announcements that say only what should be read again. */
export const PLAIN_ANNOUNCEMENTS = [
  'calendar-sync',
  'sync',
  'notifications',
  'environment',
  'account',
  'browsers',
] as const

/** Saves of one store. The positions in its change feed come together or not at all. */
export interface ContentAnnouncement {
  type: 'content'
  storeId: string
  workIds: string[]
  after?: number
  cursor?: number
}
