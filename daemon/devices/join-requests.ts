/** Keys that ask to be let into the keyring, and this computer's own request. */

import { fromBase64url, joinCode, SyncCoreError } from '@zarvo/sync-core'
import { Refusal } from '@zarvo/basics/refusal'
import type { JoinRequest, JoinState } from '@zarvo/contracts/cloud/environments'
import type { EnvironmentJoinRequest, JoinAsk } from '@zarvo/contracts/daemon/environment-access'
import type { AskEnvironments } from '../account/index.ts'
import type { AskCloud } from './cloud-link.ts'
import type { EnvironmentKey } from './key.ts'
import type { Keyring } from './keyring.ts'

export interface JoinHost {
  key: EnvironmentKey
  name: string
  keyring: Keyring
  now: () => Date
  cloud: AskCloud
  ask: AskEnvironments
}

/**
 * `read` replaces both sides with what the cloud says; `allow` and `deny` work only on what was
 * read last. A member sees the requests of others, and a computer outside the keyring follows its
 * own.
 */
export class JoinRequests {
  readonly #host: JoinHost
  /**
   * The code is worked out here from the account and the key, not taken from the cloud, so it
   * stands for the key that would be signed.
   */
  #waiting: (JoinRequest & { code: string })[] = []
  #own: JoinState | undefined

  constructor(host: JoinHost) {
    this.#host = host
  }

  get waiting(): EnvironmentJoinRequest[] {
    // ISO times in UTC sort as text in the order of time. A request that expires at this very
    // moment is already left out.
    const now = this.#host.now().toISOString()
    return this.#waiting
      .filter(({ expiresAt }) => expiresAt > now)
      .map(({ id: requestId, code, label, expiresAt, deviceId, environmentId }) => ({
        requestId,
        code,
        label,
        expiresAt,
        // A desktop asks to reach the person's computers; a machine without one becomes a server.
        ...(environmentId !== undefined && deviceId === undefined && { environmentId }),
      }))
  }

  /**
   * Nothing to show once the request was admitted or the computer is a member, even before the
   * next `read` clears it.
   */
  get own(): JoinAsk | undefined {
    const { key, keyring, now } = this.#host
    if (!this.#own || this.#own.state === 'admitted' || keyring.isMember) return undefined
    const { state, expiresAt } = this.#own
    const isLate = expiresAt <= now().toISOString()
    // Only a waiting request can turn late: `waiting` past its time shows as `expired`, before it
    // as `pending`. Other states pass unchanged.
    return {
      state: state === 'waiting' ? (isLate ? 'expired' : 'pending') : state,
      code: joinCode(keyring.accountId, key.publicKey),
      expiresAt,
      approvers: [...new Set([...keyring.listed.values()].map(({ label }) => label))],
    }
  }

  /** Whether this computer has asked, and so may be let in. */
  get hasAsked(): boolean {
    // `admitted` counts too, because the keyring takes its first key from a listing only for a
    // computer that has asked, and that may come after the admission.
    return this.#own?.state === 'waiting' || this.#own?.state === 'admitted'
  }

  /** Reads both anew. */
  async read(): Promise<void> {
    const { cloud, ask, keyring } = this.#host
    const { requests } = keyring.isMember ? await cloud('joins') : { requests: [] }
    this.#waiting = requests.flatMap((request) => {
      // A request whose key cannot be read is dropped, so that it does not hide the others.
      const code = codeOf(keyring.accountId, request.publicKey)
      return code === undefined ? [] : [{ ...request, code }]
    })
    // It was let in, and takes no other keyring from now on.
    if (keyring.isMember) this.#own = undefined
    else if (this.#own?.state === 'waiting') {
      // Settled states are not asked for again; they stay until a new request or membership
      // replaces them.
      this.#own = await ask('joinRequest', { id: this.#own.id })
    }
  }

  async request(): Promise<void> {
    const { key, name, ask } = this.#host
    this.#own = await ask('requestJoin', { publicKey: key.text, label: name })
  }

  /** Signs the key in, only while it still gives the code that the person compared. */
  async allow(requestId: string, code: string): Promise<void> {
    const { cloud, keyring } = this.#host
    const request = this.#waiting.find(({ id }) => id === requestId)
    // If a later `read` brought another key under the same id, its code differs from the one
    // compared, and nothing is signed.
    if (!request || request.code !== code) {
      throw new Refusal('This request is not waiting any more.')
    }
    const { publicKey: key, label, deviceId, environmentId } = request
    const record = await keyring.admit({
      key,
      label,
      role: environmentId === undefined ? 'device' : 'environment',
      deviceId,
      environmentId,
    })
    // Forgotten only after the cloud has the record. If this call fails, the request remains and
    // can be allowed again.
    await cloud('answerJoin', { id: requestId, record })
    this.#forget(requestId)
  }

  async deny(requestId: string): Promise<void> {
    // An answer without a record lets nobody in.
    await this.#host.cloud('answerJoin', { id: requestId })
    this.#forget(requestId)
  }

  #forget(requestId: string): void {
    this.#waiting = this.#waiting.filter(({ id }) => id !== requestId)
  }
}

function codeOf(accountId: string, publicKey: string): string | undefined {
  try {
    return joinCode(accountId, fromBase64url(publicKey, 'A key'))
  } catch (failure) {
    // Only a malformed key is passed over; other failures go on to the caller.
    if (failure instanceof SyncCoreError) return undefined
    throw failure
  }
}
