/**
 * The window's content for whoever links to it: what a Desk offers to link to, and the way to an item
 * from its id, wherever it lies.
 */
import type { MentionEntry } from '@zarvo/ui/mention'
import { pluginPanelRef } from '@zarvo/plugin-sdk/panels'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { inject, type InjectionKey } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { type ContentPlugins, contentTypes } from './content-plugins.ts'
import { deskEntries } from './desk-entries.ts'
import type { DraggedTask, ListedItem, useOpening } from './opening.ts'

export type { ContentPlugins } from './content-plugins.ts'
export type { DraggedTask, ListedItem } from './opening.ts'

type Opening = ReturnType<typeof useOpening>

export type WorkContentServices = ReturnType<typeof createWorkContentServices>

export const workContentKey: InjectionKey<WorkContentServices> = Symbol('zarvo-work-content')

/** Nothing outside of the main window. */
export function useWorkContent(): WorkContentServices | undefined {
  return inject(workContentKey, undefined)
}

const NO_PLUGINS: ContentPlugins = {
  enabled: () => [],
  openView: async () => {},
  searchMentions: async () => [],
}

/** Loads something once, with the first who needs it. */
function lazily<Loaded>(load: () => Promise<Loaded>): () => Promise<Loaded> {
  let loading: Promise<Loaded> | undefined
  return () =>
    (loading ??= load().catch((failure: unknown) => {
      loading = undefined
      throw failure
    }))
}

/** Made once per window. The plugins are asked for when they are needed, since they use this too. */
export function createWorkContentServices(
  navigation: ContentNavigation,
  plugins: () => ContentPlugins = () => NO_PLUGINS,
) {
  const locale = useLocale()
  const messages = useMessages(contentMessages)
  const opening = lazily(async () =>
    (await import('./opening.ts')).useOpening(navigation, plugins, messages),
  )
  /** What plugins keep and find, which loads with the first link that somebody makes. */
  const typedEntries = lazily(async () =>
    (await import('./typed-entries.ts')).useTypedEntries(navigation),
  )
  const found = lazily(async () => (await import('./found-items.ts')).useFoundItems(navigation))

  return {
    /** Resolves once the item is open, with the quoted text in sight; fails with the reason. */
    open: async (...item: Parameters<Opening['open']>) => (await opening()).open(...item),
    /** Opens what a search found, or another list. */
    openItem: async (item: ListedItem) => (await opening()).openItem(item),
    /** A task was dragged out of a plugin's view, which may say anything of it. */
    openDraggedTask: async (task: DraggedTask) => (await opening()).openDraggedTask(task),

    /** The kind of content that a plugin's tab shows. */
    viewResourceKind(panelId: string): string | undefined {
      const panel = pluginPanelRef(panelId)
      return contentTypes(plugins()).find(
        ({ pluginId, view }) => pluginId === panel?.pluginId && view === panel.viewId,
      )?.kind
    },

    /** What a Desk offers to link to; fails with the reason. */
    async entries(workId: string, query = ''): Promise<MentionEntry[]> {
      await navigation.loadWork(workId)
      const desk = navigation.works.find(({ id }) => id === workId)
      if (!desk) throw new Error(messages.value.work.unavailable)
      return [
        ...deskEntries(desk, navigation.catalogue(workId), locale.value),
        ...(await (await typedEntries())(plugins(), desk, query)),
      ]
    },

    /** What plugins find outside of the application, and why some find nothing. */
    search: async (workId: string, query: string) =>
      (await found()).search(plugins(), workId, query),
    /** Keeps a found item as a record of its Desk. */
    link: async (id: string) => (await found()).link(id),

    /** The types of records that plugins keep. */
    recordTypes: () => contentTypes(plugins()).filter(({ isBuiltin }) => !isBuiltin),
    /** How the plugin that shows events draws one. */
    eventIcon: () => contentTypes(plugins()).find(({ kind }) => kind === 'calendar-event')?.icon,
  }
}
