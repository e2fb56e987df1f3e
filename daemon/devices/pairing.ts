/**
 * Pairing by a code on this computer's screen. Whoever proves its secret may ask for one thing: to be
 * let into this computer's keyring or, while this belongs to none, to bring it into theirs.
 */

import { randomBytes } from 'node:crypto'
import { fieldsOf, jsonObjects } from '@zarvo/basics/json'
import { cutText, hasUnits } from '@zarvo/basics/text'
import { MINUTE } from '@zarvo/basics/time'
import { isId } from '@zarvo/contracts/cloud/ids'
import { CHANNEL_METHODS, type PairingAdmission, type SignedRecord } from '@zarvo/contracts/relay'
import { MAX_LABEL, pairingCode, type ReceivedHello, toBase64url } from '@zarvo/sync-core'
import { ChannelRefusal, invalidRequest, type ChannelMethods } from '../base/channel-method.ts'
import type { EnvironmentKey } from './key.ts'
import type { Keyring } from './keyring.ts'

const LIFE = 5 * MINUTE

export interface PairingHost {
  key: EnvironmentKey
  name: string
  keyring: Keyring
  now: () => Date
  /** Keeps a record in the cloud, from which every other device reads it. */
  publish(record: SignedRecord): Promise<void>
  /** This computer belongs to a keyring now. */
  joined(): void
}

interface Offer {
  secret: string
  until: number
}

export class Pairing {
  readonly #host: PairingHost
  /** The last code; an earlier one is good no more. */
  #offer: Offer | undefined

  constructor(host: PairingHost) {
    this.#host = host
  }

  newCode(): { code: string; expiresAt: string } {
    const { key, name, keyring, now } = this.#host
    const secret = randomBytes(32).toString('base64url')
    const until = now().getTime() + LIFE
    this.#offer = { secret, until }
    const { anchor } = keyring
    const code = pairingCode({
      v: 1,
      environmentId: key.environmentId,
      key: key.text,
      secret,
      name: cutText(name, MAX_LABEL),
      ...(anchor !== undefined && { anchor }),
    })
    return { code, expiresAt: new Date(until).toISOString() }
  }

  /** Nothing for a device that does not prove the present code. */
  methods(hello: ReceivedHello): ChannelMethods | undefined {
    const offer = this.#offer
    if (!offer || offer.until < this.#host.now().getTime() || !hello.proves(offer.secret)) {
      return undefined
    }
    /** The code is used up by what comes of it, not by a hello, which others could send again. */
    const once = async <Answer>(work: () => Promise<Answer>): Promise<Answer> => {
      if (this.#offer !== offer) {
        throw new ChannelRefusal('This pairing code was used already.', 'pairing-expired')
      }
      this.#offer = undefined
      try {
        return await work()
      } catch (failure) {
        // Nothing came of it. A code that was made meanwhile stays.
        this.#offer ??= offer
        throw failure
      }
    }
    return {
      [CHANNEL_METHODS.pairingAdmission]: {
        answer: (params) => once(() => this.#admit(hello, params)),
      },
      [CHANNEL_METHODS.keyringJoin]: { answer: (params) => once(() => this.#join(params)) },
    }
  }

  async #admit(
    { deviceKey, fingerprint }: ReceivedHello,
    params: unknown,
  ): Promise<PairingAdmission> {
    const { label, deviceId } = fieldsOf(params)
    if (!hasUnits(label, 0, 1000) || !isId('device', deviceId)) throw invalidRequest()
    const { keyring, publish } = this.#host
    const { anchor } = keyring
    if (anchor === undefined) {
      throw new ChannelRefusal('This computer is not in your keyring yet.', 'not-member')
    }
    if (keyring.isRemoved(fingerprint)) {
      throw new ChannelRefusal('This device was removed from your devices.', 'removed')
    }
    const key = toBase64url(deviceKey)
    const record = await keyring.admit({ key, role: 'device', label, deviceId })
    await publish(record)
    return { anchor, record }
  }

  async #join(params: unknown) {
    const { anchor, records } = fieldsOf(params)
    const { keyring, publish, joined } = this.#host
    if (typeof anchor !== 'string' || !Array.isArray(records) || records.length > 2000) {
      throw invalidRequest()
    }
    const signed = jsonObjects(records) as unknown as SignedRecord[]
    const own = keyring.isMember ? undefined : keyring.ownRecord(anchor, signed)
    if (!own) {
      throw new ChannelRefusal('These keys do not lead to this computer.', 'not-member')
    }
    await publish(own)
    keyring.join(anchor)
    joined()
    return { joined: true }
  }
}
