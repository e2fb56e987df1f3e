/**
 * The terminals of a page in an ordinary browser travel over one socket to the local web bridge. The
 * page proves itself first; then it asks, and the bridge answers and tells what terminals print.
 */

import type { DaemonFolderSession } from './daemon-folder.ts'
import type { ServiceResult } from './execution-cause.ts'
import type { TerminalEvent } from './terminals.ts'

export const TERMINAL_SOCKET_PATH = '/__zarvo/terminals'

/** The methods about one subscription; all others are ordinary calls to the bridge. */
export const TERMINAL_SOCKET_METHODS = [
  'terminalSubscribe',
  'terminalDetach',
  'terminalAcquire',
  'terminalRenew',
  'terminalRelease',
  'terminalWrite',
  'terminalResize',
  'terminalAcknowledge',
] as const
export type TerminalSocketMethod = (typeof TERMINAL_SOCKET_METHODS)[number]

/** The largest frame of a page, in UTF-8 bytes. */
export const MAX_TERMINAL_REQUEST_BYTES = 128_000

export type TerminalPageFrame =
  | { type: 'connect'; token: string; workspace: DaemonFolderSession | null }
  | { type: 'request'; requestId: number; method: TerminalSocketMethod; argument: unknown }

export type TerminalBridgeFrame =
  | { type: 'ready' }
  | { type: 'event'; event: TerminalEvent }
  | { type: 'result'; requestId: number; result: ServiceResult }
  /** The bridge closes after this. With an expired token the page may read a fresh one and return. */
  | { type: 'error'; error: string; expiredToken?: true }
