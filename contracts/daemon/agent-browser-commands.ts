/**
 * What a viewer may ask of a browser that an agent drives: watch its pages, take it over and give it
 * back. The same commands reach this computer's own service and the person's other servers, so each
 * is copied with only what it names; a value that breaks any rule is refused whole.
 */

import { fieldsOf, type JsonObject, plainCopy } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf, isUuid, isWhole, within } from '@zarvo/basics/values'
import type { DeskReference } from './content/identity.ts'

/**
 * The place of a command in one view's stream. A view sends without waiting for answers, and the
 * server applies the commands of a stream in this order.
 */
export interface AgentBrowserOrder {
  stream: string
  seq: number
}

/** Alt 1, Control 2, Meta 4 and Shift 8, added up. */
type Modifiers = number

export type BrowserInput =
  | {
      kind: 'mouse'
      action: (typeof MOUSE_ACTIONS)[number]
      x: number
      y: number
      button?: (typeof MOUSE_BUTTONS)[number]
      clickCount?: number
      deltaX?: number
      deltaY?: number
      modifiers?: Modifiers
    }
  | {
      kind: 'key'
      action: (typeof KEY_ACTIONS)[number]
      key: string
      code: string
      keyCode?: number
      /** The characters that the key types. */
      text?: string
      modifiers?: Modifiers
    }
  | { kind: 'paste'; text: string }

/** One page of one browser. */
export interface BrowserPageTarget {
  session: string
  page: string
}

export type AgentBrowserCommand =
  | { type: 'list' }
  /** `after` is the frame that the viewer already has. */
  | ({ type: 'frame'; after?: number } & BrowserPageTarget)
  | ({ type: 'input'; input: BrowserInput; order?: AgentBrowserOrder } & BrowserPageTarget)
  | ({ type: 'copy'; cut?: true; order?: AgentBrowserOrder } & BrowserPageTarget)
  | ({ type: 'navigate'; url: string } & BrowserPageTarget)
  | ({ type: 'reload' | 'stop-loading' | 'close' } & BrowserPageTarget)
  | { type: 'control'; session: string; action: BrowserControl }
  | { type: 'permission'; request: string; answer: BrowserPermission }
  | { type: 'revoke'; grant: string }
  | { type: 'open'; agent: DeskReference }

export const BROWSER_CONTROLS = ['take-over', 'release', 'stop', 'window'] as const
export type BrowserControl = (typeof BROWSER_CONTROLS)[number]

/** A waiting request is allowed for its chat or always for its agent, or denied. */
export const BROWSER_PERMISSIONS = ['chat', 'agent', 'deny'] as const
export type BrowserPermission = (typeof BROWSER_PERMISSIONS)[number]

const MOUSE_ACTIONS = ['move', 'down', 'up', 'wheel'] as const
const MOUSE_BUTTONS = ['none', 'left', 'middle', 'right'] as const
const KEY_ACTIONS = ['down', 'up'] as const

const COORDINATE = 100_000
const MAX_ADDRESS = 2000
const browserKey = /^[0-9a-f]{32}$/
const pageId = /^[A-Za-z0-9-]{1,64}$/
const orderStream = /^[a-z0-9]{8,32}$/

export function isBrowserKey(value: unknown): value is string {
  return typeof value === 'string' && browserKey.test(value)
}

export function isBrowserPageId(value: unknown): value is string {
  return typeof value === 'string' && pageId.test(value)
}

/** An agent's Desk, when both its ids are UUIDs. */
export function agentDesk(value: unknown): DeskReference | undefined {
  const { storeId, workId } = fieldsOf(value)
  return isUuid(storeId) && isUuid(workId) ? { storeId, workId } : undefined
}

export function parseAgentBrowserCommand(value: unknown): AgentBrowserCommand {
  const command = readCommand(fieldsOf(value))
  if (!command) throw new Error('Invalid agent browser command.')
  return command
}

