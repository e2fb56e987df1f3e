/**
 * Comments: threads on an item or a place in it, their replies and reactions, and the requests that
 * a comment makes of an agent. What a command names, and who may do it, is for the store to judge.
 */

import { fieldsOf, fitsBytes, jsonObject, keyCheck, onlyKeys, plainCopy } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import { parseTextQuote, type TextQuote } from '../mermaid.ts'
import { commandTest } from './family-checks.ts'
import { checkFields, type CommandChecks, type FieldCheck } from './field-checks.ts'
import { contentId } from './identity.ts'
import { type RichDocument, validateContentDocument } from './rich-document.ts'

/** The kinds of item that take comments; a Desk takes them through its Overview. */
export const COMMENTABLE_KINDS = ['page', 'work', 'canvas', 'file', 'web-link'] as const

export function isCommentable(kind: unknown): kind is (typeof COMMENTABLE_KINDS)[number] {
  return isOneOf(COMMENTABLE_KINDS, kind)
}

export const COMMENT_LIMITS = { bodyBytes: 64 * 1024 } as const

export const COMMENT_REACTIONS = ['thumbs-up', 'heart', 'party', 'smile', 'eyes', 'check'] as const
export type CommentReaction = (typeof COMMENT_REACTIONS)[number]

/** The place in an item that a thread sits on. */
export type CommentAnchor =
  | { kind: 'resource' }
  | { kind: 'text'; quote: TextQuote }
  | { kind: 'card'; cardId: string }
  | { kind: 'file'; versionId: string }

/** The agents that a comment can ask by mentioning them. */
export const COMMENT_AGENTS = ['zarvo'] as const
export type CommentAgent = (typeof COMMENT_AGENTS)[number]

export function isCommentAgent(value: unknown): value is CommentAgent {
  return isOneOf(COMMENT_AGENTS, value)
}

/** In the order in which a request goes through them; it ends answered or failed. */
export const COMMENT_AGENT_STATES = ['waiting', 'running', 'answered', 'failed'] as const
export type CommentAgentState = (typeof COMMENT_AGENT_STATES)[number]

/** Why an agent did not answer; `failed` stands for every other reason. */
export const COMMENT_AGENT_FAILURES = [
  'unavailable',
  'no-reply',
  'timed-out',
  'interrupted',
  'failed',
] as const
export type CommentAgentFailure = (typeof COMMENT_AGENT_FAILURES)[number]

/** Where a comment's request to an agent stands. */
export interface CommentAgentRequest {
  agent: CommentAgent
  /** The desktop that runs the agent: that of the person who asked. */
  deviceId: string
  state: CommentAgentState
  /** Only of a failed request. */
  failure?: CommentAgentFailure
  session?: string
}

/** The id names the thread or comment that the command acts on or makes. */
export type CommentCommand =
  | {
      type: 'create-comment-thread'
      id: string
      parentId: string
      anchor: CommentAnchor
      comment: { id: string; body: RichDocument }
    }
  | { type: 'reply-comment'; id: string; threadId: string; body: RichDocument }
  | { type: 'edit-comment'; id: string; body: RichDocument }
  | { type: 'delete-comment'; id: string }
  | { type: 'resolve-comment-thread'; id: string; resolved: boolean }
  | { type: 'react-comment'; id: string; reaction: CommentReaction; on: boolean }
  | {
      type: 'update-comment-agent'
      id: string
      state: CommentAgentState
      failure?: CommentAgentFailure
      session?: string
    }

export const COMMENT_COMMANDS = [
  'create-comment-thread',
  'reply-comment',
  'edit-comment',
  'delete-comment',
  'resolve-comment-thread',
  'react-comment',
  'update-comment-agent',
] as const satisfies readonly CommentCommand['type'][]

export const isCommentCommand = commandTest(COMMENT_COMMANDS)

const record = keyCheck('Unsupported comment fields.')

export function parseCommentBody(value: unknown): RichDocument {
  validateContentDocument(value)
  if (!fitsBytes(value, COMMENT_LIMITS.bodyBytes)) {
    throw new Error('A comment holds at most 64 KiB.')
  }
  return value
}

export function parseCommentAnchor(value: unknown): CommentAnchor {
  const { kind } = fieldsOf(value)
  switch (kind) {
    case 'resource':
      record(value, ['kind'])
      return { kind }
    case 'text':
      return { kind, quote: parseTextQuote(record(value, ['kind', 'quote']).quote) }
    case 'card': {
      const { cardId } = record(value, ['kind', 'cardId'])
      if (!hasUnits(cardId, 1, 128)) throw new Error('A card must hold 1–128 characters.')
      return { kind, cardId }
    }
    case 'file':
      return { kind, versionId: contentId(record(value, ['kind', 'versionId']).versionId) }
    default:
      throw new Error(
        'Choose where the comment goes: the whole item, text, a card or a file version.',
      )
  }
}

function isRunnerId(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_.:-]{1,128}$/.test(value)
}

export function isCommentAgentRequest(value: unknown): value is CommentAgentRequest {
  if (
    !jsonObject(value) ||
    !onlyKeys(value, ['agent', 'deviceId', 'state', 'failure', 'session'])
  ) {
    return false
  }
  return isCommentAgent(value.agent) && isRunnerId(value.deviceId) && isAgentProgress(value)
}

/** What the desktop that runs an agent reports of its request. */
function isAgentProgress({ state, failure, session }: Record<string, unknown>): boolean {
  return (
    isOneOf(COMMENT_AGENT_STATES, state) &&
    (failure === undefined || (state === 'failed' && isOneOf(COMMENT_AGENT_FAILURES, failure))) &&
    (session === undefined || isRunnerId(session))
  )
}

const reaction: FieldCheck = (_, command) => {
  if (!isOneOf(COMMENT_REACTIONS, command.reaction) || typeof command.on !== 'boolean') {
    throw new Error('Choose a reaction, and whether to add it.')
  }
}

const progress: FieldCheck = (_, command) => {
  if (!isAgentProgress(command)) throw new Error('Choose where the agent request is.')
}

const COMMANDS: CommandChecks<CommentCommand> = {
  'create-comment-thread': {
    parentId: contentId,
    anchor: parseCommentAnchor,
    comment: (comment) =>
      checkFields(comment, [], { id: contentId, body: parseCommentBody }, record),
  },
  'reply-comment': { threadId: contentId, body: parseCommentBody },
  'edit-comment': { body: parseCommentBody },
  'delete-comment': {},
  'resolve-comment-thread': {
    resolved: (resolved) => {
      if (typeof resolved !== 'boolean') throw new Error('Say whether the thread is resolved.')
    },
  },
  'react-comment': { reaction, on: reaction },
  'update-comment-agent': { state: progress, failure: progress, session: progress },
}

export function parseCommentCommand(value: unknown): CommentCommand {
  const { type } = fieldsOf(value)
  if (!isOneOf(COMMENT_COMMANDS, type)) throw new Error('Unknown comment command.')
  checkFields(value, ['type'], { id: contentId, ...COMMANDS[type] }, record)
  return plainCopy(value as CommentCommand)
}
