/**
 * The transaction that the commands of one operation share. A command reads and changes items
 * through it and sees what the commands before it did; nothing is written until all have passed,
 * and then each changed item once.
 *
 * `edit` gives a live item to change in place after checking that the viewer may; `item` gives one
 * to look at; `create`, `remove` and `follow` do what their names say. `select` finds items by what
 * their columns hold. Every check that fails throws a refusal, which takes the whole operation back.
 *
 * Whatever a command makes up has to come out the same when the operation is applied to another
 * copy of the store: ids from `derived`, times from `at`, never from chance or the clock.
 */

import { derivedId } from '@zarvo/content-domain/derived-id'
import type {
  ContentKind,
  ContentResource,
  ContentResourceOf,
  PolicyResource,
} from '@zarvo/content-domain/resources'
import type { SyncProblem } from '@zarvo/contracts/daemon/account'
import type { ContentGrantRole } from '@zarvo/contracts/daemon/content/grants'
import type {
  ContentCommandOf,
  ContentCommandType,
} from '@zarvo/contracts/daemon/content/operation'
import type { SqlValue } from '@zarvo/sqlite/database'
import { Access } from '../access.ts'
import { DocumentChanges } from '../documents/index.ts'
import { boundary, conflict, invalid } from '../refusal.ts'
import { storeWideWorkId, type StoreFile } from '../store/file.ts'
import {
  bodyOf,
  type ChangedItem,
  filled,
  findNode,
  findNodes,
  type FoundItem,
  type ItemNode,
  type NewItem,
  readBody,
} from '../store/items.ts'
import type { AgentEditor, Declarations, StoreIdentity, Viewer } from '../surface.ts'

export interface TransactionContext {
  operationId: string
  viewer: Viewer
  by?: AgentEditor
  at: Date
  sync?: boolean
  /** Set when the operation was saved in another copy of the store, and runs again on this one. */
  again?: RunningAgain
}

export interface RunningAgain {
  /** What whole writes did to shared documents there, in base64. */
  documents?: Readonly<Record<string, string>>
  /** What the plugins there declare. */
  declared?: Declarations
  /** The store's origin refuses changes of documents that build on others which it lacks. */
  refusesGaps: boolean
  /** When the origin hears of a deletion: what is deleted stays in the trash for a while from then. */
  deletedAt?: string
}

/**
 * How an item changed: its shared text alone, only along with another item, by a mark that somebody
 * left on it, or by itself. The last one counts as somebody's edit.
 */
type ChangeKind = 'text' | 'followed' | 'marked' | 'edited'

/** An item that this operation has looked at. */
interface Entry extends FoundItem {
  /** The node as the file has it; absent for an item made here. */
  saved?: ItemNode
  /** Whether somebody looked at the item's fields: its node then holds the whole record. */
  filled: boolean
  /** The body as the file has it, once it was looked at. */
  savedBody?: string
  changes: Set<ChangeKind>
  /** Who may see the item changed in a way that its own fields don't show. */
  accessChanged: boolean
}

/** The commands of a family, by type. */
export type CommandHandlers<Type extends ContentCommandType> = {
  [Name in Type]: (transaction: Transaction, command: ContentCommandOf<Name>) => void
}

export class Transaction {
  readonly access: Access
  readonly documents: DocumentChanges
  /** The time of the operation, which everything it makes and changes carries. */
  readonly at: string
  readonly #entries = new Map<string, Entry>()
  /** Items that lie elsewhere than the file says, new ones included. */
  readonly #placed = new Set<Entry>()

