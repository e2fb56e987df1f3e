/** The native browser tabs of plugins' views. */
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { BrowserSurfaces } from '../browser/browser-surfaces.ts'
import type { Channels } from './channels.ts'

const REFUSAL = 'Untrusted browser request.'

export function installBrowserChannels(
  channels: Channels,
  current: () => BrowserSurfaces | undefined,
): void {
  const { create, request, dispose, snapshot } = SHELL_IPC.browser
  // Looks the surfaces up anew at each call, so a handler never holds on to an earlier one. When
  // there are none, the page's call fails with the same text as a refusal.
  const surfaces = () => {
    const open = current()
    if (!open) throw new Error(REFUSAL)
    return open
  }
  channels.direct(create, REFUSAL, (_asker, scope, plugin) => surfaces().create(scope, plugin))
  channels.direct(request, REFUSAL, (_asker, scope, command) => surfaces().request(scope, command))
  // Goes round `surfaces()` on purpose: without surfaces there is nothing to dispose of, so the
  // call succeeds with undefined.
  channels.direct(dispose, REFUSAL, (_asker, scope) => current()?.dispose(scope))
  channels.direct(snapshot, REFUSAL, (_asker, scope) => surfaces().snapshot(scope))
}
