/** Comments on shared content, for the panel that shows them. */
import { fieldsOf, jsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import type { CommentList } from '@zarvo/content-domain/answers'
import {
  COMMENT_REACTIONS,
  contentId,
  isContentId,
  parseCommentAnchor,
  parseCommentBody,
} from '@zarvo/contracts/daemon'
import type { CommentAnchor } from '@zarvo/contracts/daemon/content/comments'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import {
  newContentId,
  useCommentsStore,
  useContentFocus,
  useContentStore,
} from '../content/index.ts'
import type { Broker, BrokerClient } from '../plugins/index.ts'
import {
  anything,
  checkPermission,
  createBroker,
  isFlag,
  isRevision,
  optional,
  takes,
  text,
} from './broker.ts'
import { type BrokerContent, outcomeOf } from './content.ts'
import { offerAccess } from './people.ts'
import { contentTargets } from './targets.ts'

/**
 * Items, threads, comments and accounts named in a request pass this one check, so a wrong kind of
 * ID gets through here and shows only when its store or place is looked up.
 */
const isId = text(64)
const isReaction = (value: unknown): value is (typeof COMMENT_REACTIONS)[number] =>
  isOneOf(COMMENT_REACTIONS, value)

/** Every account that a list of comments names. */
function accountsOf({ threads }: CommentList): Set<string> {
  // A reaction's key carries its account after the first colon: "heart:ana" gives "ana". A key
  // without a colon is taken whole, since indexOf gives -1 and the slice then starts at 0. The set
  // keeps an account once, however often it wrote, reacted or resolved.
  return new Set(
    threads.flatMap(({ thread, comments }) => [
      ...(thread.resolvedBy === undefined ? [] : [thread.resolvedBy]),
      ...comments.flatMap(({ authorId, reactions }) => [
        authorId,
        ...Object.keys(reactions).map((reaction) => reaction.slice(reaction.indexOf(':') + 1)),
      ]),
    ]),
  )
}

/**
 * Requests share two maps that live as long as this broker. `list` fills both, and the other
 * methods look up there what an ID belongs to, so a thread has to be listed before `show` or
 * `follow` accepts it. Each change goes through `write`, which sends one command to the store
 * found for its ID.
 */
export function openPluginComments(content: BrokerContent, client: BrokerClient): Broker {
  const { navigation, work, workspaces, news } = content
  const { bridge } = navigation
  const comments = useCommentsStore()
  const store = useContentStore()
  const { commentable, onFocus } = useContentFocus(navigation, work, content.activeView)
  /** Where each thread stands that this run of the plugin has listed. */
  const places = new Map<string, { resourceId: string; anchor: CommentAnchor }>()
  /** By thread and comment: the window's content tells only the stores of items. */
  const stores = new Map<string, string>()

  const checkWritable = () => checkPermission(client, 'comments:write')
  // IDs that were listed or written here come first, and the navigation answers for the rest. A
  // store without a workspace home counts as not shared and gives undefined, which `list` and
  // `storeOf` treat differently.
  function sharedStore(id: string): string | undefined {
    const storeId = stores.get(id) ?? navigation.storeOf(id)
    return storeId !== undefined && navigation.workspaceHome(storeId) ? storeId : undefined
  }
  // For requests that make no sense without a shared store. Some callers drop the result and call
  // this for its error alone.
  function storeOf(id: string): string {
    const storeId = sharedStore(id)
    if (storeId === undefined) {
      throw new Error('Comments go on shared content of a workspace.')
    }
    return storeId
  }

  // Content that is not shared gets an empty answer of the usual shape instead of an error. For
  // shared content, the answer also refills the maps that later requests depend on.
  async function list(resourceId: string, options?: object) {
    const storeId = sharedStore(resourceId)
    if (storeId === undefined) return { threads: [], detached: [], people: {} }
    // Nothing but a literal true asks for resolved threads too. With any other value the spread
    // below adds no field, so the request leaves `resolved` out.
    const isWhole = fieldsOf(options)['resolved'] === true
    const listed = await comments.list(bridge, {
      storeId,
      resourceId: contentId(resourceId),
      ...(isWhole && { resolved: true }),
    })
    // A thread and its comments are all entered, because edits and reactions arrive with a
    // comment's ID alone. Entries stay when a later, shorter list leaves them out, and a thread
    // listed again gets its newest anchor.
    for (const { thread, comments: said } of listed.threads) {
      places.set(thread.id, { resourceId, anchor: thread.anchor })
      for (const { id } of [thread, ...said]) stores.set(id, storeId)
    }
    // Names and pictures are an extra: if they can't be fetched, the comments are still returned,
    // with nobody in `people`.
    const faces = await workspaces?.faces(storeId).catch(() => undefined)
    // The detached IDs are kept per item and may include threads that this answer leaves out, so
    // they are narrowed to the ones it contains.
    const shown = new Set(listed.threads.map(({ thread }) => thread.id))
    return {
      ...listed,
      detached: (comments.detached.get(resourceId) ?? []).filter((id) => shown.has(id)),
      people: Object.fromEntries(
        [...accountsOf(listed)].flatMap((account) => {
          // An account without a face, such as one that is not in the map of members, is left out
          // of `people`, so a reader must cope with authors that have no entry.
          const face = faces?.get(account)
          return face ? [[account, face]] : []
        }),
      ),
    }
  }

  // `revision` is the one that the caller last read, or null for something new. The comments are
  // invalidated whether applying succeeds, reports false or throws. `made` reaches the plugin only
  // in a saved outcome.
  async function write(
    command: ContentCommand,
    revision: number | null,
    storeId: string,
    made?: string,
  ) {
    const isSaved = await navigation
      .apply([command], { [command.id]: revision }, { storeId })
      .finally(comments.invalidate)
    // A thread or reply made just now can thus be changed before the next `list`.
    stores.set(command.id, storeId)
    return outcomeOf(navigation, isSaved, 'The comment needs attention.', made)
  }

  async function create(resourceId: string, body: unknown, anchor: unknown) {
    checkWritable()
    const storeId = storeOf(resourceId)
    // A thread starts with its first comment, and each has its own ID. The plugin gets the
    // thread's.
    const [id, commentId] = [newContentId(), newContentId()]
    const command: ContentCommand = {
      type: 'create-comment-thread',
      id,
      parentId: contentId(resourceId),
      anchor: anchor === undefined ? { kind: 'resource' } : parseCommentAnchor(anchor),
      comment: { id: commentId, body: parseCommentBody(body) },
    }
    // `write` enters only the command's ID, which is the thread's, so the first comment has to be
    // entered here.
    stores.set(commentId, storeId)
    const outcome = await write(command, null, storeId, id)
    // The draft goes only once its comment is saved, so a failed attempt keeps it. A comment
    // without an anchor is about the whole item and leaves a draft alone.
    const isSent = outcome.status === 'saved' && anchor !== undefined
    if (isSent && comments.draft?.resourceId === resourceId) comments.setDraft(undefined)
    return outcome
  }

  async function reply(threadId: string, body: unknown) {
    checkWritable()
    const storeId = storeOf(threadId)
    const id = newContentId()
    return write(
      {
        type: 'reply-comment',
        id,
        threadId: contentId(threadId),
        body: parseCommentBody(body),
      },
      null,
      storeId,
      id,
    )
  }

  /** A change of a thread or comment that the plugin has read. */
  async function change(id: string, revision: number, command: (id: string) => ContentCommand) {
    // The permission is checked first, then the command is built, and the store is looked up last.
    // An invalid body therefore fails before an unknown ID does.
    checkWritable()
    return write(command(contentId(id)), revision, storeOf(id))
  }

  async function show(threadId: string) {
    // `create` adds no place, so a new thread can be shown only after a `list` that contains it.
    const place = places.get(threadId)
    if (!place) throw new Error('This thread is unavailable.')
    const { resourceId, anchor } = place
    // The card to reveal is set before the item opens. A text anchor passes its quote to `open`
    // instead, and an anchor on the whole item passes neither.
    if (anchor.kind === 'card') store.revealCard = { id: resourceId, cardId: anchor.cardId }
    await work.open(resourceId, anchor.kind === 'text' ? anchor.quote : undefined)
  }

  async function targets(resourceId: string, query?: string) {
    storeOf(resourceId)
    const workId = navigation.resource(resourceId)?.workId
    if (workId === undefined) return []
    const entries = await work.entries(workId, query)
    return contentTargets(entries, workId, navigation.resourceTitle).filter(
      ({ id }) => id !== resourceId,
    )
  }

  async function follow(resourceId: string, threadId: string, following: boolean) {
    const storeId = storeOf(resourceId)
    // The thread must have been listed under this very item. One that was never listed has no
    // place, so it fails the same comparison.
    if (places.get(threadId)?.resourceId !== resourceId) {
      throw new Error('This thread is unavailable.')
    }
    if (!news) throw new Error('This client has no notifications.')
    await news.follow(storeId, threadId, following)
  }

  async function unfollowed(resourceId: string) {
    const storeId = storeOf(resourceId)
    // `flatMap` flattens arrays but not strings, so an ID stays whole and the empty array drops a
    // thread of another item.
    const threads = [...places].flatMap(([id, place]) =>
      place.resourceId === resourceId ? id : [],
    )
    return threads.length === 0 ? [] : (news?.unfollowed(storeId, threads) ?? [])
  }

  // The events carry no state: after 'changed' or 'focus', a plugin gets the new state by asking
  // `list` or `focus`. Two sources lead to 'focus', one in the comments store and one in the
  // content that is in front.
  return createBroker<'comments'>({
    unsupported: 'Unsupported comment request.',
    methods: {
      focus: takes([], () => {
        // A draft or thread is added only if it belongs to the item in front, so one left over
        // from another item is not reported with this one.
        const { draft, shownThread } = comments
        const item = commentable.value
        return (
          item && {
            ...item,
            ...(draft?.resourceId === item.id && { draft: draft.anchor }),
            ...(shownThread?.resourceId === item.id && { thread: shownThread.threadId }),
          }
        )
      }),
      discardDraft: takes([], () => comments.setDraft(undefined)),
      show: takes([isId], show),
      people: takes([isId], (resourceId) => {
        storeOf(resourceId)
        return workspaces?.mentionable(resourceId) ?? []
      }),
      // No agent answers comments yet.
      agents: takes([isId], (resourceId) => {
        storeOf(resourceId)
        return []
      }),
      content: takes([isId, optional(text(200))], targets),
      openContent: takes([isContentId], (id) => work.open(id)),
      offerAccess: takes([isId, isId], (resourceId, accountId) => {
        checkWritable()
        storeOf(resourceId)
        return offerAccess(content, resourceId, accountId)
      }),
      unfollowed: takes([isId], unfollowed),
      follow: takes([isId, isId, isFlag], follow),
      list: takes([isId, optional(jsonObject)], list),
      create: takes([isId, anything, optional(anything)], create),
      reply: takes([isId, anything], reply),
      edit: takes([isId, anything, isRevision], (commentId, body, revision) =>
        change(commentId, revision, (id) => ({
          type: 'edit-comment',
          id,
          body: parseCommentBody(body),
        })),
      ),
      remove: takes([isId, isRevision], (commentId, revision) =>
        change(commentId, revision, (id) => ({ type: 'delete-comment', id })),
      ),
      resolve: takes([isId, isFlag, isRevision], (threadId, resolved, revision) =>
        change(threadId, revision, (id) => ({ type: 'resolve-comment-thread', id, resolved })),
      ),
      react: takes([isId, isReaction, isFlag, isRevision], (commentId, reaction, on, revision) =>
        change(commentId, revision, (id) => ({ type: 'react-comment', id, reaction, on })),
      ),
    },
    endings: [
      comments.onChange(() => client.emit({ type: 'changed' })),
      comments.onFocus(() => client.emit({ type: 'focus' })),
      onFocus(() => client.emit({ type: 'focus' })),
    ],
  })
}
