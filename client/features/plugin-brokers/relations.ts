/** How content relates, for plugins to show and, where they may, to change. */
import { fieldsOf, jsonObject, onlyKeys } from '@zarvo/basics/json'
import { hasUnits, isBlank } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import type { ConnectedItem, RelationEnd } from '@zarvo/content-domain/answers'
import { contentDocument, contentId, relationEvidence } from '@zarvo/contracts/daemon'
import type {
  ConnectedQuery,
  RelationsQuery,
} from '@zarvo/contracts/daemon/content/content-queries'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { TextQuote } from '@zarvo/contracts/daemon/mermaid'
import { watch } from 'vue'
import { lookOf, newContentId, useContentFocus, useRelationsStore } from '../content/index.ts'
import type { Broker, BrokerClient } from '../plugins/index.ts'
import { checkPermission, createBroker, isRevision, optional, takes, text } from './broker.ts'
import { type BrokerContent, outcomeOf } from './content.ts'
import { predicateMethods } from './predicates.ts'
import { contentTargets } from './targets.ts'

const DIRECTIONS = ['incoming', 'outgoing', 'all'] as const
const UNSUPPORTED = 'Unsupported relation request.'
/**
 * Bounds the length only; ids that become references also go through contentId in refOf.
 */
const isId = text(64)

type RelationsOf = Omit<RelationsQuery, 'ref' | 'limit'> & { id: string }
type GroupPage = Pick<ConnectedQuery, 'group' | 'cursor'>
type Quote = Pick<TextQuote, 'exact' | 'prefix' | 'suffix'>

/** The text that shows why a relation holds, and the item that says so. */
interface Evidence {
  source: unknown
  quote: string
}

interface NewRelation {
  subject: unknown
  predicate: unknown
  object: unknown
  evidence?: unknown
}

const isPageTitle = (value: unknown): value is string => hasUnits(value, 1, 240) && !isBlank(value)

/**
 * The source is not looked at here, as refOf deals with it when the item is read. An empty quote
 * passes this guard and is left to relationEvidence.
 */
const isEvidence = (value: unknown): value is Evidence =>
  hasUnits(fieldsOf(value)['quote'], 0, 8000)

/**
 * Other keys are not refused, but they go no further, because list picks out the four fields it
 * uses. The id is left to refOf.
 */
function isRelationsOf(value: unknown): value is RelationsOf {
  const { direction, predicate, cursor } = fieldsOf(value)
  return isOneOf(DIRECTIONS, direction) && optional(text(100))(predicate) && optional(isId)(cursor)
}

/**
 * Unlike the guard for lists, this one refuses unknown keys such as limit. A cursor without a
 * group passes here and is turned down when the connected items are asked for.
 */
function isGroupPage(value: unknown): value is GroupPage {
  return (
    jsonObject(value) &&
    onlyKeys(value, ['group', 'cursor']) &&
    optional(text(100))(value['group']) &&
    optional(isId)(value['cursor'])
  )
}

/**
 * The prefix and suffix may be empty but must be present as strings; the exact text needs
 * something other than blanks.
 */
function isQuote(value: unknown): value is Quote {
  const { exact, prefix, suffix } = fieldsOf(value)
  return text(8000, 1)(exact) && !isBlank(exact) && text(64)(prefix) && text(64)(suffix)
}

/**
 * Reads join stored relations with the window's present titles. Writes check the permission first,
 * then name the store that the relation is kept in, which the broker remembers from earlier lists
 * and additions.
 */