  constructor(
    readonly file: StoreFile,
    readonly context: TransactionContext,
  ) {
    this.at = context.at.toISOString()
    this.access = new Access(file, context.viewer, (policyId) => this.#policy(policyId))
    const { documents, refusesGaps } = context.again ?? {}
    this.documents = new DocumentChanges(file, documents, refusesGaps)
  }

  get identity(): StoreIdentity {
    return this.access.identity
  }

  /** What plugins declare: those of this device, or of the one where the operation was made. */
  get declarations(): Declarations {
    const { recordTypes, predicates } = this.file.services.declarations()
    const declared = this.context.again?.declared
    return {
      recordTypes: [...recordTypes, ...(declared?.recordTypes ?? [])],
      predicates: [...predicates, ...(declared?.predicates ?? [])],
    }
  }

  /** An id for something the engine makes, the same in every copy of the store. */
  derived(...texts: string[]): string {
    return derivedId(this.context.operationId, ...texts)
  }

  /** The item as it stands, deleted or not; nothing for an unknown or erased one. */
  find(id: string): ContentResource | undefined {
    const entry = this.#entry(id)
    return entry && entry.state.erased === 0 ? this.#resource(entry) : undefined
  }

  /** The place and revisions of whatever has this id, be it erased long ago. */
  peek(id: string): Readonly<FoundItem> | undefined {
    return this.#entry(id)
  }

  /** Whether an item can be worked with: neither it nor its Desk is deleted. */
  isLive(item: Pick<ItemNode, 'deletedAt' | 'id' | 'workId'>): boolean {
    if (item.deletedAt !== undefined) return false
    if (item.workId === item.id || item.workId === storeWideWorkId(this.identity)) return true
    return this.#entry(item.workId)?.node.deletedAt === undefined
  }

  /** A live item of one of the kinds (of any, when none is named) that the viewer may read. */
  item<Kind extends ContentKind>(id: string, ...kinds: Kind[]): ContentResourceOf<Kind> {
    return this.#reached(id, kinds, 'viewer', placeMissing)
  }

  /** The same for a change in place, by a viewer who may edit the item. */
  edit<Kind extends ContentKind>(id: string, ...kinds: Kind[]): ContentResourceOf<Kind> {
    return this.#changed(id, kinds, 'editor', 'edited')
  }

  /** The same for an update of the item's shared text, which never stands in another's way. */
  editText<Kind extends ContentKind>(id: string, ...kinds: Kind[]): ContentResourceOf<Kind> {
    return this.#written(id, kinds, 'text')
  }

  /** The same for a whole new text. */
  rewrite<Kind extends ContentKind>(id: string, ...kinds: Kind[]): ContentResourceOf<Kind> {
    return this.#written(id, kinds, 'edited')
  }

  /** The same where another role decides, as for comments and for who sees what. */
  editAs<Kind extends ContentKind>(
    role: ContentGrantRole,
    id: string,
    ...kinds: Kind[]
  ): ContentResourceOf<Kind> {
    return this.#changed(id, kinds, role, 'edited')
  }

  /**
   * The same for a mark on an item, such as a reaction: the item stays its author's, as it was when
   * they wrote it, and no mark stands in another's way.
   */
  mark<Kind extends ContentKind>(
    role: ContentGrantRole,
    id: string,
    ...kinds: Kind[]
  ): ContentResourceOf<Kind> {
    return this.#changed(id, kinds, role, 'marked')
  }

  require(item: Pick<ItemNode, 'policyId'>, role: ContentGrantRole): void {
    if (this.access.allows(item, role)) return
    throw boundary(
      role === 'manager'
        ? 'Only people with full access can change who sees this.'
        : 'You don’t have permission to change this.',
    )
  }

  create<Kind extends ContentKind>(item: NewItem<Kind>): void {
    if (this.peek(item.id)) throw conflict('This item was already made.')
    const { id, kind, workId, parentId, policyId, policySource, title, ...own } = item
    const node: ItemNode = {
      id,
      kind,
      homeStoreId: this.file.storeId,
      workId,
      parentId,
      policyId,
      policySource,
      title,
      revision: 0,
      createdAt: this.at,
      updatedAt: this.at,
    }
    const entry: Entry = {
      node: Object.assign(node, own),
      state: { position: 0, solid: 0, deletion: null, erased: 0, changed: 0, revealed: 0 },
      filled: true,
      changes: new Set(['edited']),
      accessChanged: false,
    }
    this.#entries.set(id, entry)
    this.#placed.add(entry)
  }

  /** Marks an item as changed along with another one, and gives it to be changed in place. */
  follow(node: ItemNode): ItemNode {
    this.#known(node).changes.add('followed')
    return node
  }

  /** Notes that other people may see an item than before, though its own fields say the same. */
  revealAnew(node: ItemNode): void {
    const entry = this.#known(node)
    entry.accessChanged = true
    entry.changes.add('followed')
  }

  /** A deleted item that the viewer may bring back. */
  unearth(id: string): ContentResource {
    const item = this.find(id)
    if (!item) throw invalid('This item isn’t here any more.')
    this.require(item, 'editor')
    this.#known(item).changes.add('followed')
    return item
  }

  /** Deletes an item; what one operation deletes comes back together. */
  remove(node: ItemNode): void {
    const entry = this.#known(node)
    entry.changes.add('followed')
    entry.node.deletedAt = this.context.again?.deletedAt ?? this.at
    entry.state.deletion = this.context.operationId
  }

  /** Takes back a deletion. */
  revive(node: ItemNode): void {
    const entry = this.#known(node)
    entry.changes.add('followed')
    delete entry.node.deletedAt
    entry.state.deletion = null
  }

  /**
   * The items that a condition finds in the file, with those that this operation touched, as far
   * as they now meet `matches`. Both have to say the same: the first finds, the second decides.
   */
  select(condition: string, values: SqlValue[], matches: (node: ItemNode) => boolean): ItemNode[] {
    const found = new Set(this.#find(condition, values))
    for (const entry of this.#entries.values()) if (entry.changes.size > 0) found.add(entry)
    return [...found].map(({ node }) => node).filter(matches)
  }

  /** The item's fields, when all that is at hand is a node. */
  resourceOf(node: ItemNode): ContentResource {
    return this.#resource(this.#known(node))
  }

  /** Puts an item under another one. The rest of its place is for the caller to follow up. */
  place(node: ItemNode, parentId: string): void {
    node.parentId = parentId
    this.#placed.add(this.#known(node))
  }

  /**
   * What lies below an item at any depth, deleted or not, each after what holds it; not the item
   * itself. Whatever `include` turns down is left out with all below it.
   */
  below(id: string, include: (node: ItemNode) => boolean): ItemNode[] {
    const found: ItemNode[] = []
    let level = [id]
    while (level.length > 0) {
      const next = this.#childrenOf(level).filter(include)
      for (const node of next) found.push(node)
      level = next.map((node) => node.id)
    }
    return found
  }

  /** Whether an item lies somewhere below another one, or is that one. */
  isWithin(id: string, ancestorId: string): boolean {
    const seen = new Set<string>()
    for (let next: string | null = id; next !== null && !seen.has(next);) {
      if (next === ancestorId) return true
      seen.add(next)
      next = this.#entry(next)?.node.parentId ?? null
    }
    return false
  }

  /** The live items of a kind that this operation made or worked on, for checks at its end. */
  touched<Kind extends ContentKind>(kind: Kind): ContentResourceOf<Kind>[] {
    return [...this.#entries.values()]
      .filter(({ node, changes }) => node.kind === kind && changes.size > 0 && this.isLive(node))
      .map((entry) => this.#resource(entry))
      .filter((item): item is ContentResourceOf<Kind> => isOfKind(item, [kind]))
  }

  /**
   * Gives every changed item its new revision, and answers them; called once, when all commands
   * have passed. An item that came out as it was has not changed.
   */
  settle(): ChangedItem[] {
    const changed: ChangedItem[] = []
    for (const entry of this.#entries.values()) {
      const item = this.#difference(entry)
      if (!item) continue
      const { node, state } = item
      node.revision += 1
      if (entry.changes.has('edited') || entry.changes.has('followed')) state.solid = node.revision
      if (entry.changes.has('edited') || entry.changes.has('text')) {
        node.updatedAt = this.at
        if (this.#sign(this.#resource(entry))) item.content = this.#resource(entry)
      }
      changed.push(item)
    }
    return changed
  }

  /** Notes who edited an item last; answers whether that is somebody else than before. */
  #sign(item: ContentResource): boolean {
    const { by } = this.context
    if (item.editedBy?.label === by?.label) return false
    if (by) item.editedBy = by
    else delete item.editedBy
    return true
  }

  #reached<Kind extends ContentKind>(
    id: string,
    kinds: Kind[],
    role: ContentGrantRole,
    problem: typeof placeMissing = () => 'no-longer-applies',
  ): ContentResourceOf<Kind> {
    const item = this.find(id)
    if (!item) throw invalid('This item isn’t here any more.', problem(kinds))
    this.require(item, role)
    if (!this.isLive(item)) throw invalid('This item was deleted.', problem(kinds, item))
    if (!isOfKind(item, kinds)) throw invalid('This can’t be done with an item of this kind.')
    return item
  }

  /** What was written elsewhere into something that is in the trash by now comes back with it. */
  #written<Kind extends ContentKind>(
    id: string,
    kinds: Kind[],
    change: ChangeKind,
  ): ContentResourceOf<Kind> {
    const item = this.context.again && this.find(id)
    if (!item || this.isLive(item)) return this.#changed(id, kinds, 'editor', change)
    this.require(item, 'editor')
    if (!isOfKind(item, kinds)) throw invalid('This can’t be done with an item of this kind.')
    this.#known(item).changes.add(change)
    return item
  }

  #changed<Kind extends ContentKind>(
    id: string,
    kinds: Kind[],
    role: ContentGrantRole,
    change: ChangeKind,
  ): ContentResourceOf<Kind> {
    const item = this.#reached(id, kinds, role)
    this.#entry(id)?.changes.add(change)
    return item
  }

  #entry(id: string): Entry | undefined {
    const known = this.#entries.get(id)
    if (known) return known
    const { database, storeId } = this.file
    const item = findNode(database, storeId, id)
    return item && this.#keep(item)
  }

  #known(node: ItemNode): Entry {
    const entry = this.#entry(node.id)
    if (!entry) throw new Error('An item of this operation is known to it.')
    return entry
  }

