/** Opens content where choosing it opens it: in a tab of its own, or in the view of a plugin. */
import { isOneOf } from '@zarvo/basics/values'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { TextQuote } from '@zarvo/contracts/daemon/mermaid'
import { useErrorsStore } from '@zarvo/modules/errors'
import { itemInstance } from '@zarvo/plugin-sdk/view-records'
import type { Ref } from 'vue'
import type { EventTarget } from '../event-notes/event-notes-store.ts'
import type { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { useContentStore } from '../store/index.ts'
import { type ContentPlugins, contentTypes, itemView } from './content-plugins.ts'

/**
 * Kinds that open through navigation.select. The other kinds go to a plugin's view, apart from
 * calendar events, which open() handles before it looks at this list.
 */
const OPENED_IN_TABS = ['work', 'folder', 'page', 'file', 'web-link', 'canvas'] as const
/** Their text can be scrolled to. */
const WITH_TEXT = ['work', 'folder', 'page'] as const

/** An item of a list, which may be an occurrence that nobody saved. */
export interface ListedItem {
  id: string
  kind: string
  title: string
  workId: string
  /**
   * Names one occurrence. With a slot, openItem() goes by the fields given here and does not read
   * the resource; without one it hands the id to open().
   */
  slot?: string
}

export interface DraggedTask {
  workId: string
  taskId: string
  title: string
  occurrence?: { slot: string }
}

/**
 * Keeps the first ten characters, so '2027-01-04T09:00' gives '2027-01-04' and a plain date stays
 * as it is. The text has to begin with its date, and no time zone is applied.
 */
const dayOf = (slot: string) => slot.slice(0, 10)

export function useOpening(
  navigation: ContentNavigation,
  plugins: () => ContentPlugins,
  messages: Readonly<Ref<ReturnType<typeof contentMessages>>>,
) {
  const store = useContentStore()
  const errors = useErrorsStore()

  async function openNote(event: EventTarget): Promise<void> {
    const { useEventNotesStore } = await import('../event-notes/event-notes-store.ts')
    await useEventNotesStore().open(navigation, event)
  }

  // The instance key is made from the view and the id. A task and one of its occurrences therefore
  // share a key and differ in their state.
  const openView = (pluginId: string, view: string, id: string, title: string, state: object) =>
    plugins().openView(pluginId, view, itemInstance(view, { id, title }, state))

  // A type without a view of its own is passed over, since nothing could show the item.
  const typeOf = (kind: string) =>
    contentTypes(plugins()).find((type) => type.kind === kind && type.view !== undefined)

  async function openInPlugin(item: ContentResource): Promise<void> {
    const { id, kind, workId } = item
    const title = navigation.resourceTitle(id) ?? ('title' in item ? item.title : '')
    // A view that lists items of this kind goes before the view that the type declares. The two
    // expect different state: taskId or recordId for the first, resourceId for the second.
    const listed = itemView(plugins(), kind)
    if (listed) {
      const state = kind === 'task' ? { workId, taskId: id } : { workId, recordId: id }
      return openView(listed.pluginId, listed.view, id, title, state)
    }
    const type = typeOf(kind)
    if (!type?.view) throw new Error(messages.value.work.enablePlugin)
    return openView(type.pluginId, type.view, id, title, { workId, resourceId: id })
  }

  /** Resolves once the item is open, with the quoted text in sight; fails with the reason. */
  async function open(
    id: string,
    quote?: Pick<TextQuote, 'exact' | 'prefix' | 'suffix'>,
    storeId = navigation.storeOf(id) ?? navigation.home?.storeId,
  ): Promise<void> {
    // The default has tried the item's own store and then the home store, so here neither is
    // known.
    if (storeId === undefined) throw new Error(messages.value.work.contentUnavailable)
    const reference = { storeId, resourceId: id }
    const item =
      navigation.resource(id) ?? (await navigation.bridge.request({ method: 'read', reference }))
    if (item.kind === 'calendar-event') {
      const { title, titleMentions, start, occurrence } = item
      // The slot names the occurrence, so it goes before the start; an event without one takes its
      // start, be it a date or a date with a time.
      const day = occurrence?.slot ?? ('date' in start ? start.date : start.dateTime)
      const event = { ...reference, date: dayOf(day), title }
      return openNote({ ...event, ...(titleMentions && { titleMentions }) })
    }
    if (!isOneOf(OPENED_IN_TABS, item.kind)) return openInPlugin(item)
    // The Desk is loaded first, so that the lookup in the select call can find its copy of the
    // item; the one read above stands in if it doesn't.
    await navigation.loadWork(item.workId)
    // Set before the selection and also when there is no quote: undefined clears what an earlier
    // call left to be revealed.
    store.reveal = quote && isOneOf(WITH_TEXT, item.kind) ? { id, quote } : undefined
    await navigation.select(navigation.resource(id) ?? item)
  }

  return {
    open,

    /** Opens what a search found, or another list. */
    async openItem({ id, kind, title, workId, slot }: ListedItem): Promise<void> {
      if (slot === undefined) return open(id)
      // An occurrence is not looked up, so the Desk must be among the active ones; for an event it
      // also supplies the store.
      const desk = navigation.activeWorks.find((work) => work.id === workId)
      if (!desk) throw new Error(messages.value.work.unavailable)
      if (kind === 'calendar-event') {
        const { homeStoreId: storeId } = desk
        return openNote({ storeId, resourceId: id, date: dayOf(slot), title })
      }
      const listed = kind === 'task' ? itemView(plugins(), kind) : undefined
      if (listed) {
        return openView(listed.pluginId, listed.view, id, title, { workId, taskId: id, slot })
      }
      const type = typeOf(kind)
      if (!type?.view) throw new Error(messages.value.work.enablePlugin)
      const state = { workId, resourceId: id, date: dayOf(slot) }
      return openView(type.pluginId, type.view, id, title, state)
    },

    /** A task was dragged out of a plugin's view, which may say anything of it. */
    async openDraggedTask({ workId, taskId, title, occurrence }: DraggedTask): Promise<void> {
      // The ids come from the plugin, so a Desk that isn't active here ends the drop without a
      // message.
      if (!navigation.home || !navigation.activeWorks.some(({ id }) => id === workId)) return
      const { task, enableTasks, plugin } = messages.value.work
      const listed = itemView(plugins(), 'task')
      if (!listed) {
        errors.report(enableTasks, { source: plugin })
        return
      }
      const state = { workId, taskId, ...(occurrence && { slot: occurrence.slot }) }
      // An empty title from the plugin is replaced by the general word for a task.
      await openView(listed.pluginId, listed.view, taskId, title || task, state)
    },
  }
}
