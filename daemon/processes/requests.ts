/** Checks what is asked for a plugin: the bridges pass it on unread. */

import { fieldsOf, type JsonObject, onlyKeys } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { hasUnits, isText } from '@zarvo/basics/text'
import { isOneOf, isUuid, isWhole } from '@zarvo/basics/values'

const MAX_EXECUTABLES = 8
const MAX_ARGUMENTS = 256
const MAX_ARGUMENT = 128 * 1024
const MAX_TEXT = 1024 * 1024
/** What a program may take that says nothing of it, in milliseconds. */
const TIMEOUT = 180_000
/**
 * The longest delay that a Node timer takes; with a greater one it would fire almost at once.
 */
const MAX_TIMEOUT = 2 ** 31 - 1

/** The fields of each action, beside its scope. */
const FIELDS = {
  open: ['executables'],
  keepalive: [],
  start: ['executable', 'args', 'input', 'pty', 'timeoutMs'],
  read: ['id'],
  write: ['id', 'data'],
  resize: ['id', 'cols', 'rows'],
  stop: ['id'],
  close: [],
} as const

export interface StartOptions {
  executable: string
  args: string[]
  input?: string
  pty: boolean
  /** 0 for a program that runs until it is stopped. */
  timeoutMs: number
}

/**
 * The action tells the variants apart, so the handler gets the right fields by testing it.
 */
export type PluginRequest = { scope: string } & (
  | { action: 'open'; executables: string[] }
  | { action: 'keepalive' | 'close' }
  | ({ action: 'start' } & StartOptions)
  | { action: 'read' | 'stop'; id: string }
  | { action: 'write'; id: string; data: string }
  | { action: 'resize'; id: string; cols: number; rows: number }
)

export function pluginRequest(argument: unknown): PluginRequest {
  const given = fieldsOf(argument)
  const { action, scope } = given
  const actions = Object.keys(FIELDS) as (keyof typeof FIELDS)[]
  // The order counts: the action must be known before it picks the fields and the check. Any field
  // not listed for it fails the request. Inside this function the name hides the imported isWhole,
  // which the checks below use.
  const isWhole =
    isOneOf(actions, action) &&
    onlyKeys(given, ['action', 'scope', ...FIELDS[action]]) &&
    isUuid(scope) &&
    isRight[action](given)
  if (!isWhole) throw new Refusal('Invalid plugin process request.')
  if (action !== 'start') return given as unknown as PluginRequest
  // What was given comes last and wins over the defaults. An absent input stays absent, which lets
  // a start tell it from an empty one.
  return { args: [], pty: false, timeoutMs: TIMEOUT, ...given } as unknown as PluginRequest
}

/**
 * These checks see the request before defaults are filled in, so start repeats them: a request
 * with just an executable passes.
 */
const isRight: Record<keyof typeof FIELDS, (given: JsonObject) => boolean> = {
  // One to eight names; a scope that could start nothing is refused.
  open: ({ executables }) =>
    isListOf(executables, MAX_EXECUTABLES, (name) => isText(name, 64, true)) &&
    executables.length > 0,
  keepalive: () => true,
  start: ({ executable, args = [], input = '', pty = false, timeoutMs = TIMEOUT }) =>
    isText(executable, 64, true) &&
    isListOf(args, MAX_ARGUMENTS, (word) => isText(word, MAX_ARGUMENT)) &&
    hasUnits(input, 0, MAX_TEXT) &&
    typeof pty === 'boolean' &&
    isWhole(timeoutMs, 0, MAX_TIMEOUT),
  read: hasId,
  // The limit holds for a single write, not for all that a program is sent.
  write: (given) => hasId(given) && hasUnits(given.data, 0, MAX_TEXT),
  // From 2 to 500 columns and 1 to 300 rows, both ends included.
  resize: (given) => hasId(given) && isWhole(given.cols, 2, 500) && isWhole(given.rows, 1, 300),
  stop: hasId,
  close: () => true,
}

function hasId({ id }: JsonObject): boolean {
  return isUuid(id)
}

function isListOf(
  value: unknown,
  limit: number,
  isEntry: (entry: unknown) => boolean,
): value is unknown[] {
  // An empty list passes here, which suits arguments; open asks for an entry itself.
  return Array.isArray(value) && value.length <= limit && value.every(isEntry)
}
