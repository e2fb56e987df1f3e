/**
 * The methods by which a paired device works with the agent sessions of one of the person's servers.
 * A live conversation has exactly one driver, the server's agent host, which receives every command.
 */

import type { StagedPart } from './file-channel.ts'
import type { DeskReference } from './identity.ts'

export const AGENT_CHANNEL_METHODS = {
  groups: 'agents.groups',
  sessions: 'agents.sessions',
  activity: 'agents.activity',
  request: 'agents.request',
  watch: 'agents.watch',
  start: 'agents.start',
  chunk: 'agents.chunk',
  backends: 'agents.backends',
  create: 'agents.create',
  content: 'agents.content',
  native: 'agents.native',
  connect: 'agents.connect',
  rename: 'agents.rename',
  remove: 'agents.remove',
} as const

/**
 * The `agentContent` of a server whose agents read Desks through the cloud, with a token that the
 * device obtains for each session. Other servers refuse such a token.
 */
export const AGENT_CONTENT_STATUS = 'cloud'

/** An agent that a server can start. */
export interface AgentBackend {
  id: string
  name: string
  provider: string
  version?: string
  /** Its harness is installed and can be used. */
  available: boolean
  /** It can start new sessions. */
  create: boolean
}

export interface RemoteAgentSession {
  id: string
  sessionId: string
  title: string
  /** The person gave it its name. */
  named?: boolean
  provider: string
  directory: string
  createdAt?: string
  desks: DeskReference[]
  /** The agent Desk whose chat it is. */
  agent?: DeskReference
  /** The Desk binding it runs under, where it has one of its own. */
  work?: DeskReference
}

export interface RemoteAgentPage {
  sessions: RemoteAgentSession[]
  next?: string
}

/** Grouped by Desk it names its `work`, save for sessions with no Desk; by agent its `provider`. */
export interface RemoteAgentGroup extends RemoteAgentPage {
  count: number
  work?: DeskReference
  provider?: string
}

export interface RemoteAgentCreated {
  session: RemoteAgentSession
  /** The new terminal in which a command-line harness runs. */
  terminalId?: string
}

/** A command for the agent host; the server adds the conversation and the Desk by itself. */
export interface RemoteAgentCommand {
  action: 'chat-send' | 'chat-stop' | 'ui' | 'sessions' | 'state' | 'list' | 'attach'
  [field: string]: unknown
}

export interface RemoteAgentAttached {
  attached: {
    sessionId: string
    id: string
    work?: DeskReference
    title: string
    directory: string
  }
}

export interface RemoteAgentActivity {
  sessionId: string
  activity: string
  title: string
  revision: number
}

export type RemoteAgentActivityEvent =
  /** Forget what was reported before. */
  { reset: true } | { sessions: RemoteAgentActivity[] }

export type RemoteAgentWatchEvent =
  | { conversation: unknown }
  | { error: string; cause: RemoteAgentCause }
  /** A piece of an event too large for one frame: the texts of one `part` join to its JSON. */
  | { part: string; text: string; end: boolean }

/** Conversations in the harnesses' own histories that no Desk holds yet. */
export interface RemoteAgentNative {
  scanId: string
  conversations: { id: string; title: string; directory: string; createdAt?: string }[]
}

/** Why a server refused a request about an agent. */
export type RemoteAgentCause = 'runtime-stopped' | 'unavailable' | 'refused'

/** A new session of a backend, or a chat of an agent Desk. */
export type RemoteAgentCreation = { contentToken?: string } & (
  | { backend: string; from?: DeskReference; directory?: string }
  | { agent: DeskReference & { main?: boolean }; message?: string }
)

/** Sessions of one Desk (null for those with none), of one agent, or all of them. */
export type RemoteAgentPageRequest = { after?: string; limit: number } & (
  | { workId?: string | null }
  | { provider?: string }
)

/**
 * What each method takes and answers. `agents.activity` goes on with `RemoteAgentActivityEvent`s and
 * `agents.watch`, where the agent streams, with `RemoteAgentWatchEvent`s.
 */
export interface AgentChannelCalls {
  'agents.groups': {
    params: { grouping: 'desk' | 'agent'; limit: number }
    answer: { groups: RemoteAgentGroup[] }
  }
  'agents.sessions': { params: RemoteAgentPageRequest; answer: RemoteAgentPage }
  'agents.activity': { params: Record<string, never>; answer: { watching: true } }
  'agents.request': { params: { id: string; command: RemoteAgentCommand }; answer: unknown }
  'agents.watch': { params: { id: string }; answer: { streaming: boolean } }
  'agents.start': { params: { id: string }; answer: { started: true } }
  'agents.chunk': { params: { transfer: string; offset: number }; answer: StagedPart }
  'agents.backends': { params: Record<string, never>; answer: { backends: AgentBackend[] } }
  'agents.create': { params: RemoteAgentCreation; answer: RemoteAgentCreated }
  'agents.content': {
    params: { agent: DeskReference; contentToken: string }
    answer: { attached: boolean }
  }
  'agents.native': { params: Record<string, never>; answer: RemoteAgentNative }
  'agents.connect': {
    params: { scanId: string; sessionId: string; work: DeskReference; contentToken?: string }
    answer: RemoteAgentCreated
  }
  'agents.rename': { params: { id: string; name: string }; answer: { session: RemoteAgentSession } }
  'agents.remove': { params: { id: string }; answer: { removed: true } }
}