export function openPluginRelations(content: BrokerContent, client: BrokerClient): Broker {
  const { navigation, work } = content
  const { bridge } = navigation
  const relations = useRelationsStore()
  const { focused, onFocus } = useContentFocus(navigation, work, content.activeView)
  /** Which store each relation is kept in that the plugin has seen. */
  const stores = new Map<string, string>()

  const checkWritable = () => checkPermission(client, 'relations:write')
  function home() {
    if (!navigation.home) throw new Error('Desk content is unavailable.')
    return navigation.home
  }
  // An id that the window cannot place, or a value that is no string, falls back to the home
  // store. This throws if there is no home yet.
  const storeOf = (id: unknown) =>
    (typeof id === 'string' ? navigation.storeOf(id) : undefined) ?? home().storeId
  /** Each store has predicates of its own: those count where the person is. */
  const scope = () => storeOf(focused.value?.id)
  const refOf = (id: unknown) => ({ storeId: storeOf(id), resourceId: contentId(id) })

  /** An item as the window calls it now, which may not be saved yet. */
  function live<Item extends { ref: { resourceId: string }; title: string }>(item: Item) {
    const id = item.ref.resourceId
    return {
      ...item,
      title: navigation.resourceTitle(id) ?? item.title,
      ...lookOf(navigation, id),
    }
  }
  // An unavailable end is passed on as it came, since there is no item to take a title or look
  // from.
  const liveEnd = (end: RelationEnd) => (end.available ? live(end) : end)
  const liveItem = (item: ConnectedItem) => ({
    ...live(item),
    through: item.through.map((each) => ({
      ...each,
      title: navigation.resourceTitle(each.ref.resourceId) ?? each.title,
    })),
  })

  async function write(
    command: ContentCommand,
    revisions: ContentOperation['revisions'],
    storeId: string,
    id?: string,
  ) {
    // Invalidates after a failure as well as a save. Remove has already hidden the relation by
    // then, and only a fresh read brings it back if the change was refused.
    const isSaved = await navigation
      .apply([command], revisions, { storeId })
      .finally(relations.invalidate)
    return outcomeOf(navigation, isSaved, 'The relation change needs attention.', id)
  }

  async function list({ id, direction, predicate, cursor }: RelationsOf) {
    const page = await relations.list(bridge, {
      ref: refOf(id),
      direction,
      ...(predicate !== undefined && { predicate }),
      ...(cursor !== undefined && { cursor }),
    })
    // A relation is kept with its subject.
    for (const { id: relationId, subject } of page.items) stores.set(relationId, subject.storeId)
    return {
      ...page,
      items: page.items.map((entry) => ({
        ...entry,
        ends: { subject: liveEnd(entry.ends.subject), object: liveEnd(entry.ends.object) },
        ...(entry.via && { via: liveEnd(entry.via) }),
      })),
    }
  }

  async function connected(id: string, { group, cursor }: GroupPage = {}) {
    const { groups, ...rest } = await relations.connected(bridge, {
      ref: refOf(id),
      ...(group !== undefined && { group }),
      ...(cursor !== undefined && { cursor }),
    })
    return { ...rest, groups: groups.map((one) => ({ ...one, items: one.items.map(liveItem) })) }
  }

  async function targets(workId: string, query?: string) {
    return contentTargets(await work.entries(workId, query), workId, navigation.resourceTitle)
  }

  // The subject's store decides where the relation goes, while the object's reference carries a
  // store of its own, so the two ends may lie apart.
  async function add({ subject, predicate, object, evidence }: NewRelation) {
    checkWritable()
    if (!text(100)(predicate) || !optional(isEvidence)(evidence)) throw new Error(UNSUPPORTED)
    const id = newContentId()
    const from = refOf(subject)
    const command: ContentCommand = {
      type: 'add-relation',
      id,
      subject: from,
      predicate,
      object: refOf(object),
      ...(evidence && { evidence: await anchored(evidence) }),
    }
    // Noted before the write, so that this run can remove its own relation without listing it
    // first.
    stores.set(id, from.storeId)
    return write(command, { [id]: null }, from.storeId, id)
  }

  async function anchored({ source, quote }: Evidence) {
    // Reads the source as it is saved, so the quote is matched against stored text and not against
    // unsaved edits. In 'Peas climb. Beans climb.' the quote 'climb' is refused because it appears
    // twice.
    const item = await bridge.request({ method: 'read', reference: refOf(source) })
    return relationEvidence(item, quote)
  }

  async function remove(relationId: string, revision: number) {
    checkWritable()
    const id = contentId(relationId)
    // Hides the relation before the service answers; write then invalidates the lists whatever the
    // outcome. The permission check has to stay above this line, or a plugin without it could make
    // relations vanish from view.
    relations.removeOptimistic(id)
    // A relation's id does not tell its store, so the one noted by list or add is used. For an id
    // this run has not met, storeOf makes the choice.
    const storeId = stores.get(id) ?? storeOf(id)
    return write({ type: 'remove-relation', id }, { [id]: revision }, storeId)
  }

  async function linkTarget(offeredId: string) {
    checkWritable()
    const item = await work.link(offeredId)
    if (!item) throw new Error('This item is no longer offered. Type @ again to find it.')
    return item.id
  }

  // Calls apply directly instead of write, because a new page changes no relation and leaves
  // nothing to invalidate. The title's length is checked with its outer spaces, which are trimmed
  // only here.
  async function createPage(workId: string, title: string) {
    checkWritable()
    const desk = navigation.activeWorks.find(({ id }) => id === contentId(workId))
    if (!desk) throw new Error('This Desk’s content is unavailable.')
    const id = newContentId()
    const isSaved = await navigation.apply(
      [
        {
          type: 'create-page',
          id,
          parentId: desk.id,
          title: title.trim(),
          document: contentDocument(),
        },
      ],
      { [desk.id]: desk.revision, [id]: null },
      { storeId: desk.homeStoreId },
    )
    return outcomeOf(navigation, isSaved, 'The page could not be created.', id)
  }

  // The guards run before the methods, so a badly shaped request fails as unsupported even where
  // the permission is missing too. Among the endings, the watch spreads renameDrafts so that it
  // depends on the single drafts and not just on their container; without that, a previewed rename
  // would not tell the plugin to list again.
  return createBroker<'relations'>({
    unsupported: UNSUPPORTED,
    methods: {
      focus: takes([], () => focused.value),
      list: takes([isRelationsOf], list),
      connected: takes([isId, optional(isGroupPage)], connected),
      predicates: takes([], () => relations.predicates(bridge, scope())),
      targets: takes([isId, optional(text(200))], targets),
      searchTargets: takes([isId, text(200)], work.search),
      linkTarget: takes([isId], linkTarget),
      open: takes([isId, optional(isQuote)], (id, quote) => work.open(id, quote)),
      createPage: takes([isId, isPageTitle], createPage),
      add: takes([jsonObject], (relation) => add(relation as unknown as NewRelation)),
      remove: takes([isId, isRevision], remove),
      ...predicateMethods({ navigation, scope, checkWritable, write }, UNSUPPORTED),
    },
    endings: [
      relations.onChange(() => client.emit({ type: 'changed' })),
      watch(
        () => [navigation.works, navigation.resources, [...navigation.renameDrafts]],
        () => client.emit({ type: 'changed' }),
      ),
      onFocus(() => client.emit({ type: 'focus' })),
    ],
  })
}
