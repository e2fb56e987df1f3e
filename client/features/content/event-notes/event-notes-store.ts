/**
 * The person's notes on events: one for each, in their Journal. Whatever shows an event opens its note,
 * which is made when it is first wanted, and so is the Journal. A note that the person took to a workspace
 * stays the one on its event.
 */
import { DAY } from '@zarvo/basics/time'
import type { CalendarItem } from '@zarvo/content-domain/answers'
import {
  eventNoteId,
  eventRuzavureId,
  journalBaseId,
  meetingsBaseId,
  meetingsEventRuzavureId,
  movedEventNoteId,
} from '@zarvo/content-domain/event-notes'
import type { ContentResource, PageResource, WorkResource } from '@zarvo/content-domain/resources'
import { contentDocument, isPersonalHome, storedTitle } from '@zarvo/contracts/daemon'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { TaskDate } from '@zarvo/contracts/daemon/content/task-dates'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import { useMessages } from '@zarvo/ui/messages'
import { defineStore } from 'pinia'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation, Revisions } from '../navigation/index.ts'
import { useCalendarStore } from '../queries/index.ts'
import { useContentStore } from '../store/index.ts'
import type { EventNoteMove } from './move-to-desk.ts'
import { readItem } from './read-item.ts'

/** How often a note on one event can be deleted and made again. */
const GENERATIONS = 50
const MOST = 10
const NONE: string[] = []

/** An event that has a note, or is to have one. */
export interface EventTarget {
  /** The event's own store. */
  storeId: string
  resourceId: string
  /** The day of an occurrence. */
  date?: string
  title?: string
  titleMentions?: TitleMention[]
}

type EventTitle = Pick<EventTarget, 'title' | 'titleMentions' | 'date'>

/** A place where notes on events lie. */
export interface EventJournal {
  baseId: string
  eventRuzavureId: string
}

const isMeetingsBase = ({ id, homeStoreId, teamspaceId }: WorkResource) =>
  teamspaceId !== undefined && id === meetingsBaseId(homeStoreId, teamspaceId)

const dayOf = (start: TaskDate) => ('date' in start ? start.date : start.dateTime.slice(0, 10))