function readCommand(value: JsonObject): AgentBrowserCommand | undefined {
  const { type, session, action, request, answer, grant } = value
  switch (type) {
    case 'list':
      return { type }
    case 'control':
      if (!isBrowserKey(session) || !isOneOf(BROWSER_CONTROLS, action)) return undefined
      return { type, session, action }
    case 'permission':
      if (!isUuid(request) || !isOneOf(BROWSER_PERMISSIONS, answer)) return undefined
      return { type, request, answer }
    case 'revoke':
      return isUuid(grant) ? { type, grant } : undefined
    case 'open': {
      const agent = agentDesk(value.agent)
      return agent && { type, agent }
    }
    default:
      return readPageCommand(value)
  }
}

function readPageCommand(value: JsonObject): AgentBrowserCommand | undefined {
  const { type, session, page, after, cut, url } = value
  const input = type === 'input' ? browserInput(value.input) : undefined
  if (!isBrowserKey(session) || !isBrowserPageId(page)) return undefined
  switch (type) {
    case 'frame':
      if (after === undefined) return { type, session, page }
      return isWhole(after, 0) ? { type, session, page, after } : undefined
    case 'input':
      return input && { type, session, page, input, ...browserInputOrder(value.order) }
    case 'copy':
      if (cut !== undefined && typeof cut !== 'boolean') return undefined
      return { type, session, page, ...(cut && { cut }), ...browserInputOrder(value.order) }
    case 'navigate':
      return isBrowserAddress(url) ? { type, session, page, url } : undefined
    case 'reload':
    case 'stop-loading':
    case 'close':
      return { type, session, page }
    default:
      return undefined
  }
}

function browserInputOrder(value: unknown): { order?: AgentBrowserOrder } {
  if (value === undefined) return {}
  const { stream, seq } = fieldsOf(value)
  if (typeof stream !== 'string' || !orderStream.test(stream) || !isWhole(seq, 0)) {
    throw new Error('Invalid browser input order.')
  }
  return { order: { stream, seq } }
}

function browserInput(value: unknown): BrowserInput {
  const input = fieldsOf(value)
  if (input.kind === 'paste' && hasUnits(input.text, 1, 40_000)) {
    return { kind: input.kind, text: input.text }
  }
  if (!isMouseInput(input) && !isKeyInput(input)) throw new Error('Invalid browser input.')
  return plainCopy(input) as BrowserInput
}

function isMouseInput(input: JsonObject): boolean {
  const { kind, action, x, y, button, clickCount, deltaX, deltaY, modifiers } = input
  return (
    kind === 'mouse' &&
    isOneOf(MOUSE_ACTIONS, action) &&
    isCoordinate(x) &&
    isCoordinate(y) &&
    (button === undefined || isOneOf(MOUSE_BUTTONS, button)) &&
    (clickCount === undefined || isWhole(clickCount, 0, 3)) &&
    (deltaX === undefined || isCoordinate(deltaX)) &&
    (deltaY === undefined || isCoordinate(deltaY)) &&
    (modifiers === undefined || isWhole(modifiers, 0, 15))
  )
}

function isKeyInput({ kind, action, key, code, keyCode, text, modifiers }: JsonObject): boolean {
  return (
    kind === 'key' &&
    isOneOf(KEY_ACTIONS, action) &&
    hasUnits(key, 0, 32) &&
    hasUnits(code, 0, 32) &&
    (keyCode === undefined || isWhole(keyCode, 0, 255)) &&
    (text === undefined || hasUnits(text, 0, 8)) &&
    (modifiers === undefined || isWhole(modifiers, 0, 15))
  )
}

function isCoordinate(value: unknown): value is number {
  return within(value, -COORDINATE, COORDINATE)
}

/** A web page's address that carries no credentials. */
function isBrowserAddress(value: unknown): value is string {
  if (!hasUnits(value, 1, MAX_ADDRESS) || !URL.canParse(value)) return false
  const { protocol, username, password } = new URL(value)
  return ['http:', 'https:'].includes(protocol) && username === '' && password === ''
}
