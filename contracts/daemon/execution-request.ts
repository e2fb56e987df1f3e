/**
 * The checks of what pages ask of the execution registry. The records name folders and programs of
 * this computer, so nothing that breaks a rule gets as far as being saved.
 */

import { type JsonObject, jsonObject } from '@zarvo/basics/json'
import { isBlank } from '@zarvo/basics/text'
import { agentSessionId, agentSessionRef } from './agents.ts'
import { AGENT_RUN_TRIGGERS } from './content/desk-agent.ts'
import { recordCheck } from './content/family-checks.ts'
import { contentId } from './content/identity.ts'
import type { AgentChatRef, ExecutionRequest, ExecutionResource } from './execution-registry.ts'

/**
 * These methods carry nothing but their name: `{ method: 'local', more: 1 }` is refused for its
 * extra field.
 */
const PLAIN_METHODS = ['local', 'connect', 'endpoint', 'associations', 'environment-snapshot']
/**
 * The limit is inclusive, so 128 commands pass and 129 do not. The error sentence in `operation`
 * spells the number out and has to change with it.
 */
const MAX_COMMANDS = 128

const COMMON_FIELDS = ['id', 'title', 'environmentId', 'endpointId', 'kind', 'directory']
/**
 * Keyed by `unknown` so that an unchecked `kind` can be looked up as it comes. A kind that is
 * absent here adds no fields to the common ones.
 */
const FIELDS_BY_KIND = new Map<unknown, readonly string[]>([
  ['agent', ['native', 'sessionId', 'createdAt', 'name', 'from', 'agent']],
  ['terminal', ['runtimeId', 'profile', 'agent', 'createdAt']],
])

/** A drive with its slash, or a network share: how Windows begins a whole path. */
const WINDOWS_ROOT = /^(?:[a-z]:[\\/]|\\\\[^\\/]+[\\/][^\\/]+)/i

/**
 * The empty last list means that absent fields pass: a terminal without `createdAt` is accepted.
 * Whoever reads a field after this check must therefore decide what `undefined` means.
 */
const check = recordCheck('Unsupported execution fields.')
const fields = (value: unknown, allowed: readonly string[]) => check(value, allowed, [])

/**
 * The checks return nothing and speak only by throwing, so reaching the last line means that every
 * rule held. The deep copy keeps later changes to the caller's object out of the accepted request.
 */
export function parseExecutionRequest(value: unknown): ExecutionRequest {
  if (!jsonObject(value)) throw new Error('Invalid execution request.')
  const { method } = value
  if (PLAIN_METHODS.some((plain) => plain === method)) {
    fields(value, ['method'])
  } else if (method === 'apply-environment') {
    operation(fields(value, ['method', 'operation']).operation)
  } else {
    throw new Error('Unsupported execution request.')
  }
  return structuredClone(value) as ExecutionRequest
}

function operation(value: unknown) {
  const { operationId, revision, commands } = fields(value, ['operationId', 'revision', 'commands'])
  contentId(operationId)
  // `Number.isSafeInteger` refuses strings, fractions and `NaN` without converting them, so
  // `Number(revision)` below it serves the type checker and never turns text into a revision.
  if (
    !Number.isSafeInteger(revision) ||
    Number(revision) < 0 ||
    !Array.isArray(commands) ||
    commands.length < 1 ||
    commands.length > MAX_COMMANDS
  ) {
    throw new Error('Execution changes require a revision and 1–128 commands.')
  }
  // The first bad command throws, which refuses the operation as a whole; commands that passed
  // before it are not returned on their own.
  for (const command of commands) {
    if (!jsonObject(command)) throw new Error('Invalid execution command.')
    if (command.type === 'put') checkResource(fields(command, ['type', 'resource']).resource)
    else if (command.type === 'remove') contentId(fields(command, ['type', 'id']).id)
    else throw new Error('Unsupported execution command.')
  }
}

export function parseExecutionResource(value: unknown): ExecutionResource {
  checkResource(value)
  return structuredClone(value) as ExecutionResource
}

function checkResource(value: unknown) {
  if (!jsonObject(value)) throw new Error('Invalid execution resource.')
  // Field names are checked before the kind. A `folder` with only the common fields gets as far as
  // the last branch and is refused for its kind, while one with any further field is already
  // refused here.
  fields(value, [...COMMON_FIELDS, ...(FIELDS_BY_KIND.get(value.kind) ?? [])])
  contentId(value.id)
  contentId(value.environmentId)
  contentId(value.endpointId)
  text(value.title, 240)
  directory(value.directory)
  if (value.kind === 'agent') checkAgent(value)
  else if (value.kind === 'terminal') checkTerminal(value)
  else throw new Error('Unsupported execution resource kind.')
}

