/**
 * Whom this computer trusts. The cloud hands out the signed records; they are read from the key that
 * this computer was given when it joined, and the last good ones are kept for when the cloud is away.
 */

import { cutText } from '@zarvo/basics/text'
import type { KeyringListing } from '@zarvo/contracts/cloud/environment-link'
import type { SignedRecord } from '@zarvo/contracts/relay'
import {
  type KeyringEntry,
  MAX_LABEL,
  readKeyring,
  readKeyringRecord,
  removalKeep,
  signKeyringEntry,
  signKeyringRemoval,
  type TrustedKeys,
} from '@zarvo/sync-core'
import type { Context } from '../base/context.ts'
import { deviceValue, keepDeviceValue, openState, saveIfPossible } from '../base/state.ts'
import type { EnvironmentKey } from './key.ts'

interface Kept {
  /** The fingerprint of the keyring's first key; none before this computer joined one. */
  anchor?: string
  listing: KeyringListing
  /** The keys that signed removals took out, whatever the cloud lists later. */
  signedOut: string[]
}

type Admission = Pick<KeyringEntry, 'key' | 'role' | 'label' | 'deviceId' | 'environmentId'>

const NOTHING: Kept = { listing: { records: [], removed: [], removals: [] }, signedOut: [] }

export class Keyring {
  readonly #context: Context
  readonly #key: EnvironmentKey
  readonly accountId: string
  #kept: Kept
  #trusted: TrustedKeys = new Map()
  /** Reading takes milliseconds for each key. */
  #listed: TrustedKeys | undefined

  constructor(context: Context, key: EnvironmentKey, accountId: string) {
    this.#context = context
    this.#key = key
    this.accountId = accountId
    const text = deviceValue(context.use(openState), this.#name)
    this.#kept = text === undefined ? NOTHING : (JSON.parse(text) as Kept)
    this.#verify(this.#kept)
  }

  get #name(): string {
    return `keyring:${this.accountId}`
  }

  get isMember(): boolean {
    return this.#trusted.has(this.#key.fingerprint)
  }

  /** Nobody, while this computer belongs to no keyring. */
  get trusted(): TrustedKeys {
    return this.isMember ? this.#trusted : new Map()
  }

  get anchor(): string | undefined {
    return this.isMember ? this.#kept.anchor : undefined
  }

  isRemoved(fingerprint: string): boolean {
    return [this.#kept.listing.removed, this.#kept.signedOut].some((keys) =>
      keys.includes(fingerprint),
    )
  }

  /** Whom the cloud says the account's keyring trusts: good for names, and for nothing else. */
  get listed(): TrustedKeys {
    const anchor = anchorsIn(this.#kept.listing).at(-1)
    this.#listed ??= anchor === undefined ? new Map() : this.#read(this.#kept, anchor).trusted
    return this.#listed
  }

  /**
   * Whether the account has no keyring yet, or nobody is left in it. A list without anything says
   * nothing to a computer that has known one.
   */
  get isOver(): boolean {
    if (this.isMember) return false
    const isKnown = this.#kept.anchor !== undefined && this.#kept.listing.records.length === 0
    return !isKnown && this.listed.size === 0
  }

  /**
   * Takes what the cloud lists now. Only a computer that has asked to be let in takes its first key
   * from there: a dishonest cloud could hand a keyring of its own to any other.
   */
  take(listing: KeyringListing, hasAsked = false): void {
    const kept = { ...this.#kept, listing }
    const isSame = JSON.stringify(listing) === JSON.stringify(this.#kept.listing)
    if (isSame && (this.isMember || !hasAsked)) return
    this.#verify(kept)
    if (this.isMember || !hasAsked) return
    const anchor = anchorsIn(listing).findLast((one) =>
      this.#read(kept, one).trusted.has(this.#key.fingerprint),
    )
    if (anchor !== undefined) this.#verify({ ...kept, anchor })
  }

  /** This computer's own record, where others lead there from a key. */
  ownRecord(anchor: string, records: SignedRecord[]): SignedRecord | undefined {
    const { trusted } = this.#read({ ...NOTHING, listing: { ...NOTHING.listing, records } }, anchor)
    return trusted.get(this.#key.fingerprint)?.record
  }

  /** Belongs to the keyring of this first key, once the cloud lists this computer there. */
  join(anchor: string): void {
    this.#verify({ ...this.#kept, anchor })
  }

  /** The record that begins a keyring with this computer. */
  begin(label: string, deviceId?: string): Promise<SignedRecord> {
    const { text: key, environmentId, fingerprint } = this.#key
    const own = { key, role: 'environment', label, deviceId, environmentId } as const
    return this.#sign(own, 'genesis', fingerprint)
  }

  /** The record that lets a key in. */
  admit(admission: Admission): Promise<SignedRecord> {
    return this.#sign(admission, 'member', this.#key.fingerprint)
  }

  /** A removal that keeps all others; nothing while this computer belongs to no keyring. */
  async signRemoval(fingerprints: readonly string[]): Promise<SignedRecord | undefined> {
    const removed = fingerprints.filter((fingerprint) => this.trusted.has(fingerprint))
    if (removed.length === 0) return undefined
    const removal = {
      v: 1,
      kind: 'removal',
      accountId: this.accountId,
      removed,
      keep: removalKeep(this.trusted, removed),
      by: this.#key.fingerprint,
      at: this.#now(),
    } as const
    return signKeyringRemoval(removal, this.#key.sign, this.#key.publicKey)
  }

  #sign(admission: Admission, kind: KeyringEntry['kind'], by: string): Promise<SignedRecord> {
    const label = cutText(admission.label, MAX_LABEL)
    const { accountId } = this
    const entry: KeyringEntry = { v: 1, kind, accountId, ...admission, label, by, at: this.#now() }
    return signKeyringEntry(entry, this.#key.sign, this.#key.publicKey)
  }

  #now(): string {
    return this.#context.system.now().toISOString()
  }

  #read({ listing, signedOut }: Kept, anchor: string) {
    const removed = [...new Set([...listing.removed, ...signedOut])]
    return readKeyring({ ...listing, removed, anchor, accountId: this.accountId })
  }

  #verify(kept: Kept): void {
    const { anchor } = kept
    const { trusted, removals } = anchor === undefined ? NOBODY : this.#read(kept, anchor)
    const removed = removals.flatMap(({ removal }) => removal.removed)
    this.#trusted = trusted
    this.#listed = undefined
    this.#kept = { ...kept, signedOut: [...new Set([...kept.signedOut, ...removed])] }
    const state = this.#context.use(openState)
    const text = JSON.stringify(this.#kept)
    saveIfPossible(state, () => keepDeviceValue(state, this.#name, text))
  }
}

const NOBODY: ReturnType<typeof readKeyring> = { trusted: new Map(), removals: [] }

/** The first keys that a listing offers, the latest at the end. */
function anchorsIn({ records }: KeyringListing): string[] {
  return records.flatMap((record) => {
    try {
      const { entry, fingerprint } = readKeyringRecord(record)
      return entry.kind === 'genesis' ? [fingerprint] : []
    } catch {
      return []
    }
  })
}
