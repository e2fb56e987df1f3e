/** How items get from where they are into a container, and what stands in their way. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentNavigation } from '../navigation/index.ts'
import { above, type Container } from './containers.ts'

export type MoveRoute =
  /** Nothing about the item changes but its place. */
  | 'move'
  /** Within its store, to where other people have access: the item takes that access. */
  | 'share'
  /** Into another store, which takes a copy; the original goes to the trash. */
  | 'transfer'
  | RefusedRoute
  /** It is there already. */
  | 'here'

export type RefusedRoute =
  /** The container is the item itself, or lies in it. */
  | 'inside'
  /** An overlay stays in its place. */
  | 'fixed'
  /** No copy can carry the item into another store, or it is a Desk. */
  | 'unsupported'

const REFUSED: ReadonlySet<MoveRoute> = new Set(['inside', 'fixed', 'unsupported'])

export function isRefused(route: MoveRoute): route is RefusedRoute {
  return REFUSED.has(route)
}

/** `chain` is what `above` says of the container, for whoever asks about many items. */
export function moveRoute(
  navigation: Pick<ContentNavigation, 'resource'>,
  source: ContentResource,
  container: Container,
  chain: ReadonlySet<string> = above(navigation, container),
): MoveRoute {
  if (source.kind === 'work') return 'unsupported'
  if (source.kind === 'shortcut' && source.place) return 'fixed'
  if (source.parentId === container.id) return 'here'
  if (chain.has(source.id)) return 'inside'
  if (source.homeStoreId !== container.homeStoreId) {
    return copiesAcrossStores(source) ? 'transfer' : 'unsupported'
  }
  // A shortcut gives nobody access.
  const takesAccess = source.kind !== 'shortcut' && source.policySource === 'parent'
  return takesAccess && source.policyId !== container.policyId ? 'share' : 'move'
}

/** Why a shortcut to an item can't go into a container: there it would only show itself. */
export function shortcutProblem(
  navigation: Pick<ContentNavigation, 'resource'>,
  source: ContentResource,
  container: Container,
  chain: ReadonlySet<string> = above(navigation, container),
): 'inside' | undefined {
  const originalId = source.kind === 'shortcut' ? source.target.resourceId : source.id
  return chain.has(originalId) ? 'inside' : undefined
}

/** The cards of a canvas page point at notes and files of its own store. */
export function copiesAcrossStores({ kind }: ContentResource): boolean {
  return kind !== 'work' && kind !== 'canvas'
}
