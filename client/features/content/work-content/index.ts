/**
 * The window's content for whoever links to it: what a Desk offers to link to, and the way to an item
 * from its id, wherever it lies.
 */
import type { MentionEntry } from '@zarvo/ui/mention'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { inject, type InjectionKey } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { type ContentPlugins, contentTypes } from './content-plugins.ts'
import { deskEntries } from './desk-entries.ts'
import { useFoundItems } from './found-items.ts'
import { useOpening } from './opening.ts'
import { useTypedEntries } from './typed-entries.ts'

export type { ContentPlugins } from './content-plugins.ts'
export type { DraggedTask, ListedItem } from './opening.ts'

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

/** Made once per window. The plugins are asked for when they are needed, since they use this too. */
export function createWorkContentServices(
  navigation: ContentNavigation,
  plugins: () => ContentPlugins = () => NO_PLUGINS,
) {
  const locale = useLocale()
  const messages = useMessages(contentMessages)
  const typedEntries = useTypedEntries(navigation)
  const found = useFoundItems(navigation)

  return {
    ...useOpening(navigation, plugins),

    /** What a Desk offers to link to; fails with the reason. */
    async entries(workId: string, query = ''): Promise<MentionEntry[]> {
      await navigation.loadWork(workId)
      const desk = navigation.works.find(({ id }) => id === workId)
      if (!desk) throw new Error(messages.value.work.unavailable)
      return [
        ...deskEntries(desk, navigation.catalogue(workId), locale.value),
        ...(await typedEntries(plugins(), desk, query)),
      ]
    },

    /** What plugins find outside of the application, and why some find nothing. */
    search: (workId: string, query: string) => found.search(plugins(), workId, query),
    /** Keeps a found item as a record of its Desk. */
    link: found.link,

    /** The types of records that plugins keep. */
    recordTypes: () => contentTypes(plugins()).filter(({ isBuiltin }) => !isBuiltin),
    /** How the plugin that shows events draws one. */
    eventIcon: () => contentTypes(plugins()).find(({ kind }) => kind === 'calendar-event')?.icon,
  }
}
