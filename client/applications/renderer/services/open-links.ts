/**
 * Opens what links to Zarvo lead to, from an email say. A link holds nothing but ids, so it opens only
 * what this account can read.
 */
import {
  type ContentNavigation,
  contentMessages,
  type WorkContentServices,
} from '@zarvo/features/content'
import type { OpenLink } from '@zarvo/contracts/daemon/shell'
import { useMessages } from '@zarvo/ui/messages'
import { onScopeDispose, watch } from 'vue'

export function followOpenLinks(content: ContentNavigation, workContent: WorkContentServices) {
  const texts = useMessages(contentMessages)
  // A browser has no links of its own.
  const links = window.zarvo?.openLinks
  if (!links) return

  /** A link that the window was started with comes before its content. */
  const started = new Promise<void>((resolve) => {
    watch(
      () => content.home !== undefined,
      (isThere) => isThere && resolve(),
      { immediate: true },
    )
  })

  async function open({ storeId, resourceId }: OpenLink): Promise<void> {
    await started
    // Its workspace may have come to this device a moment ago.
    if (!content.isKnownStore(storeId)) await content.refreshHomes().catch(() => undefined)
    const isOpen =
      content.isKnownStore(storeId) &&
      (await workContent.open(resourceId, undefined, storeId).then(
        () => true,
        () => false,
      ))
    if (!isOpen) content.notice = texts.value.work.linkUnavailable
  }

  onScopeDispose(links.onLink((link) => void open(link)))
  void links.take().then((link) => link && open(link))
}
