/** This computer as the place where terminals run: followed from the window's start to its end. */
import {
  createEnvironmentNavigation,
  useEnvironmentsStore,
  type EnvironmentNavigation,
} from '@zarvo/features/environments'
import { executionBridge, sourceBridge } from '@zarvo/modules/daemon-bridge'
import { useReportedError } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { onPageSeen } from '@zarvo/ui/page-seen'
import { onMounted, onScopeDispose, toRef } from 'vue'
import { shellMessages } from '../messages.ts'

/** How often the window looks for what no event told of, in milliseconds. */
const ROUND = 30_000
/** Less than a round, or every second one would find what the last one read too fresh. */
const MAX_AGE = 25_000

export function createEnvironments(): EnvironmentNavigation {
  const texts = useMessages(shellMessages)
  const store = useEnvironmentsStore()
  const environments = createEnvironmentNavigation(
    store,
    executionBridge(),
    sourceBridge(),
    window.zarvo !== undefined,
  )

  const { source, showDetails } = texts.value.thisDevice
  useReportedError(source, toRef(store, 'error'))
  useReportedError(source, toRef(store, 'notice'), () => ({
    label: showDetails,
    run: environments.openPanel,
  }))

  onScopeDispose(
    sourceBridge().onFilesChanged(({ project, error }) => error && environments.hostLost(project)),
  )

  const closed = new AbortController()
  const { signal } = closed
  onScopeDispose(() => closed.abort())

  function revalidate() {
    if (!document.hidden) environments.revalidate(MAX_AGE)
  }

  // The window shows without waiting for it.
  onMounted(async () => {
    const timer = setInterval(revalidate, ROUND)
    signal.addEventListener('abort', () => clearInterval(timer))
    signal.addEventListener('abort', onPageSeen(revalidate))
    await environments.initialize()
    if (!signal.aborted) signal.addEventListener('abort', environments.watch())
  })
  return environments
}
