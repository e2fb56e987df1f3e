/** How the list of Desks is ordered and parted into groups. */
import type { WorkResource } from '@zarvo/content-domain/resources'

export const DESK_SORTS = ['updated', 'created', 'title'] as const
export const DESK_GROUPINGS = ['none', 'kind'] as const

export type DeskSort = (typeof DESK_SORTS)[number]
export type DeskGrouping = (typeof DESK_GROUPINGS)[number]

export interface DeskGroup {
  /** Names the group, and says where it is kept whether it is open. */
  key: string
  title: string
  icon?: string
  works: WorkResource[]
  /** Drawn without a heading. */
  bare?: boolean
}

export interface GroupTitles {
  pinned: string
  agents: string
  personal: string
  desksAndAgents: string
}

/** Parts Desks into the groups that show, in the order in which they are given. */
export function groupDesks(
  works: readonly WorkResource[],
  {
    grouping,
    pins,
    titles,
    key,
  }: {
    grouping: DeskGrouping
    pins: readonly string[]
    titles: GroupTitles
    /** Begins every group's key. */
    key: string
  },
): DeskGroup[] {
  const isPinned = ({ id }: WorkResource) => pins.includes(id)
  const pinned = works.filter(isPinned)
  const rest = works.filter((work) => !isPinned(work))
  const isByKind = grouping === 'kind'
  const groups: DeskGroup[] = [
    { key: `${key}:pinned`, title: titles.pinned, works: pinned },
    ...(isByKind
      ? [
          {
            key: `${key}:agents`,
            title: titles.agents,
            works: rest.filter(({ agent }) => agent),
          },
          {
            key: `${key}:personal`,
            title: titles.personal,
            icon: 'user',
            works: rest.filter(({ agent }) => !agent),
          },
        ]
      : [
          {
            key: `${key}:works`,
            title: titles.desksAndAgents,
            works: rest,
            bare: pinned.length === 0,
          },
        ]),
  ]
  return groups.filter(({ works: held }) => held.length > 0)
}
