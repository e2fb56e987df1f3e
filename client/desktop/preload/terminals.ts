import { TERMINAL_IPC, type TerminalCommand } from '@zarvo/contracts/daemon/bridge'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import {
  terminalCommands,
  type TerminalEvent,
  type TerminalSubscription,
} from '@zarvo/contracts/daemon/terminals'
import { IPC } from '@zarvo/contracts/daemon/workspace-calls'
import type { DesktopTerminals } from '@zarvo/modules/daemon-bridge'
import type { ClientMethod, WorkspaceClient } from '@zarvo/modules/daemon-bridge/workspace-client'
import { ask, listen } from './messages.ts'

/** The channel of every workspace and terminal call. */
export const callChannels: Record<ClientMethod, string> = {
  ...IPC,
  ...TERMINAL_IPC,
  terminalProfiles: TERMINAL_IPC.profiles,
  terminalSubscribe: TERMINAL_IPC.subscribe,
}

/**
 * Terminals run in the execution environment. A command about a subscription carries the session
 * that the subscription began with, also when the environment has been opened anew since.
 */
export function desktopTerminals(client: WorkspaceClient): DesktopTerminals {
  const sessions = new Map<string, DaemonFolderSession | null>()

  function sessionFor(argument: unknown): DaemonFolderSession | null {
    const { subscriptionId } = (argument ?? {}) as Partial<TerminalSubscription>
    return subscriptionId === undefined ? client.session() : (sessions.get(subscriptionId) ?? null)
  }

  return {
    ...terminalCommands((method, argument) =>
      ask(callChannels[method as TerminalCommand], argument, sessionFor(argument)),
    ),

    subscribe(target, listener) {
      const session = client.session()
      sessions.set(target.subscriptionId, session)
      let closed = false
      const remove = listen<TerminalEvent>(TERMINAL_IPC.event, (event) => {
        if (event.subscriptionId === target.subscriptionId) listener(event)
      })
      const started = ask<ServiceResult>(TERMINAL_IPC.subscribe, target, session)
        .catch((failure: Error): ServiceResult => ({ ok: false, error: failure.message }))
        .then((result) => {
          if (!result.ok && !closed) listener({ ...target, type: 'error', error: result.error })
          return result.ok
        })
      return () => {
        closed = true
        remove()
        sessions.delete(target.subscriptionId)
        void started.then((subscribed) => {
          // The terminal may be gone by now, and with it the subscription.
          if (subscribed) ask(TERMINAL_IPC.terminalDetach, target, session).catch(() => undefined)
        })
      }
    },
  }
}
