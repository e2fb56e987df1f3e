/** A plugin's own records: those of the types that its manifest declares, and no others. */
import { jsonBytes, type JsonObject, jsonObject, onlyKeys } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isWhole } from '@zarvo/basics/values'
import type { RecordPage } from '@zarvo/content-domain/answers'
import type { ContentResource, RecordResource, WorkResource } from '@zarvo/content-domain/resources'
import {
  contentId,
  contentRecordKind,
  MAX_RECORD_PAGE,
  QUERY_LIMITS,
} from '@zarvo/contracts/daemon'
import type { RecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { newContentId, treeRevisions, useRecordsStore } from '../content/index.ts'
import type { Broker, BrokerClient } from '../plugins/index.ts'
import { anything, createBroker, isString, optional, orNull, takes } from './broker.ts'
import {
  activeWork,
  type BrokerContent,
  fitsMessage,
  outcomeOf,
  withOwnerIcons,
} from './content.ts'

const UNAVAILABLE = 'This Desk’s records are unavailable.'
/** The bytes of an answer to a plugin from elsewhere: less than a message, for the gate's own words. */
const MESSAGE_BUDGET = 16 * 57_344
/**
 * A query without a limit asks for this many records; with one, any whole number from 1 to
 * MAX_RECORD_PAGE is accepted.
 */
const PAGE = 200
const MOST_TYPES = 4

/**
 * Every request starts from a Desk or from declared types. deskOf turns a Desk id into an active
 * Desk, kindOf turns a type into a kind, and recordIn reads a record and checks it against both.
 * Changes then go through write, so that they share one path for saving, invalidating and
 * reporting.
 */
export function openPluginRecords(
  content: BrokerContent,
  { manifest, core, emit }: BrokerClient,
): Broker {
  const { navigation } = content
  const { bridge } = navigation
  const records = useRecordsStore()
  // Maps the type a plugin uses to the kind that content is stored under, which is built from the
  // manifest's id and the type. Entries with a builtin are left out, so asking for one of them
  // fails in kindOf like an undeclared type.
  const kinds = new Map(
    (manifest.contributes.resources ?? []).flatMap(({ type, builtin }) =>
      builtin === undefined ? [[type, contentRecordKind(manifest.id, type)] as const] : [],
    ),
  )
  const ownKinds = new Set<string>(kinds.values())
  const isOwn = (item: ContentResource): item is RecordResource => ownKinds.has(item.kind)

  const deskOf = (id: unknown) => activeWork(navigation, id, UNAVAILABLE)
  function kindOf(type: unknown): RecordKind {
    const kind = isString(type) ? kinds.get(type) : undefined
    if (!kind) throw new Error('Choose one of this plugin’s record types.')
    return kind
  }

  // Reads from the Desk's store, then checks the answer, since an id alone proves neither the Desk
  // nor the kind. A record of another Desk and one of a foreign kind get the same message, so the
  // plugin cannot tell the two apart.
  async function recordIn({ id, homeStoreId }: WorkResource, recordId: unknown) {
    const reference = { storeId: homeStoreId, resourceId: contentId(recordId) }
    const record = await bridge.request({ method: 'read', reference })
    if (record.workId !== id || !isOwn(record)) throw new Error('This record is unavailable.')
    return record
  }

  /** What is to hold a record of a kind: the Desk, or another record like it. */
  async function parentIn(desk: WorkResource, parentId: unknown, kind: RecordKind) {
    // Create leaves the parent out and move passes null; both mean that the record lies directly
    // in the Desk.
    if (parentId === undefined || parentId === null) return desk
    const parent = await recordIn(desk, parentId)
    // Nesting stays within one kind, and remove relies on this when it lists just that kind to
    // find what lies below a record.
    if (parent.kind !== kind) {
      throw new Error('A record’s parent is its Desk or another record of its type.')
    }
    return parent
  }

  async function list(workId: unknown, type: unknown) {
    const { id, homeStoreId } = deskOf(workId)
    const all = (await records.list(bridge, homeStoreId, id, kindOf(type))).map(shown)
    // A list has no cursor to go on from, so too large an answer is refused whole instead of being
    // cut short. Core plugins are exempt from the budget.
    if (!core && jsonBytes(all) > MESSAGE_BUDGET) {
      throw new Error('These records are too large to return at once.')
    }
    return all
  }

  // Options are checked before the store is asked, and the records come from the home store alone.
  // The answer may hold fewer records than the limit even when more exist, so a caller has to go
  // by next and not by the count.
  async function query(options: JsonObject) {
    const { home, activeWorks } = navigation
    if (!onlyKeys(options, ['types', 'workIds', 'text', 'after', 'limit'])) {
      throw new Error('Unsupported record query option.')
    }
    const { types, workIds = 'all', text = '', after, limit = PAGE } = options
    // Duplicates are refused by comparing sizes: ['a', 'a'] has length 2 but makes a set of 1.
    const isChoice =
      Array.isArray(types) &&
      isWhole(types.length, 1, MOST_TYPES) &&
      new Set(types).size === types.length
    if (!isChoice) throw new Error('Choose one to 4 of this plugin’s record types.')
    const asked = types.map(kindOf)
    if (!home) throw new Error(UNAVAILABLE)
    if (!hasUnits(text, 0, 200)) throw new Error('Search at most 200 characters.')
    if (!optional(isString)(after)) throw new Error('Pass the page’s next value.')
    if (!isWhole(limit, 1, MAX_RECORD_PAGE)) throw new Error('Ask for 1 to 1000 records.')

    const page = await records.query(bridge, {
      storeId: home.storeId,
      workIds: workIds === 'all' ? workIds : personalDesks(workIds, home.storeId),
      kinds: asked,
      limit,
      ...(after !== undefined && { after: contentId(after) }),
      ...(text !== '' && { text }),
    })
    let answer = pageOf(page, page.resources.length, activeWorks)
    // Halves the answer until it fits, rounding up: 200 records become 100, then 50, and 7 become
    // 4, 2 and 1. It stops at one record whatever its size, because an empty page would give the
    // plugin no id to go on from.
    while (!core && answer.records.length > 1 && !fitsMessage(answer, MESSAGE_BUDGET)) {
      answer = pageOf(page, Math.ceil(answer.records.length / 2), activeWorks)
    }
    return answer
  }

  function personalDesks(workIds: unknown, storeId: string): string[] {
    if (!Array.isArray(workIds) || !isWhole(workIds.length, 1, QUERY_LIMITS.owners)) {
      throw new Error("Query 'all' Desks or 1 to 500 named Desks.")
    }
    // One Desk that is not active or lies in another store fails the whole query, so the plugin
    // does not take a partial answer for a full one.
    return workIds.map((workId) => {
      const { id, homeStoreId } = deskOf(workId)
      if (homeStoreId !== storeId) throw new Error(UNAVAILABLE)
      return id
    })
  }

  /** Nothing else knows in which store a plugin's record lies, so every change names its Desk's. */
  async function write(
    { id, homeStoreId: storeId }: WorkResource,
    command: ContentCommand,
    revisions: ContentOperation['revisions'],
    { exact = true } = {},
  ) {
    const isSaved = await navigation.apply([command], revisions, { storeId, exact })
    // Cached lists are dropped for this Desk only, and only after a save, as a refused change
    // leaves them as they were.
    if (isSaved) records.invalidate([id])
    return outcomeOf(navigation, isSaved, 'The record change needs attention.', command.id)
  }

  // The parent goes in at the revision just read, while the new id is paired with null because it
  // has no revision yet. The outcome carries that id back to the plugin.
  async function create(workId: unknown, type: unknown, fields: JsonObject, parentId?: string) {
    const desk = deskOf(workId)
    const kind = kindOf(type)
    const parent = await parentIn(desk, parentId, kind)
    const id = newContentId()
    return write(
      desk,
      { type: 'create-record', id, parentId: parent.id, kind, fields },
      { [parent.id]: parent.revision, [id]: null },
      { exact: false },
    )
  }

  // Both the record and its new parent are looked up in the same Desk, so a move cannot take a
  // record out of it. The record's revision comes from the plugin, but the parent's is the one
  // read here, as the plugin is not asked for it.
  async function move(workId: unknown, id: unknown, parentId: string | null, revision: unknown) {
    const desk = deskOf(workId)
    const record = await recordIn(desk, id)
    const parent = await parentIn(desk, parentId, record.kind)
    const destination = { storeId: record.homeStoreId, resourceId: parent.id }
    return write(
      desk,
      { type: 'move', id: record.id, destination },
      { [record.id]: revisionFrom(revision), [parent.id]: parent.revision },
      { exact: false },
    )
  }

  /** With everything below it, as long as none of that has changed since it was read. */
  async function remove(workId: unknown, id: unknown, revision: unknown) {
    const desk = deskOf(workId)
    const record = await recordIn(desk, id)
    // Pairs the id with the plugin's revision rather than the one just fetched, so the deletion is
    // tied to what the plugin has seen.
    const read = { id: record.id, revision: revisionFrom(revision) }
    const all = await records.list(bridge, desk.homeStoreId, desk.id, record.kind)
    return write(desk, { type: 'delete', id: record.id }, treeRevisions(read, all))
  }

  /** A change of one record at the revision that the plugin has read. */
  async function change(
    workId: unknown,
    id: unknown,
    revision: unknown,
    command: (id: string) => ContentCommand,
  ) {
    // The lookup comes before the command is built, so an id from another Desk or of another kind
    // is refused before anything is sent. Update and rename differ only in the command they
    // supply.
    const desk = deskOf(workId)
    const record = await recordIn(desk, id)
    return write(desk, command(record.id), { [record.id]: revisionFrom(revision) })
  }

  // The guards here check just the outer shape of the arguments. Those marked anything are checked
  // further in, by deskOf, kindOf, recordIn or revisionFrom, which give more telling messages.
  return createBroker<'records'>({
    unsupported: 'Unsupported record request.',
    methods: {
      list: takes([anything, anything], list),
      query: takes([jsonObject], query),
      read: takes([anything, anything], async (workId, id) =>
        shown(await recordIn(deskOf(workId), id)),
      ),
      create: takes([anything, anything, jsonObject, optional(isString)], create),
      update: takes([anything, anything, jsonObject, anything], (workId, id, fields, revision) =>
        change(workId, id, revision, (recordId) => ({
          type: 'update-record',
          id: recordId,
          fields,
        })),
      ),
      rename: takes([anything, anything, isString, anything], (workId, id, title, revision) =>
        change(workId, id, revision, (recordId) => ({ type: 'rename', id: recordId, title })),
      ),
      move: takes([anything, anything, orNull(isString), anything], move),
      delete: takes([anything, anything, anything], remove),
    },
    endings: [records.onChange(() => emit({ type: 'changed' }))],
  })
}

function revisionFrom(value: unknown): number {
  if (!isWhole(value, 1)) throw new Error('Pass the record’s revision.')
  return value
}

/** What a plugin sees of a record. */
function shown(record: RecordResource) {
  // The type is what follows the first slash of the kind, so 'a/b' is shown as 'b', which is the
  // form kindOf takes back. Of the editor, only the kind and label are passed on.
  const { id, workId, kind, parentId, title, fields, revision, createdAt, updatedAt } = record
  const editor = record.editedBy
  return {
    id,
    workId,
    type: kind.slice(kind.indexOf('/') + 1),
    parentId,
    title,
    fields,
    revision,
    createdAt,
    updatedAt,
    ...(editor && { editedBy: { kind: editor.kind, label: editor.label } }),
  }
}

/** The first records of a page; the next page goes on after them. */
function pageOf(
  { resources, owners, next }: RecordPage,
  length: number,
  works: readonly WorkResource[],
) {
  // When the page is cut, next becomes the id of the last record kept: with 100 of 200 shown it is
  // the 100th, and the following query starts after it. An uncut page keeps the store's own next.
  // Owners whose records were all cut off are dropped too.
  const records = resources.slice(0, length).map(shown)
  const held = new Set(records.map(({ workId }) => workId))
  return {
    records,
    owners: withOwnerIcons(
      owners.filter(({ workId }) => held.has(workId)),
      works,
    ),
    next: length < resources.length ? (records.at(-1)?.id ?? null) : next,
  }
}
