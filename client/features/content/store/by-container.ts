import type { CatalogueResource } from '@zarvo/content-domain/resources'

type Catalogue = readonly CatalogueResource[]

const indexes = new WeakMap<Catalogue, ReadonlyMap<string | null, Catalogue>>()

/**
 * What each container in a Desk holds, in the list's order. A list that was shown never changes, so each
 * is gone through once however many ask.
 */
export function byContainer(catalogue: Catalogue): ReadonlyMap<string | null, Catalogue> {
  const known = indexes.get(catalogue)
  if (known) return known
  const index = new Map<string | null, CatalogueResource[]>()
  for (const item of catalogue) {
    const siblings = index.get(item.parentId)
    if (siblings) siblings.push(item)
    else index.set(item.parentId, [item])
  }
  indexes.set(catalogue, index)
  return index
}
