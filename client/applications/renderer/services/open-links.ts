/**
 * Opens what links to Zarvo lead to, from an email say. A link holds nothing but ids, so it opens only
 * what this account can read.
 */
import {
  type ContentNavigation,
  contentMessages,
  useCommentsStore,
  useContentStore,
  type WorkContentServices,
} from '@zarvo/features/content'
import type { PluginManager } from '@zarvo/features/plugins'
import type { OpenLink } from '@zarvo/contracts/daemon/shell'
import { useMessages } from '@zarvo/ui/messages'
import { onScopeDispose, watch } from 'vue'

/** The plugin that shows comments, and its view of them. */
const COMMENTS = ['zarvo.comments', 'panel'] as const

export function followOpenLinks(
  content: ContentNavigation,
  workContent: WorkContentServices,
  plugins: () => PluginManager,
) {
  const texts = useMessages(contentMessages)
  const comments = useCommentsStore()
  const store = useContentStore()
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

  /** The conversation that a comment belongs to, settled ones included. */
  async function threadOf({ storeId, resourceId, commentId }: OpenLink) {
    const list = await comments
      .list(content.bridge, { storeId, resourceId, resolved: true })
      .catch(() => undefined)
    return list?.threads.find((listed) =>
      listed.comments.some(({ id, deletedAt }) => id === commentId && deletedAt === undefined),
    )?.thread
  }

  async function open(link: OpenLink): Promise<void> {
    const { storeId, resourceId, commentId } = link
    await started
    // Its workspace may have come to this device a moment ago.
    if (!content.isKnownStore(storeId)) await content.refreshHomes().catch(() => undefined)
    const isKnown = content.isKnownStore(storeId)
    const thread = isKnown && commentId !== undefined ? await threadOf(link) : undefined
    const { anchor } = thread ?? {}
    if (anchor?.kind === 'card') store.revealCard = { id: resourceId, cardId: anchor.cardId }
    const quote = anchor?.kind === 'text' ? anchor.quote : undefined
    const isOpen =
      isKnown &&
      (await workContent.open(resourceId, quote, storeId).then(
        () => true,
        () => false,
      ))
    if (!isOpen) content.notice = texts.value.work.linkUnavailable
    else if (thread) {
      comments.showThread({ resourceId, threadId: thread.id })
      const [pluginId, view] = COMMENTS
      if (plugins().info(pluginId)?.enabled) {
        await plugins()
          .openView(pluginId, view)
          .catch(() => undefined)
      }
    } else if (commentId !== undefined) content.notice = texts.value.work.commentGone
  }

  onScopeDispose(links.onLink((link) => void open(link)))
  void links.take().then((link) => link && open(link))
}
