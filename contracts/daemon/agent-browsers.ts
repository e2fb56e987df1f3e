/**
 * What servers tell of the browsers that agents drive: the answers to a viewer's commands, the
 * painted pages, the list of browsers, and the person's own browsers that agents asked for. Servers
 * are not trusted to send only this: whatever breaks a rule is refused whole.
 */

import { fieldsOf } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isUuid, isWhole, within } from '@zarvo/basics/values'
import {
  type AgentBrowserCommand,
  agentDesk,
  isBrowserKey,
  isBrowserPageId,
} from './agent-browser-commands.ts'
import type { DeskReference } from './content/identity.ts'

/** The most browsers in one list: the servers' own, and the person's that they are connected to. */
export const MAX_AGENT_BROWSERS = 64
/** The most requests, and the most grants, of one server. */
export const MAX_ITEMS = 200

export const BROWSER_CONTROLLERS = ['agent', 'user'] as const
export type BrowserController = (typeof BROWSER_CONTROLLERS)[number]

/** One painted image of a page. */
export interface AgentBrowserFrame {
  /** Rises with each painted frame. */
  sequence: number
  /** Absent when the asker already holds this frame. */
  base64?: string
  mediaType: 'image/jpeg'
  width: number
  height: number
  url: string
  title: string
  controller: BrowserController
  loading?: boolean
}

export interface AgentBrowser {
  session: string
  /** The agent's name. */
  label: string
  engine: string
  /** The agent's own browser, or one of the person's that it may use. */
  kind: 'own' | 'person'
  controller: BrowserController
  pages: { id: string; url: string; title: string }[]
  agent?: DeskReference
  chats: string[]
  /** Whether its window is open on the person's screen, or could be. */
  window?: 'available' | 'open'
}

interface PersonBrowser {
  id: string
  browser: string
  browserName: string
  label: string
}

/** An agent waits for one of the person's browsers. Without a Desk only its chat can be allowed. */
export interface BrowserRequest extends PersonBrowser {
  desk?: DeskReference
  created: number
}

export interface BrowserGrant extends PersonBrowser {
  desk: DeskReference
  at: number
}

export interface PersonBrowserState {
  requests: BrowserRequest[]
  grants: BrowserGrant[]
}

/** What a server answers to each command. */
export interface AgentBrowserResults {
  list: PersonBrowserState & { browsers: AgentBrowser[] }
  frame: AgentBrowserFrame
  input: null
  copy: { text: string }
  navigate: null
  reload: null
  'stop-loading': null
  /** Whether the browser ended with its last page. */
  close: { stopped: boolean }
  control: { stopped: boolean } | { controller: BrowserController }
  permission: { answered: boolean }
  revoke: { revoked: boolean }
  open: { session: string }
}
export type AgentBrowserResult = AgentBrowserResults[keyof AgentBrowserResults]

/** The commands whose answers have readers of their own. */
type ReadElsewhere = 'list' | 'permission' | 'revoke'
type ReadAnswer<Type extends keyof AgentBrowserResults> = Type extends ReadElsewhere
  ? undefined
  : AgentBrowserResults[Type]

/** A server's answer to a command, as that command's type promises it. */
export function parseAgentBrowserAnswer<Command extends AgentBrowserCommand>(
  command: Command,
  value: unknown,
): ReadAnswer<Command['type']> {
  const answer = readAnswer(command, value)
  if (answer === 'invalid') throw new Error('Invalid agent browser answer.')
  return answer as ReadAnswer<Command['type']>
}

function readAnswer(
  command: AgentBrowserCommand,
  value: unknown,
): AgentBrowserResult | undefined | 'invalid' {
  const { text, session, stopped, controller } = fieldsOf(value)
  switch (command.type) {
    case 'list':
    case 'permission':
    case 'revoke':
      return undefined
    case 'input':
    case 'navigate':
    case 'reload':
    case 'stop-loading':
      return value === null ? null : 'invalid'
    case 'copy':
      return hasUnits(text, 0, 4 * 1024 * 1024) ? { text } : 'invalid'
    case 'open':
      return isBrowserKey(session) ? { session } : 'invalid'
    case 'control':
      if (command.action !== 'stop') {
        return isOneOf(BROWSER_CONTROLLERS, controller) ? { controller } : 'invalid'
      }
      return typeof stopped === 'boolean' ? { stopped } : 'invalid'
    case 'close':
      return typeof stopped === 'boolean' ? { stopped } : 'invalid'
    case 'frame':
      return readFrame(value) ?? 'invalid'
  }
}

export function parseAgentBrowserFrame(
  session: string,
  page: string,
  value: unknown,
): AgentBrowserFrame {
  return parseAgentBrowserAnswer({ type: 'frame', session, page }, value)
}

