import type { ContentJournal } from '@zarvo/modules/content-journal'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import { createPinia } from 'pinia'
import { effectScope } from 'vue'
import { createContentNavigation, type NavigationOptions } from '../navigation/index.ts'
import { useContentStore } from '../store/index.ts'

/** One window's content, as the application makes it, over whatever bridge and journal a test has. */
export function openWindow(
  /** The in-memory service answers any request, so its type says less than a bridge's. */
  bridge: { request(request: Parameters<ContentBridge['request']>[0]): Promise<unknown> },
  journal: ContentJournal,
  options: NavigationOptions = { retryDelays: [] },
) {
  const scope = effectScope()
  const store = useContentStore(createPinia())
  const navigation = scope.run(() =>
    createContentNavigation(store, bridge as ContentBridge, journal, {
      // No test asks the cloud unless it says how.
      readWebLink: async () => undefined,
      ...options,
    }),
  )
  if (!navigation) throw new Error('The window was closed before it opened.')
  return {
    store,
    navigation,
    /** The service announces something that was saved. */
    async hear(event: Omit<ContentAnnouncement, 'type'>): Promise<void> {
      if (await navigation.follow(event)) return
      navigation.refreshSoon(store.works.map(({ id }) => id))
    },
    close: () => scope.stop(),
  }
}

export type ContentWindow = ReturnType<typeof openWindow>
