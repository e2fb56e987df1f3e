/** Where items lie among others. */
import type {
  CatalogueResource,
  ContentResource,
  FolderResource,
  WorkResource,
} from '@zarvo/content-domain/resources'
import type { ContentNavigation } from '../navigation/index.ts'
import { byContainer } from '../store/index.ts'

/** What holds items: a folder, or a Desk with its top level. */
export type Container = WorkResource | FolderResource

export function isContainer(item: ContentResource | undefined): item is Container {
  return item?.kind === 'work' || item?.kind === 'folder'
}

/** An item when it can hold others, else what holds it. */
export function containerOf(
  navigation: Pick<ContentNavigation, 'resource'>,
  item: ContentResource,
): Container | undefined {
  const container = isContainer(item) ? item : navigation.resource(item.parentId ?? '')
  return isContainer(container) ? container : undefined
}

/** The items that hold an item, from the nearest; it ends where the window knows no more. */
export function* holders(
  navigation: Pick<ContentNavigation, 'resource'>,
  { id, parentId }: ContentResource,
): Generator<ContentResource> {
  const met = new Set([id])
  let next = parentId
  while (next !== null && !met.has(next)) {
    met.add(next)
    const holder = navigation.resource(next)
    if (!holder) return
    yield holder
    next = holder.parentId
  }
}

/** The ids of a container, of the folders above it and of its Desk. */
export function above(
  navigation: Pick<ContentNavigation, 'resource'>,
  container: ContentResource,
): Set<string> {
  const chain = [container, ...holders(navigation, container)]
  return new Set(chain.flatMap(({ id, workId }) => [id, workId]))
}

/** What a container holds now. */
export function contents(
  navigation: Pick<ContentNavigation, 'catalogue'>,
  { id, workId }: ContentResource,
): CatalogueResource[] {
  const held = byContainer(navigation.catalogue(workId)).get(id) ?? []
  return held.filter(({ deletedAt }) => deletedAt === undefined)
}

/** The items that lie in none of the others: what happens to those happens to the rest with them. */
export function outermost<Item extends ContentResource>(
  navigation: Pick<ContentNavigation, 'resource'>,
  items: readonly Item[],
): Item[] {
  const ids = new Set(items.map(({ id }) => id))
  return items.filter((item) => {
    for (const { id } of holders(navigation, item)) if (ids.has(id)) return false
    return true
  })
}
