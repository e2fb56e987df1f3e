/**
 * Items between their rows and the records that everybody else works with. What queries filter and
 * sort by has a column; the rest of a record is its body. An item is first read as a node, its
 * columns alone, and filled with its body only where somebody looks: moving or deleting a folder
 * then costs the same however long the notes in it are.
 */

import type {
  ContentKind,
  ContentResource,
  ContentResourceOf,
  RecordResource,
} from '@zarvo/content-domain/resources'
import { isRecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { Database, SqlValue } from '@zarvo/sqlite/database'

/** An item without the fields of its kind. */
export interface ItemNode {
  id: string
  kind: ContentKind
  homeStoreId: string
  workId: string
  parentId: string | null
  policyId: string
  policySource: 'own' | 'parent'
  title: string
  revision: number
  createdAt: string
  updatedAt: string
  archivedAt?: string
  deletedAt?: string
}

/** What only the engine keeps of an item. */
export interface ItemState {
  /** The row's number, which the rows derived from the item share; 0 before it is written. */
  position: number
  solid: number
  deletion: string | null
  erased: 0 | 1
  /** The place in the feed of the item's last change; other copies of the store read on from there. */
  changed: number
  /** The place of the last change of who may see it. */
  revealed: number
}

export interface ItemRow extends Omit<ItemNode, 'homeStoreId'>, ItemState {}

type NullableRow = Omit<ItemRow, 'archivedAt' | 'deletedAt'> & {
  archivedAt: string | null
  deletedAt: string | null
}

const COLUMNS = [
  'id',
  'kind',
  'workId',
  'parentId',
  'policyId',
  'policySource',
  'title',
  'revision',
  'solid',
  'createdAt',
  'updatedAt',
  'archivedAt',
  'deletedAt',
  'deletion',
  'erased',
  'changed',
  'revealed',
] as const

const SELECTED = ['position', ...COLUMNS].map((column) => `items.${column}`).join(', ')
const INSERT = `INSERT INTO items (${COLUMNS.join(', ')})
  VALUES (${COLUMNS.map(() => '?').join(', ')}) RETURNING position`
const UPDATE = `UPDATE items SET ${COLUMNS.map((column) => `${column} = ?`).join(', ')}
  WHERE position = ?`

/** An item as it is read from its row. */
export interface FoundItem {
  node: ItemNode
  state: ItemState
}

/** A changed item, as it is about to be written. */
export interface ChangedItem extends FoundItem {
  saved?: ItemNode
  /** The whole item, when its title or a field of its kind changed and not only its place. */
  content?: ContentResource
  /** Whether other people may see the item than before. */
  accessChanged: boolean
}

/** What whoever makes an item says of it; the rest follows from the store and the time. */
export type NewItem<Kind extends ContentKind> = Omit<
  ContentResourceOf<Kind>,
  'homeStoreId' | 'revision' | 'createdAt' | 'updatedAt' | 'deletedAt' | 'editedBy'
>

export function isPluginRecord(item: ContentResource): item is RecordResource {
  return isRecordKind(item.kind)
}

function found(row: NullableRow, storeId: string): FoundItem {
  const { position, solid, deletion, erased, changed, revealed, ...rest } = row
  const { archivedAt, deletedAt, ...common } = rest
  return {
    node: {
      ...common,
      homeStoreId: storeId,
      ...(archivedAt !== null && { archivedAt }),
      ...(deletedAt !== null && { deletedAt }),
    },
    state: { position, solid, deletion, erased, changed, revealed },
  }
}

/** The items that the rest of a query finds, as nodes; `rest` begins after `FROM items`. */
export function findNodes(
  database: Database,
  storeId: string,
  rest: string,
  ...values: SqlValue[]
): FoundItem[] {
  return database
    .all<NullableRow>(`SELECT ${SELECTED} FROM items ${rest}`, ...values)
    .map((row) => found(row, storeId))
}

const SELECT_WHOLE = `SELECT ${SELECTED}, bodies.body FROM items JOIN bodies USING (position)`

type WholeRow = NullableRow & { body: string }

/** An item with all its fields, and how much there is of it, in units of text. */
export interface WholeItem {
  item: ContentResource
  position: number
  size: number
}

function whole({ body, ...row }: WholeRow, storeId: string): WholeItem {
  const { node, state } = found(row, storeId)
  return { item: filled(node, body), position: state.position, size: body.length }
}

/** The same for whole items, read one by one so that the caller may stop at any; no erased ones. */
export function* findItems(
  database: Database,
  storeId: string,
  rest: string,
  ...values: SqlValue[]
): Generator<WholeItem> {
  for (const row of database.iterate<WholeRow>(`${SELECT_WHOLE} ${rest}`, ...values)) {
    yield whole(row, storeId)
  }
}

export function findNode(database: Database, storeId: string, id: string): FoundItem | undefined {
  return findNodes(database, storeId, 'WHERE id = ?', id)[0]
}

/** One whole item, deleted or not; nothing for an unknown or erased one. */
export function findWhole(database: Database, storeId: string, id: string): WholeItem | undefined {
  const row = database.get<WholeRow>(`${SELECT_WHOLE} WHERE id = ?`, id)
  return row && whole(row, storeId)
}

export function findItem(
  database: Database,
  storeId: string,
  id: string,
): ContentResource | undefined {
  return findWhole(database, storeId, id)?.item
}

/** Adds the fields of its kind to a node, in place. Bodies are written by `bodyOf` alone. */
export function filled(node: ItemNode, body: string): ContentResource {
  return Object.assign(node, JSON.parse(body)) as ContentResource
}

/** The fields that have no column, as JSON. */
export function bodyOf(resource: ContentResource): string {
  const columns: readonly string[] = COLUMNS
  const own = Object.entries(resource).filter(
    ([field]) => field !== 'homeStoreId' && !columns.includes(field),
  )
  return JSON.stringify(Object.fromEntries(own))
}

export function readBody(database: Database, position: number): string {
  const row = database.get<{ body: string }>('SELECT body FROM bodies WHERE position = ?', position)
  return row?.body ?? '{}'
}

/**
 * Writes an item's columns, and its body when the whole item is given. Answers the item's position,
 * which a new one gets here.
 */
export function writeItem(
  database: Database,
  { node, state }: FoundItem,
  content?: ContentResource,
): number {
  const row = {
    ...node,
    ...state,
    archivedAt: node.archivedAt ?? null,
    deletedAt: node.deletedAt ?? null,
  }
  const values = COLUMNS.map((column) => row[column])
  let { position } = state
  if (position > 0) database.run(UPDATE, ...values, position)
  else position = database.get<{ position: number }>(INSERT, ...values)?.position ?? 0
  if (content) {
    const body = bodyOf(content)
    database.run('INSERT OR REPLACE INTO bodies (position, body) VALUES (?, ?)', position, body)
  }
  return position
}
