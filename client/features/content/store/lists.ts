/**
 * The lists of what this window holds: Desks, bases, what is shared without its Desk, and the
 * catalogue of every Desk and base that was opened. Lists are never changed once they were shown;
 * a change makes new ones, and whatever it leaves alone stays the very same object, so that nobody
 * who watches an unchanged item is woken.
 */

import {
  type CatalogueResource,
  type ContentResource,
  type ContentTombstone,
  isCatalogueResource,
  type RuzavureResource,
  type WorkResource,
} from '@zarvo/content-domain/resources'

type FieldsOf<Resource> = Resource extends unknown ? Partial<Omit<Resource, 'id' | 'kind'>> : never

/** Fields laid over an item; one given as undefined is taken away. */
export type ContentFields = FieldsOf<ContentResource>

/** One step of what an operation is expected to do. */
export type ListChange =
  | { type: 'create'; resource: ContentResource }
  | { type: 'patch'; id: string; fields: ContentFields }
  | { type: 'remove'; id: string }

/** The lists that stand beside the catalogues. */
interface RootLists {
  works: readonly WorkResource[]
  bases: readonly WorkResource[]
  /** Items of workspace stores whose Desk the person can't see. */
  shared: readonly ContentResource[]
  /** Ruzavures of bases that the person can't see, but some of whose records they can. */
  detachedRuzavures: readonly RuzavureResource[]
}

/** A root list's name, or the id of the Desk or base whose catalogue it is. */
type Place = string

interface Held {
  item: ContentResource
  place: Place
}

interface PutOptions {
  /** Leaves alone what was seen at a higher revision. */
  guarded?: boolean
  /** Gives a new Desk an empty catalogue, for contents that come with it. */
  opens?: boolean
}

export class ContentLists {
  #roots: RootLists = { works: [], bases: [], shared: [], detachedRuzavures: [] }
  #catalogues: ReadonlyMap<Place, readonly CatalogueResource[]> = new Map()
  /** Where each item stands; in a layer, undefined marks one that the layer took away. */
  readonly #held = new Map<string, Held | undefined>()
  /** The revisions at which items left the lists, so that older copies don't bring them back. */
  readonly #left = new Map<string, number>()
  /** The lists that nobody was shown yet: they may still change in place. */
  #fresh = new WeakSet<object>()
  readonly #isKnown: (storeId: string) => boolean
  readonly #below?: ContentLists

  constructor(isKnown: (storeId: string) => boolean, below?: ContentLists) {
    this.#isKnown = isKnown
    if (!below) return
    this.#below = below
    this.#roots = { ...below.#roots }
    this.#catalogues = below.#catalogues
  }

  get roots(): Readonly<RootLists> {
    return this.#roots
  }

  get catalogues(): ReadonlyMap<string, readonly CatalogueResource[]> {
    return this.#catalogues
  }

  find(id: string): ContentResource | undefined {
    return this.#heldAt(id)?.item
  }

