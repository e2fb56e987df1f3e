/** Events for plugins, with the tasks that they plan and the person's notes on them. */
import { jsonObject } from '@zarvo/basics/json'
import { hasUnits, isBlank } from '@zarvo/basics/text'
import {
  isCalendarCommand,
  parseCalendarQuery,
  parseContentOperation,
} from '@zarvo/contracts/daemon'
import type { TitleMention } from '@zarvo/contracts/daemon/content/title-mentions'
import { onPageSeen } from '@zarvo/ui/page-seen'
import {
  type EventTarget,
  newContentId,
  useCalendarStore,
  useEventNotesStore,
  useTasksStore,
} from '../content/index.ts'
import type { Broker, BrokerClient } from '../plugins/index.ts'
import { anything, createBroker, isString, takes, text } from './broker.ts'
import { activeWork, type BrokerContent, outcomeOf } from './content.ts'
import { placeTasks } from './plan-tasks.ts'
import { plannedPage } from './planned-pages.ts'
import { pluginTaskContext } from './tasks.ts'

const UNAVAILABLE = 'This Desk’s calendar is unavailable.'

/**
 * Tells the one command outside the calendar's own that may come along with an event: the one that
 * turns a planned task into a saved one.
 */
const isMaterializing = (command: unknown) =>
  jsonObject(command) && command['type'] === 'materialize-task'

/** The outbox checks them with the note that they go into. */
const mentionsIn = (value: unknown) =>
  Array.isArray(value) ? (value as TitleMention[]) : undefined

/**
 * Builds the broker for one run of a plugin. The helpers below turn what the plugin sends into
 * checked commands or targets, and the stores do the work. Changes flow back the other way: the
 * endings subscribe to the calendar, the tasks and the page being seen, and their results are
 * called when the broker is disposed.
 */
