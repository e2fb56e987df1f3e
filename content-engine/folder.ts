/** Stores that lie side by side in one folder, each in a file that bears its id. */

import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { NewerFormatError } from '@zarvo/sqlite/refusals'
import type { Store, StoreServices } from './surface.ts'

const ENDING = '.sqlite'

export function storePath(folder: string, storeId: string): string {
  return join(folder, storeId + ENDING)
}

/** The stores whose files are in a folder. */
export function storeIdsIn(folder: string): string[] {
  return readdirSync(folder)
    .filter((name) => name.endsWith(ENDING))
    .map((name) => name.slice(0, -ENDING.length))
}

interface Waiting {
  /** The stores whose owners are known. */
  claimed: readonly string[]
  open(storeId: string): Store
  fault: StoreServices['fault']
  /** An account whose own stores count too. */
  accountId?: string
}

/**
 * The personal store that waits for an owner, of several the fullest: whoever begins on this
 * computer goes on with what was written here before.
 */
export function waitingStore(folder: string, waiting: Waiting): Store | undefined {
  const { claimed, open, fault, accountId } = waiting

  /** A store that never came to be whole is nobody's content; one of a newer format may be. */
  function readable(storeId: string): Store[] {
    try {
      return [open(storeId)]
    } catch (failure) {
      if (failure instanceof NewerFormatError) throw failure
      fault(failure)
      return []
    }
  }

  const [fullest] = storeIdsIn(folder)
    .filter((storeId) => !claimed.includes(storeId))
    .flatMap(readable)
    .filter(
      ({ identity }) =>
        identity.kind === 'personal' &&
        identity.role === 'origin' &&
        [undefined, accountId].includes(identity.accountId),
    )
    .toSorted((one, other) => other.sequence - one.sequence)
  return fullest
}
