/** The comments on an item, thread by thread. */

import type { CommentList } from '@zarvo/content-domain/answers'
import type { CommentResource, CommentThreadResource } from '@zarvo/content-domain/resources'
import { findItems } from '../store/items.ts'
import { type Queries, readable, type Reading } from './reading.ts'

/**
 * Lists the threads on one item with their comments, oldest first, along with the account and role
 * of the viewer. The item has to pass `readable` before its threads are looked up, and the thread
 * ids found there lead to the comments. Stored items are narrowed to the fields of the answer, and
 * optional ones are left out instead of being set to undefined.
 */
export const commentQueries: Queries<'comments'> = {
  comments(reading, { query: { storeId, resourceId, resolved = false } }) {
    const { access } = reading
    const role = access.roleOf(readable(reading, { storeId, resourceId }))
    const { accountId: account } = access.viewer
    return {
      ...(account !== undefined && { account }),
      ...(role && { role }),
      threads: threadsOf(reading, resourceId)
        .filter(({ resolvedAt }) => resolved || resolvedAt === undefined)
        .map((thread) => ({ thread: threadEntry(thread), comments: commentsOf(reading, thread) })),
    }
  },
}

function threadsOf({ file }: Reading, resourceId: string): CommentThreadResource[] {
  const found = findItems(
    file.database,
    file.storeId,
    `WHERE parentId = ? AND kind = 'comment-thread' AND deletedAt IS NULL ORDER BY createdAt, id`,
    resourceId,
  )
  // The SQL has already chosen the kind; this filter lets the type checker know it too.
  return [...found].map(({ item }) => item).filter((item) => item.kind === 'comment-thread')
}

type ThreadEntry = CommentList['threads'][number]

function threadEntry(thread: CommentThreadResource): ThreadEntry['thread'] {
  const { id, parentId, anchor, revision, createdAt, resolvedAt, resolvedBy } = thread
  return {
    id,
    resourceId: parentId ?? '',
    anchor,
    revision,
    createdAt,
    ...(resolvedAt !== undefined && { resolvedAt }),
    ...(resolvedBy !== undefined && { resolvedBy }),
  }
}

/** Deleted comments stay in their place, without what they said. */
function commentsOf({ file }: Reading, { id: threadId }: CommentThreadResource) {
  // Unlike the query for threads, this one has no condition on `deletedAt`. Deleted comments come
  // along, and `commentEntry` passes their `deletedAt` on so that they can be told apart. The id
  // settles the order of comments created at the same moment.
  const found = findItems(
    file.database,
    file.storeId,
    `WHERE parentId = ? AND kind = 'comment' ORDER BY createdAt, id`,
    threadId,
  )
  return [...found]
    .map(({ item }) => item)
    .filter((item) => item.kind === 'comment')
    .map((comment) => commentEntry(comment, threadId))
}

function commentEntry(comment: CommentResource, threadId: string): ThreadEntry['comments'][number] {
  const { id, authorId, body, reactions, revision, createdAt } = comment
  const { agent, editedBy, editedAt, deletedAt } = comment
  return {
    id,
    threadId,
    authorId,
    body,
    reactions,
    revision,
    createdAt,
    ...(agent && { agent }),
    ...(editedBy && { editedBy }),
    ...(editedAt !== undefined && { editedAt }),
    ...(deletedAt !== undefined && { deletedAt }),
  }
}