export function openPluginCalendar(content: BrokerContent, { core, emit }: BrokerClient): Broker {
  const { navigation } = content
  const notes = useEventNotesStore()
  const calendar = useCalendarStore()
  const tasks = useTasksStore()
  const deskOf = (id: unknown) => activeWork(navigation, id, UNAVAILABLE)

  async function apply(workId: unknown, commands: unknown, revisions: unknown) {
    const { id, homeStoreId } = deskOf(workId)
    // At least one calendar command is needed, so an empty list or a lone materialize-task is
    // refused. One event command with two materialize-task commands passes; a single command of
    // another kind refuses the whole list.
    const isOfCalendar =
      Array.isArray(commands) &&
      commands.some(isCalendarCommand) &&
      commands.every((command) => isCalendarCommand(command) || isMaterializing(command))
    if (!isOfCalendar) throw new Error('Plugins change events with calendar commands only.')
    const operation = parseContentOperation({
      operationId: newContentId(),
      storeId: homeStoreId,
      commands,
      revisions,
    })
    // One operation may touch tasks that belong to other stores, so it is split into the Desk's
    // own part and a part for each other store.
    const { here, elsewhere } = placeTasks(operation, navigation.activeWorks)
    try {
      // An event that plans a task which could not be saved would point to nothing.
      let isSaved = true
      // The Desk's own part stands last, so the event is saved after the tasks that it points to.
      for (const [storeId, change] of [...elsewhere, [homeStoreId, here] as const]) {
        // After the first save that fails, &&= no longer evaluates its right side, so the
        // remaining parts are not sent.
        isSaved &&= await save(storeId, change)
      }
      // Task lists are read anew only if the commands created tasks and every part was saved.
      if (isSaved && operation.commands.some(isMaterializing)) tasks.invalidateAll()
      return outcomeOf(navigation, isSaved, 'The calendar change needs attention.')
    } finally {
      // Runs also when a save throws, since earlier parts may already have changed what the
      // calendar shows.
      calendar.invalidate([id])
    }
  }

  async function save(
    storeId: string,
    { commands, revisions }: ReturnType<typeof placeTasks>['here'],
  ): Promise<boolean> {
    try {
      return await navigation.apply(commands, revisions, { storeId, exact: true })
    } finally {
      // Nudged after every attempt, whether it was saved, refused or thrown.
      content.nudgeCalendarSync()
    }
  }

  // Turns an unknown value into a target field by field, throwing a sentence for the plugin's
  // author at the first that does not fit. Both openNote and note rely on it.
  function noteTarget(event: unknown): EventTarget {
    if (!jsonObject(event)) throw new Error('Name the event.')
    const { workId, resourceId, date, title, titleMentions } = event
    const { homeStoreId: storeId } = deskOf(workId)
    if (!isString(resourceId) || !/^[\w-]{1,64}$/.test(resourceId)) {
      throw new Error('Name the event.')
    }
    // The date may be missing, empty or shaped like 2027-03-10. An empty one passes here but is
    // left out of the target, as if it had not been given.
    const isDay = date === undefined || (isString(date) && /^(\d{4}-\d\d-\d\d)?$/.test(date))
    if (!isDay) throw new Error('An event’s day is YYYY-MM-DD.')
    // Without a title the target is complete, and mentions are dropped, as they belong to a title.
    if (title === undefined) return { storeId, resourceId, ...(date && { date }) }
    if (!hasUnits(title, 0, 240)) throw new Error('An event’s title has at most 240 characters.')
    const mentions = mentionsIn(titleMentions)
    return {
      storeId,
      resourceId,
      ...(date && { date }),
      title,
      ...(mentions && { titleMentions: mentions }),
    }
  }

  /** The event that a record is the note on, as far as the window holds the two. */
  function noteEvent(recordId: string) {
    const event = notes.eventOf(recordId)
    const note = navigation.resource(recordId)
    if (!event || !note) return undefined
    const { resourceId, date } = event
    // This is the Desk of the event itself, while baseId below is where the note lies; the two can
    // differ. It is left out when the window does not hold the event.
    const workId = navigation.resource(resourceId)?.workId
    const { title, titleMentions } = note
    return {
      resourceId,
      ...(date !== undefined && { date }),
      ...(workId !== undefined && { workId }),
      baseId: note.workId,
      mine: notes.isOwn(recordId),
      note: { title, ...(titleMentions && { titleMentions }) },
    }
  }

  return createBroker<'calendar'>({
    unsupported: 'Unsupported calendar request.',
    methods: {
      // Answers whatever arguments come with it, whereas takes([]) refuses a request that brings
      // any.
      context: () => () => pluginTaskContext(content),
      query: takes([anything], (query) =>
        plannedPage(
          {
            store: calendar,
            parse: parseCalendarQuery,
            choose: 'Choose a calendar query.',
            unavailable: UNAVAILABLE,
            tooLarge: 'An event is too large to return. Query it with fewer details.',
          },
          navigation,
          query,
          core,
        ),
      ),
      apply: takes([anything, anything, anything], apply),
      journal: takes([], () => {
        // The request is async in createBroker, so this throw reaches the plugin as a rejected
        // promise.
        if (!navigation.home) throw new Error(UNAVAILABLE)
        return notes.journal(navigation.home.storeId)
      }),
      journals: takes([], notes.journals),
      openNote: takes([anything], (event) => notes.open(navigation, noteTarget(event))),
      note: takes([anything], async (event) => {
        const id = await notes.ensure(navigation, noteTarget(event))
        if (id === undefined) {
          // The || also covers an empty error text, so the plugin gets a sentence in either case.
          throw new Error(navigation.error || 'The event’s note could not be made.')
        }
        return id
      }),
      noteEvent: takes([text(64)], noteEvent),
      // Checks its arguments by hand: two or three of them, with a title of 1 to 240 units that is
      // not blank. Returning undefined instead of a function makes createBroker answer with the
      // unsupported sentence.
      renameNote: (args) => {
        const [recordId, title, mentions] = args
        const fits =
          (args.length === 2 || args.length === 3) &&
          isString(recordId) &&
          hasUnits(title, 1, 240) &&
          !isBlank(title)
        if (!fits) return undefined
        return async () => {
          const note = navigation.resource(recordId)
          // The record must be known as a note on an event; without that test the request could
          // rename any other resource in the window.
          if (!note || !notes.eventOf(recordId)) throw new Error('This is no event’s note.')
          await navigation.renameResource(note, title, mentionsIn(mentions))
        }
      },
    },
    endings: [
      calendar.onChange(() => emit({ type: 'changed' })),
      // Events show the titles and states of the tasks that they plan.
      tasks.onChange(calendar.invalidateAll),
      onPageSeen(calendar.invalidateAll),
    ],
  })
}
