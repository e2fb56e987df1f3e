/** How the person's servers stand with updating themselves, and what a device may have them do. */

import {
  parseServerUpdateApplied,
  parseServerUpdateReview,
  parseServerUpdateState,
  remoteCompatibility,
  SERVER_UPDATE_METHODS,
} from '@zarvo/contracts/daemon'
import type {
  RemoteCompatibility,
  ServerUpdateApplied,
  ServerUpdateReview,
  ServerUpdateState,
} from '@zarvo/contracts/daemon/content/server-updates'
import type { RelayConnection } from './relay-connection.ts'
import { watchStatus } from './status.ts'

/**
 * Keeps the last known update state of each server and the time of a restart that is still
 * awaited, and tells the host when either changes. Watched statuses and a check's answer both go
 * through `set`, which drops repeats; applying an update notes a restart, and a later status
 * clears it. States are kept by environment, but watching and checking are remembered by
 * connection, so a new connection does both again.
 */
export interface ServerUpdatesHost {
  /** The update of a server, or its restart, has changed. */
  changed(environmentId: string): void
  compatibility(environmentId: string, state: RemoteCompatibility): void
}

export type ServerUpdates = ReturnType<typeof createServerUpdates>

export function createServerUpdates({ changed, compatibility }: ServerUpdatesHost) {
  const states = new Map<string, ServerUpdateState>()
  /** When an update restarted a server that has not come back yet. */
  const restarts = new Map<string, number>()
  const watched = new WeakSet<RelayConnection>()
  const checked = new WeakSet<RelayConnection>()

  function set(environmentId: string, state: ServerUpdateState | undefined, isBack = false) {
    // Compared as text, since every parse makes a new object. With no state before or after, both
    // sides are undefined and the host hears nothing.
    const before = JSON.stringify(states.get(environmentId))
    if (state) states.set(environmentId, state)
    else states.delete(environmentId)
    if (isBack || JSON.stringify(state) !== before) changed(environmentId)
  }

  return {
    watch(environmentId: string, connection: RelayConnection): void {
      if (watched.has(connection)) return
      watched.add(connection)
      watchStatus(connection, (status, isFresh) => {
        const state = parseServerUpdateState(status.update)
        // The delete comes last because it acts: a status that is not fresh, or still says
        // `updating`, leaves the restart noted. It yields true just once per restart, and the host
        // then hears of it even if the state is the same.
        const isBack = isFresh && state?.phase !== 'updating' && restarts.delete(environmentId)
        set(environmentId, state, isBack)
        compatibility(environmentId, remoteCompatibility(status))
      })
    },

    /** Has an outdated server look for the release that this device already has. */
    async check(environmentId: string, connection: RelayConnection): Promise<void> {
      if (checked.has(connection)) return
      // Marked before the request, so that calls in the meantime do not ask again; a failed check
      // is not repeated on this connection either.
      checked.add(connection)
      const answer = await connection.request(SERVER_UPDATE_METHODS.check).catch(() => undefined)
      const state = parseServerUpdateState(answer)
      if (state) set(environmentId, state)
    },

    async review(connection: RelayConnection): Promise<ServerUpdateReview> {
      return parseServerUpdateReview(await connection.request(SERVER_UPDATE_METHODS.review))
    },

    async apply(
      environmentId: string,
      connection: RelayConnection,
      instanceId: string,
    ): Promise<ServerUpdateApplied> {
      const answer = await connection.request(SERVER_UPDATE_METHODS.apply, { instanceId })
      const result = parseServerUpdateApplied(answer)
      if (result.applied) {
        // Noted only once the server says it applied the update; a failed request rejects before
        // this and leaves no restart behind.
        restarts.set(environmentId, Date.now())
        changed(environmentId)
      }
      return result
    },

    update: (environmentId: string): ServerUpdateState | undefined => states.get(environmentId),
    restartedAt: (environmentId: string): number | undefined => restarts.get(environmentId),

    /** Another person's servers are none of these. */
    clear(): void {
      states.clear()
      restarts.clear()
    },
  }
}
