/** Where dragged items go when they are dropped on a row. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import {
  above,
  type Container,
  containerOf,
  isRefused,
  moveRoute,
  shortcutProblem,
} from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { isTreeKind } from './rows.ts'

/** Where a shortcut to an item goes that is dropped on the row of another one. */
export function shortcutPlace(
  source: ContentResource,
  target: ContentResource,
  find: ContentNavigation['resource'],
): Container | undefined {
  const place = containerOf({ resource: find }, target)
  if (!place || !isTreeKind(source)) return undefined
  return shortcutProblem({ resource: find }, source, place) ? undefined : place
}

/** The Desk or folder that an item moves into when it is dropped on the row of another one. */
export function docsMoveDestination(
  navigation: ContentNavigation,
  source: ContentResource,
  target: ContentResource,
): string | undefined {
  return isTreeKind(source) ? manyDestination(navigation, [source], target, false) : undefined
}

/** Archived Desks take nothing from others. */
function isClosedTo(
  navigation: ContentNavigation,
  { workId }: Container,
  items: readonly ContentResource[],
): boolean {
  const desk = navigation.resource(workId)
  const isArchived = desk?.kind === 'work' && desk.archivedAt !== undefined
  return isArchived && items.some((item) => item.workId !== workId)
}

/**
 * The Desk or folder that takes several items, or shortcuts to them: all or none. Those that are there
 * already stay.
 */
export function manyDestination(
  navigation: ContentNavigation,
  items: readonly ContentResource[],
  target: ContentResource,
  linking: boolean,
): string | undefined {
  const container = containerOf(navigation, target)
  if (!container || navigation.blocked) return undefined
  const chain = above(navigation, container)
  const { isSaving, isShortcutTarget } = navigation
  if (linking) {
    const canLink = items.every(
      (item) =>
        (item.kind === 'shortcut' || isShortcutTarget(item)) &&
        !shortcutProblem(navigation, item, container, chain),
    )
    return canLink ? container.id : undefined
  }
  if (isClosedTo(navigation, container, items)) return undefined
  const movable = items.filter(({ kind }) => kind !== 'work')
  const routes = movable.map((item) => moveRoute(navigation, item, container, chain))
  const canMove =
    routes.some((route) => route !== 'here') &&
    !routes.some(isRefused) &&
    !movable.some(({ id }) => isSaving(id))
  return canMove ? container.id : undefined
}