export const useEventNotesStore = defineStore('event-notes', () => {
  const content = useContentStore()
  const calendar = useCalendarStore()
  const messages = useMessages(contentMessages)
  /** Notes that are being made, for all who want them meanwhile. */
  const making = new Map<string, Promise<string | undefined>>()

  const journal = (homeStoreId: string): EventJournal => ({
    baseId: journalBaseId(homeStoreId),
    eventRuzavureId: eventRuzavureId(homeStoreId),
  })

  async function itemsAround(
    navigation: ContentNavigation,
    { storeId, resourceId }: EventTarget,
    day: number,
    [before, after]: readonly [number, number],
  ): Promise<CalendarItem | undefined> {
    const page = await calendar
      .query(navigation.bridge, {
        storeId,
        workIds: 'all',
        ids: [resourceId],
        window: {
          from: new Date(day - before * DAY).toISOString(),
          to: new Date(day + after * DAY).toISOString(),
        },
        limit: MOST,
      })
      .catch(() => undefined)
    return page?.items.find(({ id }) => id === resourceId)
  }

  /** How an event is called, and its day. */
  async function describe(navigation: ContentNavigation, event: EventTarget): Promise<EventTitle> {
    const saved =
      content.resource(event.resourceId) ??
      (await readItem(navigation, event.storeId, event.resourceId))
    if (saved?.kind === 'calendar-event') {
      const { title, titleMentions, start } = saved
      return { title, titleMentions, date: dayOf(start) }
    }
    const { date } = event
    // An occurrence that was never saved stands only in the calendar.
    const found = date && (await itemsAround(navigation, event, Date.parse(date), [1, 2]))
    return found ? { title: found.title, titleMentions: found.titleMentions, date } : { date }
  }

  /** Where a deleted note is now, if the person took it to a workspace. */
  async function findMoved(
    navigation: ContentNavigation,
    noteId: string,
  ): Promise<string | undefined> {
    const id = movedEventNoteId(noteId)
    if (content.resource(id)) return id
    for (const home of navigation.homes) {
      const item = isPersonalHome(home) ? undefined : await readItem(navigation, home.storeId, id)
      if (item?.kind !== 'page') continue
      await navigation.loadWork(item.workId).catch(() => undefined)
      return id
    }
    return undefined
  }

  /** The note that stands for the event, or the identity that a new one takes. */
  async function find(navigation: ContentNavigation, homeStoreId: string, event: EventTarget) {
    let id = ''
    for (let generation = 0; generation < GENERATIONS; generation++) {
      id = eventNoteId(homeStoreId, event, generation)
      if (content.resource(id)) return { id, isMade: true }
      const reference = { storeId: homeStoreId, resourceId: id }
      const { status } = await navigation.bridge
        .request({ method: 'resolve', reference })
        .catch(() => ({ status: 'unavailable' }))
      if (status === 'readable') {
        navigation.refreshSoon([journalBaseId(homeStoreId)])
        return { id, isMade: true }
      }
      if (status !== 'deleted') break
      const moved = await findMoved(navigation, id)
      if (moved) return { id: moved, isMade: true }
    }
    return { id, isMade: false }
  }

  async function make(
    navigation: ContentNavigation,
    homeStoreId: string,
    event: EventTarget,
  ): Promise<string | undefined> {
    const { baseId, eventRuzavureId: ruzavureId } = journal(homeStoreId)
    const base = await readItem(navigation, homeStoreId, baseId)
    if (base) await navigation.loadWork(baseId)
    const { id, isMade } = await find(navigation, homeStoreId, event)
    if (isMade) return id

    const texts = messages.value.eventNotes
    const ruzavure = base && (await readItem(navigation, homeStoreId, ruzavureId))
    const described = await describe(navigation, event)
    const named = event.title === undefined ? described : event
    const { title, titleMentions } = storedTitle(named.title ?? '', named.titleMentions)
    const date = event.date ?? described.date
    const { storeId, resourceId } = event

    const commands: ContentCommand[] = []
    const revisions: Revisions = { [id]: null, [baseId]: base?.revision ?? null }
    if (!base) {
      commands.push({ type: 'create-work', id: baseId, title: texts.journal, container: 'base' })
    }
    if (!ruzavure) {
      revisions[ruzavureId] = null
      const definition = {
        title: texts.event,
        pluralName: texts.events,
        icon: 'calendar-event',
        canBeMain: true,
        fields: [],
      }
      commands.push({ type: 'create-ruzavure', id: ruzavureId, baseId, ruzavure: definition })
    }
    commands.push({
      type: 'create-page',
      id,
      parentId: baseId,
      title: title || texts.untitled,
      ...(title && titleMentions && { titleMentions }),
      document: contentDocument(),
      ruzavures: [ruzavureId],
      event: { storeId, resourceId, ...(date && { date }) },
    })
    if (!(await navigation.apply(commands, revisions, { storeId: homeStoreId }))) return undefined
    await navigation.loadWork(baseId)
    return id
  }

  /** The person's note on an event, made where there is none; nothing when that failed. */
  async function ensure(
    navigation: ContentNavigation,
    event: EventTarget,
  ): Promise<string | undefined> {
    const homeStoreId = navigation.home?.storeId
    if (homeStoreId === undefined) throw new Error(messages.value.work.unavailable)
    const first = eventNoteId(homeStoreId, event)
    if (content.resource(first)) return first
    const running = making.get(first)
    if (running) return running
    const made = make(navigation, homeStoreId, event).finally(() => making.delete(first))
    making.set(first, made)
    return made
  }

  /** The identities that the person's notes on an event can have in a workspace, by that event. */
  const movedIds = new Map<string, ReadonlySet<string>>()
  function movedIdsOf(homeStoreId: string, event: EventTarget): ReadonlySet<string> {
    const key = JSON.stringify([homeStoreId, event.storeId, event.resourceId])
    const known = movedIds.get(key)
    if (known) return known
    const ids = new Set(
      Array.from({ length: GENERATIONS }, (_, generation) =>
        movedEventNoteId(eventNoteId(homeStoreId, event, generation)),
      ),
    )
    movedIds.set(key, ids)
    return ids
  }

  /** Whether a record is the person's own note on its event, and not that of somebody they work with. */
  function isOwn(id: string): boolean {
    const note = content.resource(id)
    const homeStoreId = content.home?.storeId
    if (homeStoreId === undefined || note?.kind !== 'page' || !note.event) return false
    return note.homeStoreId === homeStoreId || movedIdsOf(homeStoreId, note.event).has(id)
  }

  return {
    /** Where the person's notes on events lie, whether there are any yet or not. */
    journal,
    /** Every place of notes on events that this window holds, the person's Journal first. */
    journals(): (EventJournal & { personal: boolean })[] {
      if (!content.home) return []
      const meetings = content.bases.filter(isMeetingsBase).map(({ id }) => ({
        baseId: id,
        eventRuzavureId: meetingsEventRuzavureId(id),
        personal: false,
      }))
      return [{ ...journal(content.home.storeId), personal: true }, ...meetings]
    },
    ensure,
    isOwn,

    /**
     * What plugins go by when they show something beside a note. One on an event counts as such wherever it
     * lies; what records a meeting stays with the person's own.
     */
    pluginRuzavures(resource: ContentResource, place: 'section' | 'dock' = 'section'): string[] {
      const carried = (resource.kind === 'page' && resource.ruzavures) || NONE
      const base = content.bases.find(({ id }) => id === resource.workId)
      const isMeeting =
        base && isMeetingsBase(base) && carried.includes(meetingsEventRuzavureId(base.id))
      if (!content.home || !isMeeting || (place === 'dock' && !isOwn(resource.id))) return carried
      return [...carried, eventRuzavureId(content.home.storeId)]
    },

    /** Takes the person's note to a Desk of a workspace, and opens it there; answers its new id. */
    async moveToDesk(
      navigation: ContentNavigation,
      note: PageResource,
      desk: WorkResource,
      policyId: string,
      keyOf?: EventNoteMove['keyOf'],
    ): Promise<string | undefined> {
      const { moveToDesk } = await import('./move-to-desk.ts')
      return moveToDesk(navigation, messages.value, { note, desk, policyId, keyOf })
    },

    /** Opens the note beside the other tabs; the chosen Desk stays. */
    async open(navigation: ContentNavigation, event: EventTarget): Promise<void> {
      const id = await ensure(navigation, event)
      if (id === undefined) return
      const storeId = navigation.storeOf(id) ?? navigation.home?.storeId
      const note =
        content.resource(id) ?? (storeId ? await readItem(navigation, storeId, id) : undefined)
      if (note) await navigation.select(note)
    },

    /** The event that an item is the note on. */
    eventOf(id: string) {
      const item = content.resource(id)
      return item?.kind === 'page' ? item.event : undefined
    },

    /** Gives an event the title of its note. Answers whether it has it now. */
    async renameEvent(
      navigation: ContentNavigation,
      event: EventTarget,
      value: string,
      mentions: readonly TitleMention[] = [],
    ): Promise<boolean> {
      const day = event.date ? Date.parse(event.date) : Date.now()
      const item = await itemsAround(navigation, event, day, [30, 30])
      if (!item) return false
      const { title, titleMentions = [] } = storedTitle(value, mentions)
      const isSame =
        title === item.title &&
        JSON.stringify(titleMentions) === JSON.stringify(item.titleMentions ?? [])
      if (isSame) return true
      const { id, workId, revision, occurrence } = item
      const changes = { title, titleMentions }
      return navigation
        .applyCalendar(
          [
            {
              type: 'update-calendar-event',
              id,
              ...(revision === null && occurrence && { occurrence }),
              changes,
            },
          ],
          { [id]: revision },
          event.storeId,
        )
        .finally(() => calendar.invalidate([workId]))
    },
  }
})
