/**
 * What a server says of itself: its version, the interface that it speaks, and its updates. It is read
 * once for each channel, since a server may come back as another version.
 */

import { jsonObject, type JsonObject } from '@zarvo/basics/json'
import { parseServerUpdateState, remoteCompatibility } from '@zarvo/contracts/daemon'
import type {
  RemoteCompatibility,
  ServerUpdateState,
} from '@zarvo/contracts/daemon/content/server-updates'
import { CHANNEL_METHODS } from '@zarvo/contracts/relay'
import { REPLY_MS } from './connection.ts'
import type { RelayConnection } from './relay-connection.ts'

export type ChannelStatus = JsonObject

/** The status that each connection's present channel has answered, or will. */
const statuses = new WeakMap<RelayConnection, Promise<unknown>>()
/** The last one, into which news is merged. */
const latest = new WeakMap<RelayConnection, ChannelStatus>()
const followed = new WeakSet<RelayConnection>()

/** A server that this device can use only once one of the two is updated. */
export class RemoteIncompatible extends Error {
  constructor(
    readonly environmentId: string,
    readonly compatibility: Exclude<RemoteCompatibility, 'ok'>,
  ) {
    super(
      compatibility === 'client-outdated'
        ? 'This server needs a newer Zarvo on this device.'
        : 'This server needs an update.',
    )
  }
}

/** Forgets what a channel said once it is gone. */
function forgetWithChannel(connection: RelayConnection): void {
  if (followed.has(connection)) return
  followed.add(connection)
  connection.onState((state) => {
    if (state === 'open') return
    statuses.delete(connection)
    latest.delete(connection)
  })
}

function keep(connection: RelayConnection, status: ChannelStatus): void {
  statuses.set(connection, Promise.resolve(status))
  latest.set(connection, status)
}

/** Nothing when the status cannot be read now. */
export async function serverStatus(
  connection: RelayConnection,
): Promise<ChannelStatus | undefined> {
  const known = statuses.get(connection) ?? ask(connection)
  const status = await known.catch(() => undefined)
  return jsonObject(status) ? status : undefined
}

function ask(connection: RelayConnection): Promise<unknown> {
  forgetWithChannel(connection)
  const asked = connection.request(CHANNEL_METHODS.status)
  statuses.set(connection, asked)
  const isPresent = () => statuses.get(connection) === asked
  asked.then(
    (status) => jsonObject(status) && isPresent() && latest.set(connection, status),
    () => isPresent() && statuses.delete(connection),
  )
  return asked
}

/**
 * Follows the status. `isFresh` tells that a new channel answered, and not that something changed.
 * Answers how to stop.
 */
export function watchStatus(
  connection: RelayConnection,
  listener: (status: ChannelStatus, isFresh: boolean) => void,
): () => void {
  forgetWithChannel(connection)
  // Whoever reads the status meanwhile waits for this answer, so that the server is asked once.
  let settle: (status?: ChannelStatus) => void = () => undefined
  if (!statuses.has(connection)) {
    const pending = new Promise<unknown>((resolve) => {
      const late = setTimeout(() => settle(), REPLY_MS)
      settle = (status) => {
        clearTimeout(late)
        if (!status && statuses.get(connection) === pending) statuses.delete(connection)
        resolve(status)
      }
    })
    statuses.set(connection, pending)
  }
  try {
    const subscription = connection.subscribe(
      CHANNEL_METHODS.statusEvents,
      undefined,
      (event) => {
        const before = latest.get(connection)
        if (!before || !jsonObject(event) || event.type !== 'update') return
        const status = { ...before, update: event.update }
        keep(connection, status)
        listener(status, false)
      },
      () => settle(),
      (status) => {
        if (!jsonObject(status)) return
        keep(connection, status)
        settle(status)
        listener(status, true)
      },
    )
    return () => {
      settle()
      subscription.cancel()
    }
  } catch {
    settle()
    return () => undefined
  }
}

/** Nothing when that cannot be told now: what is asked then fails as it would. */
export async function compatibility(
  connection: RelayConnection,
): Promise<RemoteCompatibility | undefined> {
  const status = await serverStatus(connection)
  return status && remoteCompatibility(status)
}

export async function serverUpdate(
  connection: RelayConnection,
): Promise<ServerUpdateState | undefined> {
  return parseServerUpdateState((await serverStatus(connection))?.update)
}
