import type { TextQuote } from '../mermaid.ts'
import type { RichDocument } from './rich-document.ts'

/** What an item's comments may be about: the item, a stretch of text, a card or a file version. */
export type CommentAnchor =
  | { kind: 'resource' }
  | { kind: 'text'; quote: TextQuote }
  | { kind: 'card'; cardId: string }
  | { kind: 'file'; versionId: string }

export const COMMENT_REACTIONS = ['thumbs-up', 'heart', 'party', 'smile', 'eyes', 'check'] as const
export type CommentReaction = (typeof COMMENT_REACTIONS)[number]

export const COMMENT_AGENTS = ['zarvo'] as const
export type CommentAgent = (typeof COMMENT_AGENTS)[number]

/** In the order in which a request goes through them. */
export const COMMENT_AGENT_STATES = ['waiting', 'running', 'answered', 'failed'] as const
export type CommentAgentState = (typeof COMMENT_AGENT_STATES)[number]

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
