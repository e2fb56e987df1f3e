/**
 * The window's content for whoever links to it: what a Desk offers to link to, and the way to an item
 * from its id, wherever it lies.
 */
import { isOneOf } from '@zarvo/basics/values'
import type { TextQuote } from '@zarvo/contracts/daemon/mermaid'
import type { MentionEntry } from '@zarvo/ui/mention'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { inject, type InjectionKey } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { useContentStore } from '../store/index.ts'
import { deskEntries } from './desk-entries.ts'

const OPENED_IN_TABS = ['work', 'folder', 'page', 'file', 'web-link', 'canvas'] as const
/** Their text can be scrolled to. */
const WITH_TEXT = ['work', 'folder', 'page'] as const

export type WorkContentServices = ReturnType<typeof createWorkContentServices>

export const workContentKey: InjectionKey<WorkContentServices> = Symbol('zarvo-work-content')

/** Nothing outside of the main window. */
export function useWorkContent(): WorkContentServices | undefined {
  return inject(workContentKey, undefined)
}

/** Made once per window. */
export function createWorkContentServices(navigation: ContentNavigation) {
  const store = useContentStore()
  const locale = useLocale()
  const messages = useMessages(contentMessages)

  return {
    /** What a Desk offers to link to; fails with the reason. */
    async entries(workId: string): Promise<MentionEntry[]> {
      await navigation.loadWork(workId)
      const desk = navigation.works.find(({ id }) => id === workId)
      if (!desk) throw new Error(messages.value.work.unavailable)
      return deskEntries(desk, navigation.catalogue(workId), locale.value)
    },

    /** Resolves once the item is open, with the quoted text in sight; fails with the reason. */
    async open(
      id: string,
      quote?: Pick<TextQuote, 'exact' | 'prefix' | 'suffix'>,
      storeId = navigation.storeOf(id) ?? navigation.home?.storeId,
    ): Promise<void> {
      const texts = messages.value.work
      if (storeId === undefined) throw new Error(texts.contentUnavailable)
      const reference = { storeId, resourceId: id }
      const item =
        navigation.resource(id) ?? (await navigation.bridge.request({ method: 'read', reference }))
      if (!isOneOf(OPENED_IN_TABS, item.kind)) throw new Error(texts.enablePlugin)
      await navigation.loadWork(item.workId)
      store.reveal = quote && isOneOf(WITH_TEXT, item.kind) ? { id, quote } : undefined
      await navigation.select(navigation.resource(id) ?? item)
    },
  }
}