/**
 * The identity is checked first, then the optional fields; `name`, `from` and `agent` are skipped
 * only when `undefined`, so a `null` goes to its check.
 */
function checkAgent({ native, sessionId, createdAt, name, from, agent }: JsonObject) {
  const { provider, backendId, nativeId } = fields(native, ['provider', 'backendId', 'nativeId'])
  const reference = {
    provider: word(provider),
    backendId: word(backendId),
    nativeId: word(nativeId),
  }
  // The key is derived from its parts and compared exactly. Provider `claude`, backend `local` and
  // native id `a b` give `agent:claude:local:a%20b`; a key ending in `other` is refused, so a
  // record cannot name two conversations.
  if (agentSessionId(reference) !== sessionId) {
    throw new Error('Native conversation identity does not match its session key.')
  }
  time(createdAt, 'Invalid conversation creation time.', 'optional')
  if (name !== undefined) text(name, 240)
  if (from !== undefined) {
    const { storeId, workId } = fields(from, ['storeId', 'workId'])
    contentId(storeId)
    contentId(workId)
  }
  if (agent !== undefined) checkChat(agent)
}

/** What is no text becomes the empty one, which no part of a session's reference may be. */
function word(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

function checkTerminal({ runtimeId, profile, agent, createdAt }: JsonObject) {
  if (runtimeId !== undefined) contentId(runtimeId)
  time(createdAt, 'Invalid terminal creation time.', 'optional')
  if (profile !== undefined) text(profile, 1000)
  // The rest applies only to a terminal that carries an agent session, whose directory must be
  // absolute just like the terminal's own.
  if (agent === undefined) return
  const session = fields(agent, ['sessionId', 'providerName', 'title', 'directory'])
  agentSessionRef(session.sessionId)
  text(session.providerName, 240)
  text(session.title, 240)
  directory(session.directory)
}

export function parseAgentChatRef(value: unknown): AgentChatRef {
  checkChat(value)
  return structuredClone(value) as AgentChatRef
}

function checkChat(value: unknown) {
  const chat = fields(value, ['storeId', 'workId', 'main', 'run', 'thread'])
  const { main, run, thread } = chat
  contentId(chat.storeId)
  contentId(chat.workId)
  // Only `true` or absence is accepted. Refusing `false` leaves a single way to write a chat that
  // is not the main one.
  if (main !== undefined && main !== true) throw new Error('Invalid agent chat.')
  if (thread !== undefined) {
    const { id, at, from, subject } = fields(thread, ['id', 'at', 'from', 'subject'])
    text(id, 100)
    time(at, 'Invalid agent thread time.')
    if (from !== undefined) contentId(from)
    if (subject !== undefined) text(subject, 200)
    // A thread excludes both others, and this is tested before the run is looked at: a thread with
    // a run raises this sentence even if the run is malformed.
    if (main || run !== undefined) {
      throw new Error('A thread is neither the Main chat nor a run.')
    }
  }
  if (run !== undefined) {
    const { trigger, at, late, subject } = fields(run, ['trigger', 'at', 'late', 'subject'])
    // `late` follows the same rule as `main`: `true` or absent, never `false`.
    if (
      !AGENT_RUN_TRIGGERS.some((known) => known === trigger) ||
      (late !== undefined && late !== true)
    ) {
      throw new Error('Invalid agent run.')
    }
    time(at, 'Invalid agent run time.')
    if (subject !== undefined) text(subject, 200)
    if (main) throw new Error('A run is not the Main chat.')
  }
}

/**
 * The length counts UTF-16 units, and the default limit is the one that directories get. Control
 * characters are refused anywhere in the text, so a title of `two\nlines` fails although it is
 * short and not blank.
 */
function text(value: unknown, limit = 4096): asserts value is string {
  if (
    typeof value !== 'string' ||
    value.length > limit ||
    isBlank(value) ||
    /[\x00-\x1f\x7f]/.test(value)
  ) {
    throw new Error('Invalid execution text.')
  }
}

function directory(value: unknown) {
  // Must come first: it narrows the value to a string, without which `startsWith` could fail on
  // other types. After it, `/work` and `C:\work` pass, while `work/x` and `C:work` have no root
  // and are refused.
  text(value)
  if (!value.startsWith('/') && !WINDOWS_ROOT.test(value)) {
    throw new Error('Execution directories must be absolute.')
  }
}

/**
 * Only checks that the text can be read as a date; it is kept as written, not brought into one
 * format. `sentence` lets the caller say which time was wrong.
 */
function time(value: unknown, sentence: string, presence: 'required' | 'optional' = 'required') {
  if (value === undefined && presence === 'optional') return
  if (typeof value !== 'string' || value.length > 40 || Number.isNaN(Date.parse(value))) {
    throw new Error(sentence)
  }
}
