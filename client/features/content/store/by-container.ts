interface Placed {
  id: string
  parentId: string | null
}

const indexes = new WeakMap<readonly Placed[], ReadonlyMap<string | null, readonly Placed[]>>()

/**
 * What each container holds, in the list's order. A list that was shown never changes, so each is gone
 * through once however many ask.
 */
export function byContainer<Item extends Placed>(
  items: readonly Item[],
): ReadonlyMap<string | null, readonly Item[]> {
  const known = indexes.get(items)
  if (known) return known as ReadonlyMap<string | null, readonly Item[]>
  const index = new Map<string | null, Item[]>()
  for (const item of items) {
    const siblings = index.get(item.parentId)
    if (siblings) siblings.push(item)
    else index.set(item.parentId, [item])
  }
  indexes.set(items, index)
  return index
}

/** What lies below an item at any depth, nearest first. */
export function allBelow<Item extends Placed>(items: readonly Item[], id: string): Item[] {
  const children = byContainer(items)
  const found: Item[] = []
  // A set, which takes what it is given while it is walked, and each parent once.
  const parents = new Set([id])
  for (const parent of parents) {
    for (const child of children.get(parent) ?? []) {
      found.push(child)
      parents.add(child.id)
    }
  }
  return found
}
