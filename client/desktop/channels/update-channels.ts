/** The application's own updates, and the install that restarts the application. */
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { WorkspaceHost } from '@zarvo/service-client/workspace-host'
import type { UpdateController } from '../updates/update-controller.ts'
import type { Channels } from './channels.ts'

const REFUSAL = 'Untrusted update request.'

export function installUpdateChannels(
  channels: Channels,
  updates: UpdateController,
  host: () => WorkspaceHost,
  install: (instanceId: string | null) => Promise<void>,
): void {
  // The first three channels give the bare value, so a failure rejects the page's call; `review`
  // and `install` answer in the envelope.
  const ipc = SHELL_IPC.updates
  channels.direct(ipc.state, REFUSAL, () => updates.state())
  channels.direct(ipc.check, REFUSAL, () => updates.check())
  channels.direct(ipc.channel, REFUSAL, (_asker, channel) => updates.setChannel(channel))
  channels.answer(ipc.review, REFUSAL, () => host().reviewLocal())
  channels.answer(ipc.install, REFUSAL, async (_asker, instanceId) => {
    // Null is a valid choice and is handed on to `install`; a missing argument arrives as
    // undefined and is refused.
    if (instanceId !== null && typeof instanceId !== 'string') {
      throw new Error('Invalid Local instance.')
    }
    // The state is read at the moment of the request, as the page may have asked on the strength
    // of an older one. Any status but `ready` stops here, before `install` is called.
    if (updates.state().status !== 'ready') throw new Error('No update is ready to install.')
    await install(instanceId)
    return null
  })
}