function readFrame(value: unknown): AgentBrowserFrame | undefined {
  const { sequence, base64, mediaType, width, height, url, title, controller, loading } =
    fieldsOf(value)
  if (
    !isWhole(sequence, 0) ||
    (base64 !== undefined && !isPicture(base64)) ||
    mediaType !== 'image/jpeg' ||
    !within(width, 0, 100_000) ||
    !within(height, 0, 100_000) ||
    !hasUnits(url, 0, 8192) ||
    !hasUnits(title, 0, 1000) ||
    !isOneOf(BROWSER_CONTROLLERS, controller) ||
    (loading !== undefined && typeof loading !== 'boolean')
  ) {
    return undefined
  }
  return {
    sequence,
    ...(base64 !== undefined && { base64 }),
    mediaType,
    width,
    height,
    url,
    title,
    controller,
    ...(loading !== undefined && { loading }),
  }
}

function isPicture(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9+/]*={0,2}$/.test(value)
}

/** The browsers of a server's list. One that cannot be read refuses the whole list. */
export function parseAgentBrowsers(value: unknown): AgentBrowser[] {
  const { browsers } = fieldsOf(value)
  if (!Array.isArray(browsers) || browsers.length > MAX_AGENT_BROWSERS) {
    throw new Error('Invalid agent browsers.')
  }
  return browsers.map(agentBrowser)
}

function agentBrowser(value: unknown): AgentBrowser {
  const { session, label, engine, kind, controller, pages, agent, chats, window } = fieldsOf(value)
  const desk = agentDesk(agent)
  if (
    !isBrowserKey(session) ||
    !hasUnits(label, 1, 200) ||
    !hasUnits(engine, 1, 200) ||
    !isOneOf(['own', 'person'], kind) ||
    !isOneOf(BROWSER_CONTROLLERS, controller) ||
    !Array.isArray(pages) ||
    pages.length > 64 ||
    (agent !== undefined && !desk) ||
    !isChats(chats) ||
    (window !== undefined && !isOneOf(['available', 'open'], window))
  ) {
    throw unreadableBrowser()
  }
  return {
    session,
    label,
    engine,
    kind,
    controller,
    pages: pages.map(browserPage),
    ...(desk && { agent: desk }),
    chats: [...chats],
    ...(window !== undefined && { window }),
  }
}

function browserPage(value: unknown): AgentBrowser['pages'][number] {
  const { id, url, title } = fieldsOf(value)
  if (!isBrowserPageId(id) || !hasUnits(url, 0, 8192) || !hasUnits(title, 0, 1000)) {
    throw unreadableBrowser()
  }
  return { id, url, title }
}

function isChats(value: unknown): value is string[] {
  return (
    Array.isArray(value) && value.length <= 200 && value.every((chat) => hasUnits(chat, 1, 400))
  )
}

function unreadableBrowser(): Error {
  return new Error('Invalid agent browser.')
}

export function parsePersonBrowserState(value: unknown): PersonBrowserState {
  const { requests, grants } = fieldsOf(value)
  if (!isItems(requests) || !isItems(grants)) throw new Error('Invalid browser state.')
  return { requests: requests.map(browserRequest), grants: grants.map(browserGrant) }
}

function isItems(value: unknown): value is unknown[] {
  return Array.isArray(value) && value.length <= MAX_ITEMS
}

function browserRequest(value: unknown): BrowserRequest {
  const { desk, created } = fieldsOf(value)
  const browser = personBrowser(value)
  const named = personDesk(desk)
  if (!browser || (desk !== undefined && !named) || !isWhole(created, 0)) {
    throw new Error('Invalid browser request.')
  }
  return { ...browser, ...(named && { desk: named }), created }
}

function browserGrant(value: unknown): BrowserGrant {
  const { desk, at } = fieldsOf(value)
  const browser = personBrowser(value)
  const named = personDesk(desk)
  if (!browser || !named || !isWhole(at, 0)) throw new Error('Invalid browser grant.')
  return { ...browser, desk: named, at }
}

function personBrowser(value: unknown): PersonBrowser | undefined {
  const { id, browser, browserName, label } = fieldsOf(value)
  return isUuid(id) &&
    typeof browser === 'string' &&
    /^[a-z0-9-]{1,40}$/.test(browser) &&
    hasUnits(browserName, 1, 200) &&
    hasUnits(label, 1, 200)
    ? { id, browser, browserName, label }
    : undefined
}

function personDesk(value: unknown): DeskReference | undefined {
  const { storeId, workId } = fieldsOf(value)
  return hasUnits(storeId, 1, 200) && hasUnits(workId, 1, 200) ? { storeId, workId } : undefined
}
