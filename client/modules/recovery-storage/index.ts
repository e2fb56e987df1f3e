/**
 * Databases of the page that keep what would be lost if the window closed before the local service
 * saved it. Each build says which format it writes and how to reach it from older ones. An upgrade
 * happens whole or not at all: what a build cannot read, it leaves as it is for one that can.
 */
import { errorMessage } from '@zarvo/basics/error-message'
import { type IDBPDatabase, type IDBPTransaction, openDB } from 'idb'

export type RecoveryDatabase = IDBPDatabase
type UpgradeTransaction = IDBPTransaction<unknown, string[], 'versionchange'>

/** There is no room on the disk: what was kept before is unharmed, and can be read once there is. */
export class DiskFull extends Error {
  constructor(cause: unknown) {
    super('The disk is full. Make some room on it.', { cause })
  }
}

export function isDiskFull(failure: unknown): boolean {
  return failure instanceof Error && failure.name === 'QuotaExceededError'
}

interface Migration {
  /** The version that the step leads to. */
  version: number
  /** Changes a database of the version before; it may wait for nothing but the transaction. */
  up(database: RecoveryDatabase, transaction: UpgradeTransaction): void | Promise<void>
}

export interface RecoveryFormat {
  name: string
  /** What messages call the database. */
  label: string
  /** The oldest stored version that can still be upgraded. */
  baseline: number
  /** The steps from the baseline on, without a gap. */
  migrations: readonly Migration[]
  /** Builds a new, empty database in the current format. */
  create(database: RecoveryDatabase): void
}

export type RecoveryUpgrade =
  | { kind: 'create' }
  | { kind: 'unsupported' }
  | { kind: 'steps'; steps: readonly Migration[] }

function recoveryVersion({ baseline, migrations }: RecoveryFormat): number {
  return migrations.at(-1)?.version ?? baseline
}

/** What brings a stored version to the current one; 0 stands for no database yet. */
export function recoveryUpgrade(format: RecoveryFormat, stored: number): RecoveryUpgrade {
  const { baseline, label, migrations } = format
  if (migrations.some(({ version }, index) => version !== baseline + index + 1)) {
    throw new Error(`${label} migrations are out of order.`)
  }
  if (stored === 0) return { kind: 'create' }
  if (stored < baseline) return { kind: 'unsupported' }
  return { kind: 'steps', steps: migrations.filter(({ version }) => version > stored) }
}

/** Fails with a sentence for the person; the stored records are then as they were. */
export function openRecoveryDatabase(format: RecoveryFormat): Promise<RecoveryDatabase> {
  const { name, label } = format
  return new Promise((resolve, reject) => {
    let refusal: Error | undefined
    let isBlocked = false
    const opening = openDB(name, recoveryVersion(format), {
      upgrade(database, stored, _version, transaction) {
        // The failure reaches whoever opens the database, not whoever waits for the transaction.
        transaction.done.catch(() => undefined)
        carryOut(format, stored, database, transaction).catch((failure: Error) => {
          refusal = failure
          transaction.abort()
        })
      },
      blocked() {
        isBlocked = true
        reject(new Error(`Close other Zarvo windows so ${label} can be upgraded.`))
      },
      blocking: (_stored, _wanted, event) => (event.target as IDBDatabase).close(),
    })
    opening.then(
      // Once the other windows are closed it opens after all, when nobody waits for it any more.
      (database) => (isBlocked ? database.close() : resolve(database)),
      (failure: unknown) => reject(refusal ?? openingFailure(label, failure)),
    )
  })
}

async function carryOut(
  format: RecoveryFormat,
  stored: number,
  database: RecoveryDatabase,
  transaction: UpgradeTransaction,
): Promise<void> {
  const { label } = format
  let isUnsupported = false
  try {
    const upgrade = recoveryUpgrade(format, stored)
    if (upgrade.kind === 'create') format.create(database)
    else if (upgrade.kind === 'unsupported') isUnsupported = true
    else for (const { up } of upgrade.steps) await up(database, transaction)
  } catch (failure) {
    const reason = errorMessage(failure)
    throw new Error(`Upgrading ${label} failed: ${reason}. Its records are kept unchanged.`, {
      cause: failure,
    })
  }
  if (isUnsupported) {
    throw new Error(`${label} predates its first supported format. Zarvo keeps it unchanged.`)
  }
}

function openingFailure(label: string, failure: unknown): unknown {
  if (isDiskFull(failure)) return new DiskFull(failure)
  if (failure instanceof Error && failure.name === 'VersionError') {
    return new Error(
      `${label} was saved by a newer Zarvo. Update Zarvo to recover it; it is kept unchanged.`,
      { cause: failure },
    )
  }
  return failure ?? new Error(`${label} could not be opened.`)
}
