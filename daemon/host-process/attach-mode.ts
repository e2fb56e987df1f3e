/** What the `attach` command is asked to do, as the application writes it into the environment. */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'

export type AttachMode =
  /** Finds the host or starts it. */
  | { mode: 'attach' }
  /** Replaces the host that has an update pending, if it is still this one. */
  | { mode: 'restart'; instanceId: string }
  /** Finds the host that runs, whichever it is, and starts none. */
  | { mode: 'find' }
  /** Says what stopping the host would end. */
  | { mode: 'review' }
  /** Stops this host; without an id, one in which nothing runs. */
  | { mode: 'stop'; instanceId: string | null }
  | { mode: 'restore'; instanceId: string; snapshot: string }

const KEYS = ['options', 'restartInstanceId', 'existingInstanceId', 'review', 'stop', 'restore']

export function parseAttachMode(value: unknown): AttachMode {
  if (jsonObject(value) && onlyKeys(value, KEYS)) {
    const { restartInstanceId, existingInstanceId, review, stop, restore } = value
    if (review === true) return { mode: 'review' }
    if (jsonObject(stop) && (stop.instanceId === null || typeof stop.instanceId === 'string')) {
      return { mode: 'stop', instanceId: stop.instanceId }
    }
    if (jsonObject(restore)) {
      const { instanceId, snapshot } = restore
      if (typeof instanceId === 'string' && typeof snapshot === 'string') {
        return { mode: 'restore', instanceId, snapshot }
      }
    }
    if (typeof restartInstanceId === 'string') {
      return { mode: 'restart', instanceId: restartInstanceId }
    }
    if (typeof existingInstanceId === 'string') return { mode: 'find' }
    if (review === undefined && stop === undefined && restore === undefined) {
      return { mode: 'attach' }
    }
  }
  throw new Error('The request to the local service could not be read.')
}
