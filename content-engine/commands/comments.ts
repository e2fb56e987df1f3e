/**
 * Comments on shared content. Who writes, reacts or resolves is always the viewer. Threads lie under
 * their item and comments under their thread, so they move, hide and go with it.
 */

import type { CommentResource, ContentResource } from '@zarvo/content-domain/resources'
import {
  COMMENTABLE_KINDS,
  type CommentAgentRequest,
  type CommentAnchor,
  isCommentAgent,
} from '@zarvo/contracts/daemon/content/comments'
import {
  contentDocument,
  mentionedIn,
  type RichDocument,
} from '@zarvo/contracts/daemon/content/rich-document'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { boundary, invalid } from '../refusal.ts'
import { placeUnder } from './places.ts'

/**
 * Changes to a comment or thread itself go through editAs, while reactions and the progress of an
 * agent go through mark: a reaction leaves editedBy as it was and is saved even when another one
 * came in between.
 */
export const commentCommands: CommandHandlers<
  | 'create-comment-thread'
  | 'reply-comment'
  | 'edit-comment'
  | 'delete-comment'
  | 'resolve-comment-thread'
  | 'react-comment'
  | 'update-comment-agent'
> = {
  'create-comment-thread'(transaction, { id, parentId, anchor, comment }) {
    const item = transaction.item(parentId, ...COMMENTABLE_KINDS)
    // The right to comment is enough, though a child is added to the item.
    transaction.require(item, 'commenter')
    checkAnchor(transaction, item, anchor)
    const thread = { id, ...placeUnder(item), title: '', anchor }
    // The thread has to exist before write runs, which looks it up by id to place the comment
    // under it.
    transaction.create<'comment-thread'>({ ...thread, kind: 'comment-thread' })
    write(transaction, comment.id, id, comment.body)
  },

  'reply-comment'(transaction, { id, threadId, body }) {
    write(transaction, id, threadId, body)
  },

  'edit-comment'(transaction, { id, body }) {
    const comment = transaction.editAs('commenter', id, 'comment')
    // Being a manager doesn't help here, unlike in deletion: nobody can put words in the mouth of
    // another.
    if (comment.authorId !== authorOf(transaction)) {
      throw boundary('Only the person who wrote a comment can edit it.')
    }
    comment.body = body
    comment.editedAt = transaction.at
    // A mention added in an edit asks the agent, but a request that is already there stays in
    // whatever state it has, so correcting a text doesn't ask twice.
    comment.agent ??= requestIn(transaction, body)
  },

  'delete-comment'(transaction, { id }) {
    const comment = transaction.editAs('commenter', id, 'comment')
    const isAuthor = comment.authorId === authorOf(transaction)
    if (!isAuthor && !transaction.access.allows(comment, 'manager')) {
      throw boundary('Only the person who wrote a comment, or a manager, can delete it.')
    }
    // The text goes before the removal, because deleted comments are still listed and would show
    // it.
    comment.body = contentDocument()
    transaction.remove(comment)
  },

  'resolve-comment-thread'(transaction, { id, resolved }) {
    const thread = transaction.editAs('commenter', id, 'comment-thread')
    if (resolved) {
      thread.resolvedAt = transaction.at
      thread.resolvedBy = authorOf(transaction)
    } else {
      // The fields are removed, so a reopened thread doesn't say who once resolved it.
      delete thread.resolvedAt
      delete thread.resolvedBy
    }
  },

  'react-comment'(transaction, { id, reaction, on }) {
    const { reactions } = transaction.mark('commenter', id, 'comment')
    // One entry for each reaction and person, such as heart:ID with the ID of the account, so
    // people change only their own.
    const key = `${reaction}:${authorOf(transaction)}`
    // Setting a reaction again keeps its first time, and taking away one that isn't there changes
    // nothing.
    if (on) reactions[key] ??= transaction.at
    else delete reactions[key]
  },

  'update-comment-agent'(transaction, { id, state, failure, session }) {
    const comment = transaction.mark('commenter', id, 'comment')
    const { agent } = comment
    if (!agent) throw invalid('This comment asks no agent.')
    // The computer decides, not the author: the right to comment alone doesn't let someone report
    // on an agent that runs elsewhere.
    if (agent.deviceId !== transaction.access.viewer.deviceId) {
      throw boundary('This agent runs on another computer.')
    }
    // Built anew, so a failure or session of the former state is gone unless this update brings it
    // again.
    comment.agent = {
      agent: agent.agent,
      deviceId: agent.deviceId,
      state,
      ...(failure && { failure }),
      ...(session !== undefined && { session }),
    }
  },
}

/** The account that a comment, reaction or resolution belongs to. Personal content takes none. */
function authorOf({ identity, access }: Transaction): string {
  // Both are needed, a workspace and an account in it, so what is stored as author is never
  // undefined.
  const { accountId } = access.viewer
  if (identity.kind !== 'workspace' || accountId === undefined) {
    throw boundary('Comments go on shared content of a workspace.')
  }
  return accountId
}

/**
 * Opening a thread and replying both end here, so the right to comment is checked on the thread in
 * either case.
 */
function write(transaction: Transaction, id: string, threadId: string, body: RichDocument): void {
  const thread = transaction.item(threadId, 'comment-thread')
  transaction.require(thread, 'commenter')
  const agent = requestIn(transaction, body)
  // Without a request the agent property is left out altogether.
  const comment: Pick<CommentResource, 'authorId' | 'body' | 'reactions' | 'agent'> = {
    authorId: authorOf(transaction),
    body,
    reactions: {},
    ...(agent && { agent }),
  }
  const place = placeUnder(thread)
  transaction.create<'comment'>({ id, kind: 'comment', ...place, title: '', ...comment })
}

/**
 * An anchor on the whole item passes unchecked, since the item has already been found.
 */
function checkAnchor({ file }: Transaction, item: ContentResource, anchor: CommentAnchor): void {
  if (anchor.kind === 'card') {
    // Only a canvas has cards; for other kinds the empty list refuses the anchor.
    const cards = item.kind === 'canvas' ? item.graph.cards : []
    if (!cards.some(({ id }) => id === anchor.cardId)) {
      throw invalid('This card isn’t on the page any more.')
    }
  }
  if (anchor.kind === 'file') {
    // Matching the item as well keeps out a version that exists but belongs to another file.
    const version = file.database.get(
      'SELECT 1 FROM versions WHERE id = ? AND itemId = ?',
      anchor.versionId,
      item.id,
    )
    if (!version) throw invalid('This file version isn’t here any more.')
  }
}

/**
 * The captured part is the name of the agent: zarvo:agent__zarvo gives zarvo.
 */
const AGENT_MENTION = /^zarvo:agent__(.+)$/

/**
 * The request that a comment makes of an agent by mentioning it. The agent runs on the computer of
 * the person who asks. What an agent writes asks nobody, or two could go on for ever.
 */
function requestIn(
  { access, context }: Transaction,
  body: RichDocument,
): CommentAgentRequest | undefined {
  const { deviceId } = access.viewer
  if (context.by || deviceId === undefined) return undefined
  // Names that are no known agent are passed over and the first known one is asked, so a comment
  // makes one request at most.
  const agent = mentionedIn(body, AGENT_MENTION).find(isCommentAgent)
  return agent && { agent, deviceId, state: 'waiting' }
}
