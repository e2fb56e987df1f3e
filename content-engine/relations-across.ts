/**
 * Relations between stores. Each is kept with its subject, so an item's own store knows neither what
 * others say about it nor what its own relations lead to elsewhere.
 */

import type { RelationEnd, RelationEntry } from '@zarvo/content-domain/answers'
import type { RelationsQuery } from '@zarvo/contracts/daemon/content/content-queries'
import { heldStore } from './across.ts'
import type { HeldStores, Store, Viewer } from './surface.ts'

/** The relations of an item; those that other stores keep come after its own, on the last page. */
export function relationsAcross(stores: HeldStores, query: RelationsQuery, viewer: Viewer) {
  const own = heldStore(stores, query.ref.storeId)
  const page = own.request({ method: 'relations', query }, viewer)
  const items = [...page.items]
  if (page.next === null) {
    const { cursor: _own, ...first } = query
    for (const store of stores.all()) {
      if (store === own) continue
      items.push(...store.request({ method: 'relations', query: first }, viewer).items)
    }
  }
  const found = (end: RelationEnd) => (end.available ? end : endElsewhere(stores, end, viewer))
  return { ...page, items: items.map((item) => withEnds(item, found)) }
}

function withEnds(item: RelationEntry, found: (end: RelationEnd) => RelationEnd): RelationEntry {
  const ends = { subject: found(item.ends.subject), object: found(item.ends.object) }
  return { ...item, subject: ends.subject.ref, object: ends.object.ref, ends }
}

/** Texts name items by their ids alone, so what a store doesn't know is looked for in all others. */
function endElsewhere(stores: HeldStores, end: RelationEnd, viewer: Viewer): RelationEnd {
  const { resourceId } = end.ref
  const named = stores.get(end.ref.storeId)
  const others = stores.all().filter((store) => store !== named)
  for (const store of named ? [named, ...others] : others) {
    const known = endIn(store, resourceId, viewer)
    if (known) return known
  }
  return end
}

function endIn(store: Store, resourceId: string, viewer: Viewer): RelationEnd | undefined {
  const ref = { storeId: store.identity.storeId, resourceId }
  const { resource } = store.request({ method: 'resolve', reference: ref }, viewer)
  if (!resource) return undefined
  const { kind, title, workId } = resource
  return { ref, available: true, kind, title, workId }
}
