/**
 * One query about Desks of several stores, such as a person's own and their team's. The service merges
 * what each store answers into one page.
 */
import type { WorkResource } from '@zarvo/content-domain/resources'
import type { ContentOwnerScope } from '@zarvo/contracts/daemon/content/task-query'

type Desk = Pick<WorkResource, 'id' | 'homeStoreId'>

/** Desks of one store. */
export interface StoreGroup {
  storeId: string
  workIds: ContentOwnerScope
}

export type AcrossStores<Query> = Query & {
  /** What each store is asked, when there are several. */
  stores?: Query[]
}

/** Groups Desks by their store, in the order in which they are named. */
export function byStore(works: readonly Desk[], ids: readonly string[]): StoreGroup[] {
  const stores = new Map(works.map(({ id, homeStoreId }) => [id, homeStoreId]))
  const groups = new Map<string, string[]>()
  for (const id of ids) {
    const storeId = stores.get(id)
    if (storeId === undefined) continue
    const group = groups.get(storeId)
    if (group) group.push(id)
    else groups.set(storeId, [id])
  }
  return [...groups].map(([storeId, workIds]) => ({ storeId, workIds }))
}

/**
 * Whose items somebody asks for: one Desk, several, or all. `unavailable` words what is said about a
 * Desk that the window does not hold.
 */
export function ownerGroups(
  works: readonly Desk[],
  homeStoreId: string | undefined,
  { workId, workIds }: { workId?: unknown; workIds?: unknown },
  unavailable: () => Error,
): StoreGroup[] {
  if (workId === undefined && workIds === 'all') {
    const stores = [homeStoreId ?? [], works.map((work) => work.homeStoreId)].flat()
    if (stores.length === 0) throw unavailable()
    return [...new Set(stores)].map((storeId) => ({ storeId, workIds }))
  }
  const owners = ownersNamed(workId, workIds)
  const held = new Set<unknown>(works.map(({ id }) => id))
  if (!owners.every((id): id is string => held.has(id))) throw unavailable()
  return byStore(works, owners)
}

function ownersNamed(workId: unknown, workIds: unknown): unknown[] {
  if (workIds === undefined && workId !== undefined) return [workId]
  if (workId !== undefined || !Array.isArray(workIds) || workIds.length === 0) {
    throw new Error('Choose a Desk.')
  }
  return [...new Set<unknown>(workIds)]
}

/** The query as the window's stores of tasks and events take it. `groups` is not empty. */
export function acrossStores<Query extends StoreGroup & { cursor?: string }>(
  groups: readonly StoreGroup[],
  query: Omit<Query, keyof StoreGroup>,
): AcrossStores<Query> {
  const [first] = groups
  const scopes = groups.map(({ workIds }) => workIds)
  const workIds = scopes.includes('all') ? 'all' : scopes.flat()
  const whole = { ...query, storeId: first?.storeId, workIds } as Query
  if (groups.length === 1) return whole

  const { cursor, ...rest } = query as Omit<Query, keyof StoreGroup> & { cursor?: string }
  // The first store's part carries the place that all of them go on from.
  const parts = groups.map((group, place) => ({
    ...rest,
    ...(place === 0 && cursor !== undefined && { cursor }),
    ...group,
  }))
  return { ...whole, stores: parts as unknown as Query[] }
}
