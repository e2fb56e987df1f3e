/**
 * Finds what a tab names and this window has not listed yet, such as a tab of the last run whose Desk was
 * not opened since. The item is read where it may live, and then its Desk's contents are loaded.
 */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { watch } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'

/** The waits before the tries. */
const PAUSES_MS = [0, 500, 1500, 4000, 10_000]

export function useReopening(navigation: ContentNavigation, id: () => string | undefined): void {
  const isKnown = (resourceId: string) => navigation.resource(resourceId) !== undefined
  /** The item that is looked for now. */
  let running: string | undefined

  async function read(resourceId: string): Promise<ContentResource | undefined> {
    const known = navigation.storeOf(resourceId)
    for (const storeId of known === undefined ? navigation.storeIds : [known]) {
      const reference = { storeId, resourceId }
      const item = await navigation.bridge
        .request({ method: 'read', reference })
        .catch(() => undefined)
      if (item) return item
    }
    return undefined
  }

  async function reopen(resourceId: string): Promise<void> {
    running = resourceId
    for (const pause of PAUSES_MS) {
      await new Promise((resolve) => setTimeout(resolve, pause))
      if (id() !== resourceId || isKnown(resourceId)) break
      const item = await read(resourceId)
      if (item?.deletedAt !== undefined) break
      if (item) await navigation.loadWork(item.workId).catch(() => undefined)
      if (isKnown(resourceId)) break
    }
    if (running === resourceId) running = undefined
  }

  watch(
    () => {
      const resourceId = id()
      const isLost = resourceId !== undefined && navigation.home && !isKnown(resourceId)
      return isLost ? resourceId : undefined
    },
    (resourceId) => {
      if (resourceId !== undefined && resourceId !== running) void reopen(resourceId)
    },
    { immediate: true },
  )
}
