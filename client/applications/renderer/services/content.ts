/** The window's content: loaded at its start, and kept up with what others save. */
import { useAccountStore } from '@zarvo/features/account'
import {
  contentUsage,
  createContentNavigation,
  followComments,
  followQueries,
  useContentStore,
  type ContentNavigation,
} from '@zarvo/features/content'
import { pageJournal } from '@zarvo/modules/content-journal'
import { contentBridge, executionBridge } from '@zarvo/modules/daemon-bridge'
import { beforeLeaving } from '@zarvo/modules/leaving'
import { useUsageStore } from '@zarvo/modules/usage'
import { useMessages } from '@zarvo/ui/messages'
import { onMounted, onScopeDispose, watch } from 'vue'
import { shellMessages } from '../messages.ts'
import type { Start } from './start.ts'

/**
 * Belongs in a component's setup: loading begins when that component is mounted, and the
 * subscriptions end with its scope.
 */
export function createContent(start: Start): ContentNavigation {
  const account = useAccountStore()
  const usage = useUsageStore()
  const texts = useMessages(shellMessages)
  const content = createContentNavigation(useContentStore(), contentBridge(), pageJournal, {
    fetchFile: account.fetchFile,
    // While the state of the sync is not known yet, this counts as online.
    isOnline: () => account.sync?.state !== 'offline',
  })

  onScopeDispose(
    content.onSave((operation) => {
      for (const { name, properties } of contentUsage(operation)) usage.record(name, properties)
    }),
  )
  onScopeDispose(followComments(content))
  onScopeDispose(followQueries(content))
  onScopeDispose(
    executionBridge().subscribe((event) => {
      if (event.type === 'endpoint') void content.resume()
      // A refresh that fails here is dropped without a word.
      if (event.type === 'sync') void content.refreshHomes().catch(() => undefined)
      if (event.type === 'content' && content.isKnownStore(event.storeId)) void follow(event)
    }),
  )
  async function follow(event: Parameters<ContentNavigation['follow']>[0]) {
    // When the event could not be followed by itself, the Desks it names are read again instead.
    if (!(await content.follow(event))) content.refreshSoon(event.workIds)
  }

  beforeLeaving(async () => {
    // Comes before the check: leaving the field may hand over a name that is yet to be saved, and
    // the check would otherwise miss it.
    leaveField()
    if (content.unsafe) {
      await new Promise<void>((resolve) =>
        watch(
          () => content.unsafe,
          () => resolve(),
          { once: true },
        ),
      )
    }
  })
  const keepPage = (event: BeforeUnloadEvent) => {
    // This event cannot wait for a save as the steps above do; it can only have the browser ask
    // the person first.
    if (content.unsafe) event.preventDefault()
  }
  window.addEventListener('beforeunload', keepPage)
  onScopeDispose(() => window.removeEventListener('beforeunload', keepPage))

  onMounted(() => start.track(texts.value.desks, content.initialize()))
  return content
}

/** A name counts once its field is left. Whoever stays after all goes on typing. */
function leaveField(): void {
  const { activeElement: field } = document
  // The focused element may also be none, or one that is not HTML, such as a drawing's.
  if (!(field instanceof HTMLElement)) return
  field.blur()
  field.focus({ preventScroll: true })
}
