/**
 * Which keys an account's devices and environments trust. The cloud hands out the signed records, but
 * holds no key itself: whoever reads them starts from the one key that it was given when it joined.
 */

import { publicKeyFrom } from './identities.ts'
import {
  type KeyringEntry,
  type KeyringRecord,
  keyringRecordSignedBy,
  type ReadEntry,
  readKeyringRecord,
} from './keyring-entries.ts'
import { readKeyringRemoval, type ReadRemoval, keyringRemovalSignedBy } from './keyring-removals.ts'
import { keyringRecordHash } from './signed-record.ts'

export interface KeyringMember extends KeyringEntry {
  fingerprint: string
  publicKey: Uint8Array
  /** The record by which the key is trusted. */
  record: KeyringRecord
}

export type TrustedKeys = Map<string, KeyringMember>

interface KeyringView {
  records: readonly unknown[]
  /** The fingerprint of the genesis key. */
  anchor: string
  accountId: string
  removed?: readonly string[]
  removals?: readonly unknown[]
}

/** The trusted keys by their fingerprints, in the order in which they came to be trusted. */
export function verifyKeyring(view: KeyringView): TrustedKeys {
  return readKeyring(view).trusted
}

/** The trusted keys, and the removals that counted for them. */
export function readKeyring({
  records,
  anchor,
  accountId,
  removed = [],
  removals = [],
}: KeyringView): { trusted: TrustedKeys; removals: ReadRemoval[] } {
  const entries = readable(records, readKeyringRecord).filter(
    ({ entry }) => entry.accountId === accountId,
  )
  const genesis = entries.find(
    ({ entry, fingerprint }) => entry.kind === 'genesis' && fingerprint === anchor,
  )
  if (!genesis || !keyringRecordSignedBy(genesis.record, publicKeyFrom(genesis.entry.key))) {
    return { trusted: new Map(), removals: [] }
  }
  const closure = closures(entries, genesis)
  const reached = closure(new Set(), [])
  const gone = new Set(removed)
  const counting = readable(removals, readKeyringRemoval).filter(({ removal, record }) => {
    const signer = reached.get(removal.by)
    return (
      removal.accountId === accountId &&
      signer !== undefined &&
      (!gone.has(removal.by) || removal.removed.includes(removal.by)) &&
      keyringRemovalSignedBy(record, signer.publicKey)
    )
  })
  return { trusted: closure(gone, counting), removals: counting }
}

/** Computes who is trusted, with some keys absent and some removals counting. */
function closures(entries: readonly ReadEntry[], genesis: ReadEntry) {
  const first = new Map<string, ReadEntry>()
  for (const read of entries) if (!first.has(read.fingerprint)) first.set(read.fingerprint, read)
  const members = entries.filter(({ entry }) => entry.kind === 'member')
  // Both closures ask about nearly the same signatures, and each takes milliseconds. A record names
  // its signer by the fingerprint, so its answer never changes.
  const checked = new Map<ReadEntry, boolean>()
  const signedBy = (read: ReadEntry, signer: KeyringMember) => {
    const known = checked.get(read) ?? keyringRecordSignedBy(read.record, signer.publicKey)
    checked.set(read, known)
    return known
  }

  return (absent: ReadonlySet<string>, removals: readonly ReadRemoval[]): TrustedKeys => {
    const trusted: TrustedKeys = new Map()
    const trust = (read: ReadEntry) => trusted.set(read.fingerprint, memberOf(read))
    if (!absent.has(genesis.fingerprint)) trust(genesis)
    for (const { fingerprint, record } of removals.flatMap(({ removal }) => removal.keep)) {
      const read = first.get(fingerprint)
      if (!read || absent.has(fingerprint) || trusted.has(fingerprint)) continue
      if (keyringRecordHash(read.record) === record) trust(read)
    }
    let waiting = members
    let before: number
    do {
      before = trusted.size
      waiting = waiting.filter((read) => {
        if (trusted.has(read.fingerprint) || absent.has(read.fingerprint)) return false
        const signer = trusted.get(read.entry.by)
        if (!signer) return true
        if (signedBy(read, signer)) trust(read)
        return false
      })
    } while (trusted.size > before)
    return trusted
  }
}

function memberOf({ entry, fingerprint, record }: ReadEntry): KeyringMember {
  return { ...entry, fingerprint, publicKey: publicKeyFrom(entry.key), record }
}

/** What can be read of a list from the cloud; the rest counts for nothing. */
function readable<Read>(list: readonly unknown[], read: (value: unknown) => Read): Read[] {
  return list.flatMap((value) => {
    try {
      return [read(value)]
    } catch {
      return []
    }
  })
}
