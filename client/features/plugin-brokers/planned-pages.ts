/** Pages of tasks and events, over the Desks of several stores and small enough for one message. */
import { jsonObject } from '@zarvo/basics/json'
import type { ContentOwner } from '@zarvo/content-domain/answers'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import {
  acrossStores,
  type AcrossStores,
  type ContentNavigation,
  ownerGroups,
  type StoreGroup,
} from '../content/index.ts'
import { fitsMessage, withOwnerIcons } from './content.ts'

/** The bytes of an answer to a plugin from elsewhere. */
const MESSAGE_BUDGET = 57_344
const PAGE = 100

export interface PlannedPages<Query, Page> {
  store: { query(bridge: ContentBridge, query: AcrossStores<Query>): Promise<Page> }
  parse(query: unknown): Query
  /** What is said of something that is no query, … */
  choose: string
  /** … of a Desk that the window does not hold, … */
  unavailable: string
  /** … and of a single item that no message can carry. */
  tooLarge: string
}

export async function plannedPage<
  Query extends StoreGroup & { cursor?: string; limit?: number },
  Page extends { owners: ContentOwner[] },
>(
  { store, parse, choose, unavailable, tooLarge }: PlannedPages<Query, Page>,
  { bridge, home, activeWorks }: ContentNavigation,
  input: unknown,
  isCore: boolean,
) {
  if (!jsonObject(input)) throw new Error(choose)
  const { workId, workIds, ...asked } = input
  const owners = { workId, workIds }
  const groups = ownerGroups(activeWorks, home?.storeId, owners, () => new Error(unavailable))
  const { storeId: _, workIds: __, ...query } = parse({ ...asked, ...groups[0] })

  for (let limit = query.limit ?? PAGE; ; limit = Math.floor(limit / 2)) {
    const page = await store.query(bridge, acrossStores<Query>(groups, { ...query, limit }))
    const answer = { ...page, owners: withOwnerIcons(page.owners, activeWorks) }
    if (isCore || fitsMessage(answer, MESSAGE_BUDGET)) return answer
    if (limit === 1) throw new Error(tooLarge)
  }
}
