/** What the window gives to the brokers that reach its content. */
import type { WorkResource } from '@zarvo/content-domain/resources'
import type { ContentOwner } from '@zarvo/content-domain/answers'
import type { PluginOwner, WriteOutcome } from '@zarvo/plugin-sdk/answers'
import { jsonValue } from '@zarvo/plugin-sdk/json-value'
import type { MentionPerson } from '@zarvo/ui/mention'
import {
  type ActiveView,
  type ContentNavigation,
  ownIcon,
  type WorkContentServices,
} from '../content/index.ts'

/** The person on whose account the plugin acts. */
export interface BrokerPerson {
  accountId?: string
  name: string
  picture?: string
}

/** The workspaces that the person is in. */
export interface BrokerWorkspaces {
  /** The members of the item's workspace other than the person. */
  mentionable(resourceId: string): Promise<MentionPerson[]>
  /** By account: how the members of a store's workspace are called and look. */
  faces(storeId: string): Promise<ReadonlyMap<string, { name: string; image?: string }>>
  /** Asks the person whether to share an item with somebody. */
  offerAccess(resourceId: string, person: MentionPerson): Promise<'shared' | 'declined'>
  /** The teamspaces whose stores this device holds. */
  teamspaces(): readonly {
    id: string
    policyId: string
    storeId: string
    /** With its workspace, unless that has no other one. */
    name: string
    isManager: boolean
  }[]
}

export interface CommentNews {
  /** Those of the threads of which the person wants to hear nothing. */
  unfollowed(storeId: string, threadIds: string[]): Promise<string[]>
  follow(storeId: string, threadId: string, following: boolean): Promise<void>
}

export interface BrokerContent {
  navigation: ContentNavigation
  work: WorkContentServices
  /** Nobody while they are signed out. */
  person(): BrokerPerson | undefined
  chooseWork(work: WorkResource): unknown
  /** The plugin view that is the tab in front, with what it was opened for. */
  activeView(): ActiveView | undefined
  /** Has calendars elsewhere hear of a change. */
  nudgeCalendarSync(): void
  workspaces?: BrokerWorkspaces
  news?: CommentNews
}

/** What a plugin is told about a change that it asked for. */
export function outcomeOf(
  { error }: ContentNavigation,
  isSaved: boolean,
  unsaved: string,
  id?: string,
): WriteOutcome {
  if (!isSaved) return { status: 'needs-attention', message: error || unsaved }
  return { status: 'saved', ...(id !== undefined && { id }) }
}

/** A Desk of the person that a plugin names. */
export function activeWork(
  { home, activeWorks }: ContentNavigation,
  id: unknown,
  unavailable: string,
): WorkResource {
  const work = home && activeWorks.find((candidate) => candidate.id === id)
  if (!work) throw new Error(unavailable)
  return work
}

/** The icons that people chose for the Desks of an answer, which the service leaves out. */
export function withOwnerIcons(
  owners: readonly ContentOwner[],
  works: readonly WorkResource[],
): PluginOwner[] {
  const byId = new Map(works.map((work) => [work.id, work]))
  return owners.map((owner) => {
    const icon = ownIcon(byId.get(owner.workId))
    return icon ? { ...owner, icon: { ...icon } } : owner
  })
}

/** Whether a value reaches a plugin in one message of so many bytes. */
export function fitsMessage(value: unknown, budget: number): boolean {
  try {
    jsonValue(value, budget)
    return true
  } catch {
    return false
  }
}