  #childrenOf(ids: string[]): ItemNode[] {
    const saved = this.#find('parentId IN (SELECT value FROM json_each(?))', [JSON.stringify(ids)])
    const parents = new Set<string | null>(ids)
    return [...new Set([...saved, ...this.#placed])]
      .map(({ node }) => node)
      .filter(({ parentId }) => parents.has(parentId))
  }

  /** What a condition finds in the file, as the operation has it by now. */
  #find(condition: string, values: SqlValue[]): Entry[] {
    const { database, storeId } = this.file
    return findNodes(database, storeId, `WHERE erased = 0 AND (${condition})`, ...values).map(
      (item) => this.#entries.get(item.node.id) ?? this.#keep(item),
    )
  }

  #keep({ node, state }: FoundItem): Entry {
    const entry: Entry = {
      node,
      state,
      saved: { ...node },
      filled: false,
      changes: new Set(),
      accessChanged: false,
    }
    this.#entries.set(node.id, entry)
    return entry
  }

  #resource(entry: Entry): ContentResource {
    if (entry.filled) return entry.node as ContentResource
    entry.filled = true
    entry.savedBody = readBody(this.file.database, entry.state.position)
    return filled(entry.node, entry.savedBody)
  }

  #difference(entry: Entry): ChangedItem | undefined {
    const { node, state, saved } = entry
    if (entry.changes.size === 0) return undefined
    const content = entry.filled ? this.#resource(entry) : undefined
    const rewritten =
      content && (content.title !== saved?.title || bodyOf(content) !== entry.savedBody)
    const accessChanged =
      entry.accessChanged || (saved !== undefined && saved.policyId !== node.policyId)
    const placeChanged = PLACE.some((field) => node[field] !== saved?.[field])
    if (!rewritten && !placeChanged && !accessChanged) return undefined
    return {
      node,
      state,
      ...(saved && { saved }),
      ...(rewritten && { content }),
      accessChanged,
    }
  }

  #policy(policyId: string): PolicyResource | undefined {
    const policy = this.find(policyId)
    return policy?.kind === 'policy' && policy.deletedAt === undefined ? policy : undefined
  }
}

/** What is missing where something was to be put: a folder, or the Desk with all that lies in it. */
function placeMissing(kinds: readonly ContentKind[], found?: ItemNode): SyncProblem {
  if (!kinds.includes('work')) return 'no-longer-applies'
  const isFolder = found ? found.kind !== 'work' && found.deletedAt !== undefined : kinds.length > 1
  return isFolder ? 'missing-parent' : 'missing-desk'
}

function isOfKind<Kind extends ContentKind>(
  item: ContentResource,
  kinds: Kind[],
): item is ContentResourceOf<Kind> {
  return kinds.length === 0 || kinds.some((kind) => kind === item.kind)
}

/** The columns that tell whether an item changed; its revision and times follow from that. */
const PLACE = ['workId', 'parentId', 'policyId', 'policySource', 'deletedAt', 'archivedAt'] as const
