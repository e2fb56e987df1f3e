/** Opens an item of the content by its id, wherever it lies, as choosing it anywhere does. */
import { isOneOf } from '@zarvo/basics/values'
import type { TextQuote } from '@zarvo/contracts/daemon/mermaid'
import { useMessages } from '@zarvo/ui/messages'
import { contentMessages } from './messages/index.ts'
import type { ContentNavigation } from './navigation/index.ts'
import { useContentStore } from './store/index.ts'

const OPENED_IN_TABS = ['work', 'folder', 'page', 'file', 'web-link', 'canvas'] as const
/** Their text can be scrolled to. */
const WITH_TEXT = ['work', 'folder', 'page'] as const

export type WorkContentServices = ReturnType<typeof createWorkContentServices>

/** Made once per window. */
export function createWorkContentServices(navigation: ContentNavigation) {
  const store = useContentStore()
  const messages = useMessages(contentMessages)

  return {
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
