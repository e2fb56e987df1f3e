/**
 * The keyrings of accounts. The cloud keeps their records and strikes keys, and can add none: what it
 * takes is signed by a key that the keyring trusts, which every device checks again for itself.
 */

import { fieldsOf } from '@zarvo/basics/json'
import type { KeyringListing } from '@zarvo/contracts/cloud/environment-link'
import type { SignedRecord } from '@zarvo/contracts/relay'
import {
  type KeyringMember,
  keyringRecordSignedBy,
  keyringRemovalSignedBy,
  publicKeyFrom,
  readKeyring,
  readKeyringRecord,
  readKeyringRemoval,
  SyncCoreError,
  type TrustedKeys,
} from '@zarvo/sync-core'
import type { Database } from '@zarvo/sqlite/database'
import { CallRefusal } from '../base/refusal.ts'

export class Keyring {
  constructor(
    readonly database: Database,
    readonly accountId: string,
  ) {}

  listing(): KeyringListing {
    const all = <Row>(sql: string) => this.database.all<Row>(sql, this.accountId)
    return {
      records: all('SELECT body, signature FROM keyring WHERE account_id = ? ORDER BY position'),
      removed: all<{ fingerprint: string }>(
        'SELECT fingerprint FROM keyring_removed WHERE account_id = ?',
      ).map(({ fingerprint }) => fingerprint),
      removals: all(
        'SELECT body, signature FROM keyring_removals WHERE account_id = ? ORDER BY position',
      ),
    }
  }

  trusted(): TrustedKeys {
    const listing = this.listing()
    // The latest: another one is taken only once the keyring before trusts nobody.
    const genesis = listing.records
      .map((record) => readKeyringRecord(record))
      .findLast(({ entry }) => entry.kind === 'genesis')
    if (!genesis) return new Map()
    return readKeyring({ ...listing, anchor: genesis.fingerprint, accountId: this.accountId })
      .trusted
  }

  /** The trusted key that a record names as its signer. */
  signerOf(record: SignedRecord): KeyringMember | undefined {
    return this.trusted().get(read(() => readKeyringRecord(record)).entry.by)
  }

  /** Keeps one record of each key. A second one changes nothing while the first counts. */
  add(record: SignedRecord): void {
    const { entry, fingerprint } = read(() => readKeyringRecord(record))
    const { accountId, database } = this
    const isRemoved = database.get(
      'SELECT 1 FROM keyring_removed WHERE account_id = ? AND fingerprint = ?',
      accountId,
      fingerprint,
    )
    if (isRemoved || entry.accountId !== accountId) throw outside()
    const trusted = this.trusted()
    if (trusted.has(fingerprint)) return
    const isGenesis = entry.kind === 'genesis'
    if (isGenesis && trusted.size > 0) throw outside()
    const signer = isGenesis ? publicKeyFrom(entry.key) : trusted.get(entry.by)?.publicKey
    if (!signer || !keyringRecordSignedBy(record, signer)) throw outside()
    database.run(
      `INSERT OR REPLACE INTO keyring (account_id, fingerprint, body, signature)
       VALUES (?, ?, ?, ?)`,
      accountId,
      fingerprint,
      record.body,
      record.signature,
    )
  }

  /** Strikes trusted keys. */
  removeWhere(isGone: (key: KeyringMember) => boolean, removal?: SignedRecord): void {
    const gone = [...this.trusted().values()].filter(isGone)
    this.remove(
      gone.map(({ fingerprint }) => fingerprint),
      removal,
    )
  }

  /** Strikes keys. A signed removal keeps those that they let in. */
  remove(fingerprints: readonly string[], removal?: SignedRecord): void {
    if (fingerprints.length === 0) return
    const { accountId, database } = this
    if (removal) {
      const { removed, by } = read(() => readKeyringRemoval(removal)).removal
      // Devices cannot tell whether the signer was trusted at the time.
      const signer = this.trusted().get(by)
      // Only the cloud knows which machine belongs to which device.
      const isMeant = fingerprints.some((fingerprint) => removed.includes(fingerprint))
      if (!signer || !isMeant || !keyringRemovalSignedBy(removal, signer.publicKey)) throw outside()
      database.run(
        'INSERT INTO keyring_removals (account_id, body, signature) VALUES (?, ?, ?)',
        accountId,
        removal.body,
        removal.signature,
      )
    }
    for (const fingerprint of fingerprints) {
      database.run('INSERT OR IGNORE INTO keyring_removed VALUES (?, ?)', accountId, fingerprint)
    }
  }
}

export function outside(): CallRefusal {
  return new CallRefusal('This key is not among your paired devices.', 403, 'not-in-keyring')
}

/** A record as a client sent it. */
export function recordIn(value: unknown): SignedRecord {
  const { body, signature } = fieldsOf(value)
  if (typeof body === 'string' && typeof signature === 'string') return { body, signature }
  throw new CallRefusal('This is no record of a key.')
}

function read<Content>(work: () => Content): Content {
  try {
    return work()
  } catch (failure) {
    if (failure instanceof SyncCoreError) throw new CallRefusal('This is no record of a key.')
    throw failure
  }
}
