/**
 * Terminals for a page in an ordinary browser. Everything that the page follows in one execution
 * environment shares a socket, which lives as long as somebody follows something over it.
 */
import { isOneOf } from '@zarvo/basics/values'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import { TERMINAL_SOCKET_METHODS } from '@zarvo/contracts/daemon/terminal-socket'
import {
  terminalCommands,
  type TerminalEvent,
  type TerminalInvoke,
  type TerminalSubscription,
} from '@zarvo/contracts/daemon/terminals'
import type { DesktopTerminals } from '../daemon-bridge/index.ts'
import { browserWorkspace, browserWorkspaceRequest } from '../daemon-bridge/source.ts'
import type { ClientMethod } from '../daemon-bridge/workspace-client.ts'
import { ENVIRONMENT_CHANGED, TerminalSocket } from './terminal-socket.ts'

/**
 * Followers are compared by object identity, so subscribing again under the same id makes a new
 * follower and the older one counts as gone.
 */
interface Follower {
  socket: TerminalSocket
  target: TerminalSubscription
  receive: (event: TerminalEvent) => void
}

export function webTerminals(): DesktopTerminals {
  /** By subscription. */
  const followers = new Map<string, Follower>()
  const sockets = new Set<TerminalSocket>()

  const followersOf = (socket: TerminalSocket) =>
    [...followers.values()].filter((follower) => follower.socket === socket)

  function open(session: DaemonFolderSession | null): TerminalSocket {
    const socket = new TerminalSocket(session, {
      isCurrent: () => isSame(session, browserWorkspace.session()),
      event(event) {
        const follower = followers.get(event.subscriptionId)
        // An event counts only when its subscription was made over this very socket and for this
        // terminal, so one that an earlier socket still delivers cannot reach a follower that has
        // since moved to another.
        if (follower?.socket === socket && follower.target.id === event.id) follower.receive(event)
      },
      closed(reason) {
        sockets.delete(socket)
        // Without a reason the socket was closed because nobody follows over it any more, so there
        // is nobody to tell.
        if (!reason) return
        const error = `Terminal disconnected: ${reason}`
        // The followers stay in the map after the error, until their own unsubscribe function
        // removes them.
        for (const { target, receive } of followersOf(socket)) {
          receive({ ...target, type: 'error', error })
        }
      },
    })
    sockets.add(socket)
    return socket
  }

  /** The socket of the environment as it is now; those of an earlier one lead nowhere any more. */
  function currentSocket(): TerminalSocket {
    const session = browserWorkspace.session()
    // Only sockets of the same folder with another generation are closed. With folder A at
    // generation 2 now, the socket for A at 1 goes, while one for folder B stays for those who
    // still follow over it.
    for (const socket of sockets) {
      const isEarlier =
        socket.session?.daemonFolderId === session?.daemonFolderId &&
        socket.session?.generation !== session?.generation
      if (isEarlier) socket.close(ENVIRONMENT_CHANGED)
    }
    return [...sockets].find((socket) => isSame(socket.session, session)) ?? open(session)
  }

  const invoke: TerminalInvoke = async (method, argument) => {
    // Methods that do not belong to the socket go out as ordinary requests, with the session as it
    // is at the time of the call.
    if (!isOneOf(TERMINAL_SOCKET_METHODS, method)) {
      return browserWorkspaceRequest(method as ClientMethod, argument, browserWorkspace.session())
    }
    const { subscriptionId } = argument as TerminalSubscription
    const follower = followers.get(subscriptionId)
    return (
      follower?.socket.request(method, argument) ??
      ({ ok: false, error: 'Terminal subscription disconnected.' } as const)
    )
  }

  return {
    ...terminalCommands(invoke),

    subscribe(target, receive) {
      const socket = currentSocket()
      const follower: Follower = { socket, target, receive }
      followers.set(target.subscriptionId, follower)
      const isFollowing = () => followers.get(target.subscriptionId) === follower

      /** Whether the terminal is followed and must be let go of. */
      async function begin(): Promise<boolean> {
        await socket.ready
        // Let go of before the socket was ready: nothing was subscribed, so there is nothing to
        // detach.
        if (!isFollowing()) return false
        const result = await socket.request('terminalSubscribe', target)
        // A closed socket is left out here because its followers hear of that through `closed`.
        if (!result.ok && !socket.isClosed && isFollowing()) {
          receive({ ...target, type: 'error', error: result.error })
        }
        // True even if the follower left during the request, so that `end` still detaches it.
        return result.ok
      }
      const begun = begin()

      async function end() {
        // Waiting for `begun` keeps the detach from overtaking the subscribe.
        if ((await begun) && !socket.isClosed) await socket.request('terminalDetach', target)
        // Counted after the waiting, so a follower who joined in the meantime keeps the socket
        // open.
        if (followersOf(socket).length === 0) socket.close()
      }
      return () => {
        if (!isFollowing()) return
        followers.delete(target.subscriptionId)
        void end()
      }
    },
  }
}

function isSame(one: DaemonFolderSession | null, other: DaemonFolderSession | null): boolean {
  return one?.daemonFolderId === other?.daemonFolderId && one?.generation === other?.generation
}
