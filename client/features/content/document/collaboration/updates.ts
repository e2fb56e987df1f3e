/** Changes of shared documents as bytes. Applying one twice changes nothing. */
import { mergeUpdates } from 'yjs'

/** One update for several; nothing for none. */
export function merged(updates: readonly Uint8Array[]): Uint8Array | undefined {
  return updates.length > 1 ? mergeUpdates([...updates]) : updates[0]
}

/** Whether an update holds neither something written nor something deleted. */
export function isEmptyUpdate(update: Uint8Array): boolean {
  return update.length <= 2
}