  /** A copy to lay changes over; it costs what the changes cost, not what the lists hold. */
  layer(): ContentLists {
    return new ContentLists(this.#isKnown, this)
  }

  /** Keeps the present lists as they are from now on: they are about to be shown. */
  seal(): void {
    this.#fresh = new WeakSet()
  }

  /**
   * Puts saved items in, parents before their children whatever their order. Answers false when the
   * parent of some is not listed: those are left out.
   */
  putAll(
    items: readonly (ContentResource | ContentTombstone)[],
    { guarded, created = [] }: { guarded?: boolean; created?: readonly string[] } = {},
  ): boolean {
    // Desks first: what lies in a new one needs its catalogue.
    let waiting = items.toSorted((a, b) => Number(b.kind === 'work') - Number(a.kind === 'work'))
    let before: number
    do {
      before = waiting.length
      waiting = waiting.filter(
        (item) => !this.#put(item, { guarded, opens: created.includes(item.id) }),
      )
    } while (waiting.length > 0 && waiting.length < before)
    return waiting.length === 0
  }

  /** Carries out changes in their order, so that later ones reach what earlier ones made. */
  predict(changes: readonly ListChange[]): void {
    const waiting: ContentResource[] = []
    for (const change of changes) {
      if (change.type === 'remove') this.remove(change.id)
      else if (change.type === 'patch') {
        const item = this.find(change.id)
        if (item) this.#put(withFields(item, change.fields))
      } else if (!this.find(change.resource.id)) {
        const { resource } = change
        // A Desk from the trash has contents already, which are still to be listed.
        const opens = resource.kind === 'work' && resource.revision === 0
        if (!this.#put(resource, { opens })) waiting.push(resource)
      }
    }
    this.putAll(waiting)
  }

  /** Takes an item out, and with a Desk or base its catalogue. */
  remove(id: string): void {
    this.#take(id)
    this.#dropCatalogue(id)
  }

  /** Replaces what one store has in the given root lists. */
  relist(storeId: string, lists: Partial<RootLists>): void {
    for (const [name, items] of Object.entries(lists) as [keyof RootLists, ContentResource[]][]) {
      const others = this.#roots[name].filter(({ homeStoreId }) => homeStoreId !== storeId)
      this.#fill(name, [...others, ...items])
    }
  }

  relistCatalogue(id: string, items: readonly ContentResource[]): void {
    this.#fill(id, items)
  }

  /** Forgets what belongs to stores that are not known any more. */
  forgetStores(): void {
    for (const name of Object.keys(this.#roots)) {
      const items = this.#listAt(name)
      const kept = items.filter(({ homeStoreId }) => this.#isKnown(homeStoreId))
      if (kept.length < items.length) this.#fill(name, kept)
    }
    this.forgetOrphans()
  }

  /** Drops the catalogues of Desks and bases that are not listed any more. */
  forgetOrphans(): void {
    for (const id of this.#catalogues.keys()) {
      if (this.find(id)?.kind !== 'work') this.#dropCatalogue(id)
    }
  }

  /** Answers false while the item's parent is not listed yet. */
  #put(
    item: ContentResource | ContentTombstone,
    { guarded = false, opens = false }: PutOptions = {},
  ): boolean {
    const { id, revision } = item
    if (!this.#isKnown(item.homeStoreId)) return true
    const held = this.#heldAt(id)
    if (guarded && revision < (held?.item.revision ?? this.#left.get(id) ?? 0)) return true
    if (isGone(item)) {
      this.remove(id)
      this.#left.set(id, revision)
      return true
    }

    const place = this.#placeOf(item, held)
    if (held && held.place === place) {
      const list = this.#writable(place)
      list[list.indexOf(held.item)] = this.#hold(sharing(held.item, item), place)
    } else {
      if (held) {
        this.#take(id)
        this.#left.set(id, revision)
      }
      if (place === undefined || (item.kind !== 'work' && !isCatalogueResource(item))) return true
      if (!this.#isPlaced(item, place)) return false
      this.#writable(place).push(this.#hold(held ? sharing(held.item, item) : item, place))
      if (opens && !this.#catalogues.has(id)) this.#setList(id, [])
    }
    return true
  }

  /** Whether what holds an item in its Desk is listed there. */
  #isPlaced({ kind, parentId }: ContentResource, place: Place): boolean {
    if (kind === 'work' || parentId === place) return true
    return parentId !== null && this.#heldAt(parentId)?.place === place
  }

  /** Where an item belongs; nowhere while the catalogue of its Desk is not loaded. */
  #placeOf(item: ContentResource, held?: Held): Place | undefined {
    if (item.kind === 'work') return item.container === 'base' ? 'bases' : 'works'
    if (this.#catalogues.has(item.workId)) return item.workId
    return held && (held.place === 'shared' || held.place === 'detachedRuzavures')
      ? held.place
      : undefined
  }

  #heldAt(id: string): Held | undefined {
    return this.#held.has(id) || !this.#below ? this.#held.get(id) : this.#below.#heldAt(id)
  }

  #hold<Item extends ContentResource>(item: Item, place: Place): Item {
    this.#held.set(item.id, { item, place })
    return item
  }

  #take(id: string): void {
    const held = this.#heldAt(id)
    if (!held) return
    const list = this.#writable(held.place)
    list.splice(list.indexOf(held.item), 1)
    if (this.#below) this.#held.set(id, undefined)
    else this.#held.delete(id)
  }

  /**
   * Makes a list of listed items. A copy seen at the same or a higher revision stays, and what has
   * moved elsewhere or was deleted since the listing was read stays away.
   */
  #fill(place: Place, listing: readonly ContentResource[]): void {
    const former = new Set(this.#listAt(place).map(({ id }) => id))
    const items = new Map<string, ContentResource>()
    for (const listed of listing) {
      const { id, revision } = listed
      const held = this.#heldAt(id)
      const known = items.get(id) ?? held?.item
      const seen = known?.revision ?? this.#left.get(id) ?? 0
      if (revision < seen && held?.place !== place) continue
      if (held && held.place !== place) this.#take(id)
      items.set(id, known && revision <= seen ? known : known ? sharing(known, listed) : listed)
      former.delete(id)
    }
    for (const id of former) this.#held.delete(id)
    for (const item of items.values()) this.#hold(item, place)
    const list = [...items.values()]
    const present = this.#listAt(place)
    const isSameList =
      list.length === present.length && list.every((item, index) => item === present[index])
    if (!isSameList || !this.#has(place)) this.#setList(place, list)
  }

  #has(place: Place): boolean {
    return isRoot(this.#roots, place) || this.#catalogues.has(place)
  }

  #listAt(place: Place): readonly ContentResource[] {
    return isRoot(this.#roots, place) ? this.#roots[place] : (this.#catalogues.get(place) ?? [])
  }

  #setList(place: Place, items: readonly ContentResource[]): void {
    this.#fresh.add(items)
    if (isRoot(this.#roots, place)) this.#roots = { ...this.#roots, [place]: items }
    else this.#writableCatalogues().set(place, items as CatalogueResource[])
  }

  #writable(place: Place): ContentResource[] {
    const list = this.#listAt(place)
    if (this.#fresh.has(list)) return list as ContentResource[]
    const copy = [...list]
    this.#setList(place, copy)
    return copy
  }

  #writableCatalogues(): Map<Place, readonly CatalogueResource[]> {
    if (!this.#fresh.has(this.#catalogues)) {
      this.#catalogues = new Map(this.#catalogues)
      this.#fresh.add(this.#catalogues)
    }
    return this.#catalogues as Map<Place, readonly CatalogueResource[]>
  }

  #dropCatalogue(id: string): void {
    const items = this.#catalogues.get(id)
    if (!items) return
    for (const item of items) {
      if (this.#heldAt(item.id)?.place !== id) continue
      if (this.#below) this.#held.set(item.id, undefined)
      else this.#held.delete(item.id)
    }
    this.#writableCatalogues().delete(id)
  }
}

function isRoot(roots: RootLists, place: Place): place is keyof RootLists {
  return place in roots
}

function isGone(item: ContentResource | ContentTombstone): item is ContentTombstone {
  return item.deletedAt !== undefined
}

function withFields(item: ContentResource, fields: ContentFields): ContentResource {
  const members = Object.entries({ ...item, ...fields })
  return Object.fromEntries(members.filter(([, value]) => value !== undefined)) as typeof item
}

/**
 * The next copy of an item, with every part that did not change taken from the previous one: the
 * very same object when nothing did.
 */
function sharing<Item extends ContentResource>(previous: ContentResource, next: Item): Item {
  const former = new Map<string, unknown>(Object.entries(previous))
  const members = Object.entries(next).map(([key, value]): [string, unknown] => {
    const known = former.get(key)
    return [key, isSame(known, value) ? known : value]
  })
  const isUnchanged =
    members.length === former.size && members.every(([key, value]) => former.get(key) === value)
  return (isUnchanged ? previous : Object.fromEntries(members)) as Item
}

function isSame(a: unknown, b: unknown): boolean {
  if (a === b || typeof a !== 'object' || typeof b !== 'object') return a === b
  return !isLive(b) && JSON.stringify(a) === JSON.stringify(b)
}

/** Whether a value is read anew each time, like the text of an open document: it is only now the same. */
function isLive(value: object | null): boolean {
  const members = Object.values(Object.getOwnPropertyDescriptors(value ?? {}))
  return members.some(({ get }) => get !== undefined)
}
