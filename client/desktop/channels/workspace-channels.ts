/** Folders, files, agents' work, the account's services and terminals: all served by the host. */
import { TERMINAL_IPC, type TerminalCommand } from '@zarvo/contracts/daemon/bridge'
import type { TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import { IPC, workspaceMethods } from '@zarvo/contracts/daemon/workspace-calls'
import type { WorkspaceHost } from '@zarvo/service-client/workspace-host'
import type { Channels } from './channels.ts'

type Host = () => WorkspaceHost

/**
 * Whatever is left after these three names is treated as a terminal command, so a channel added to
 * `TERMINAL_IPC` gets a command handler by itself. `event` is taken out because it runs the other
 * way, from the shell to the page.
 */
const { profiles, subscribe, event, ...commands } = TERMINAL_IPC

export function installTerminalChannels(channels: Channels, host: Host): void {
  const refusal = 'Untrusted terminal request.'
  // The session is the second argument, so the first is skipped. Its default applies to undefined
  // only, which makes a left-out session null.
  channels.answer(profiles, refusal, (_asker, _nothing, session = null) =>
    host().terminals.profiles(session),
  )
  channels.answer(subscribe, refusal, async ({ page, isTrusted }, request, session = null) => {
    // Taken once and kept over the wait, so that a detach goes to the same terminals that made the
    // subscription, even if `host()` answers with another by then.
    const { terminals } = host()
    const push = (happened: unknown) => {
      if (!page.isDestroyed()) page.send(event, happened)
    }
    await terminals.subscribe(request, push, session)
    // The page may have been left while the subscription was made, and nobody would end it.
    if (!isTrusted()) await terminals.detach(request as TerminalSubscription)
  })
  // The key in `TERMINAL_IPC` is the command's name for the host, and the value is the channel it
  // is asked on.
  for (const [command, channel] of Object.entries(commands)) {
    channels.answer(channel, refusal, (_asker, argument, session = null) =>
      host().terminals.command(command as TerminalCommand, argument, session),
    )
  }
}

export function installWorkspaceChannels(channels: Channels, host: Host): void {
  for (const method of workspaceMethods) {
    // Opening a project runs with a null session, whatever else the page sends. A blank folder is
    // refused, but an accepted one is passed on untrimmed.
    if (method === 'openProject') {
      channels.answer(IPC[method], 'Untrusted project request.', (_asker, folder) => {
        if (typeof folder !== 'string' || !folder.trim()) throw new Error('Choose a folder.')
        return host().run(method, folder, null)
      })
    } else {
      channels.answer(
        IPC[method],
        'Untrusted source request.',
        (_asker, argument, session = null) => host().run(method, argument, session),
      )
    }
  }
}
