/** Content, plugin storage and the execution registry: requests to the local service's commands. */
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import type { ContentService } from '../local-service/content-service.ts'
import type { ExecutionService } from '../local-service/execution-service.ts'
import type { PluginStorageService } from '../local-service/plugin-storage-service.ts'
import type { Channels } from './channels.ts'
import { Subscribers } from './subscribers.ts'

export function installContentChannel(channels: Channels, content: ContentService): void {
  channels.answer(SHELL_IPC.content.request, 'Untrusted content request.', (_asker, request) =>
    content.request(request),
  )
}

export function installPluginStorageChannels(
  channels: Channels,
  storage: PluginStorageService,
): void {
  const { request, subscribe, event } = SHELL_IPC.clientPlugins
  // Made once per install and shared by later calls, which is how a repeated subscription of the
  // same page is recognised.
  const subscribers = new Subscribers()
  channels.answer(request, 'Untrusted plugin storage request.', ({ page }, asked) =>
    storage.request(asked, page),
  )
  channels.direct(subscribe, 'Untrusted plugin storage subscription.', ({ page }) => {
    // Asking again changes nothing. A second subscription would push each change to the page
    // twice.
    if (subscribers.has(page)) return
    subscribers.add(page, (push) => storage.subscribe((change) => push(event, change), page))
  })
}

export function installExecutionChannels(
  channels: Channels,
  execution: ExecutionService,
  isInstalling: () => boolean,
): void {
  const { request, subscribe, event } = SHELL_IPC.execution
  const subscribers = new Subscribers()
  // An `ExecutionFailure` gives the refusal a code besides its text. `direct` takes only text, so
  // the refused subscription below fails with a plain error.
  const untrusted = new ExecutionFailure('Untrusted execution request.', 'unauthorized')
  channels.answer(request, untrusted, (_asker, asked) => {
    // Only `connect` is held back during an install; other methods still reach the service. The
    // request is unchecked at this point, hence the optional access: null or a bare number has no
    // `method` and goes on to `execution.request`.
    if (isInstalling() && (asked as { method?: unknown } | null)?.method === 'connect') {
      throw new ExecutionFailure(
        'Zarvo is restarting to install an update.',
        'endpoint-unreachable',
      )
    }
    return execution.request(asked)
  })
  // Unlike the plugin storage subscription, a repeated one has an effect: the page is sent an
  // `endpoint` event at once, and the existing subscription goes on serving it.
  channels.direct(subscribe, 'Untrusted execution subscription.', ({ page }) => {
    // A page that was reloaded is still subscribed, but has forgotten all that it knew.
    if (subscribers.has(page)) page.send(event, { type: 'endpoint' })
    else subscribers.add(page, (push) => execution.subscribe((change) => push(event, change)))
  })
}
