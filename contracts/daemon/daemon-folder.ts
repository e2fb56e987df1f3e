/**
 * A folder that the local service has open, and the names that lead to one. Every request about a
 * folder carries the session it was made for, so that work begun before a reconnection cannot reach
 * another folder.
 */

import { jsonObject } from '@zarvo/basics/json'
import { isContentId } from './content/identity.ts'

export interface DaemonFolderSession {
  daemonFolderId: string
  generation: string
}

/** The keys that change an object instead of adding to it. */
const RESERVED_KEYS = ['__proto__', 'constructor', 'prototype']

export function isDaemonFolderSession(value: unknown): value is DaemonFolderSession {
  return (
    jsonObject(value) &&
    typeof value.daemonFolderId === 'string' &&
    /^[0-9a-f]{64}$/.test(value.daemonFolderId) &&
    isContentId(value.generation)
  )
}

/** Refuses a request whose folder session is not the live one. */
export function assertFolderSession(live: DaemonFolderSession, given: unknown): void {
  if (
    !isDaemonFolderSession(given) ||
    given.daemonFolderId !== live.daemonFolderId ||
    given.generation !== live.generation
  ) {
    throw new Error(
      'Folder session changed or is missing. Reconnect to the folder before retrying; your pending edits have not been saved.',
    )
  }
}

/** Whether a text is a Desk's stable id, which also names the Desk's directory. */
export function workId(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    /^[A-Za-z0-9_-]{1,80}$/.test(value) &&
    !RESERVED_KEYS.includes(value)
  )
}
