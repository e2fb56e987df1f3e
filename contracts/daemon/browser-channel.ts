/**
 * The methods by which a paired device reaches the agent browsers of one of the person's servers, and
 * the requests for the person's own browsers there.
 */

import { fieldsOf } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'
import type { AgentBrowserCommand, BrowserPermission } from './agent-browser-commands.ts'
import type {
  AgentBrowser,
  AgentBrowserFrame,
  AgentBrowserResult,
  PersonBrowserState,
} from './agent-browsers.ts'
import type { StagedAnswer, StagedPart } from './content/file-channel.ts'

export const BROWSER_CHANNEL_METHODS = {
  watch: 'browsers.watch',
  permission: 'browsers.permission',
  revoke: 'browsers.revoke',
  agents: 'browsers.agents',
  agent: 'browsers.agent',
  chunk: 'browsers.chunk',
  frames: 'browsers.frames',
  seen: 'browsers.seen',
} as const

/** The commands that travel as `browsers.agent`; the others have methods of their own. */
export type RemoteBrowserCommand = Exclude<
  AgentBrowserCommand,
  { type: 'list' | 'permission' | 'revoke' }
>

/**
 * One delivery of a page's live frames. A server sends only so many past the last one that the device
 * has acknowledged with `browsers.seen`, and then holds back all but the newest frame.
 */
export interface BrowserFrameEvent {
  delivery: number
  /** A frame, or the staged answer that holds one: its reader checks it once it is whole. */
  frame: unknown
}

/**
 * What each method takes and answers. `watch`, `agents` and `frames` are subscriptions that answer
 * the whole state at once and again on every change.
 */
export interface BrowserChannelCalls {
  'browsers.watch': { params: Record<string, never>; answer: PersonBrowserState }
  'browsers.permission': {
    params: { request: string; answer: BrowserPermission }
    answer: { answered: boolean }
  }
  'browsers.revoke': { params: { grant: string }; answer: { revoked: boolean } }
  'browsers.agents': { params: Record<string, never>; answer: { browsers: AgentBrowser[] } }
  'browsers.agent': { params: RemoteBrowserCommand; answer: AgentBrowserResult | StagedAnswer }
  'browsers.chunk': { params: { transfer: string; offset: number }; answer: StagedPart }
  'browsers.frames': {
    params: { session: string; page: string }
    answer: { delivery: number; frame: AgentBrowserFrame | StagedAnswer }
  }
  'browsers.seen': { params: { session: string; page: string; delivery: number }; answer: null }
}

export function parseBrowserFrameEvent(value: unknown): BrowserFrameEvent {
  const { delivery, frame } = fieldsOf(value)
  if (!isWhole(delivery, 1) || frame === undefined) {
    throw new Error('Invalid agent browser frame event.')
  }
  return { delivery, frame }
}
