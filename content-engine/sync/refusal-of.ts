import { isBusy } from '@zarvo/sqlite/database'
import { storageRefusal } from '@zarvo/sqlite/refusals'
import { ContentRefusal, invalid } from '../refusal.ts'
import type { StoreFile } from '../store/file.ts'

/**
 * Does one change of several, and answers why it was refused, if it was: what it had written by then is
 * taken back, and nothing else.
 */
export function refusalOf(
  { database, services }: StoreFile,
  change: () => void,
): ContentRefusal | undefined {
  database.exec('SAVEPOINT change')
  try {
    change()
    database.exec('RELEASE change')
    return undefined
  } catch (failure) {
    if (isBusy(failure) || storageRefusal(failure)) throw failure
    database.exec('ROLLBACK TO change; RELEASE change')
    if (failure instanceof ContentRefusal) return failure
    // Tried again for ever, it would keep all that comes after it from being saved.
    services.fault(failure)
    return invalid('This change could not be saved.')
  }
}
