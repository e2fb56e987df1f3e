/** This computer in the account that it is enrolled with: what it does there for its person. */

import { wait } from '@zarvo/basics/node/wait'
import { Refusal } from '@zarvo/basics/refusal'
import { MINUTE } from '@zarvo/basics/time'
import type {
  EnvironmentAccess,
  EnvironmentCommand,
} from '@zarvo/contracts/daemon/environment-access'
import { keyFingerprint, publicKeyFrom, SyncCoreError } from '@zarvo/sync-core'
import { type AskEnvironments, openAccount } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import type { Channels } from './channels.ts'
import {
  type AskCloud,
  CLOUD_PATIENCE,
  type CloudLinkOptions,
  openCloudLink,
  unreachable,
} from './cloud-link.ts'
import { JoinRequests } from './join-requests.ts'
import type { EnvironmentKey } from './key.ts'
import type { Keyring } from './keyring.ts'
import { Pairing } from './pairing.ts'
import { RelayLink } from './relay-link.ts'

export type MemberOptions = Pick<CloudLinkOptions, 'cloud' | 'fetch'>

export interface MemberHost {
  context: Context
  key: EnvironmentKey
  name: string
  keyring: Keyring
  /** What the cloud gave for the enrolment. */
  credential: string
  ask: AskEnvironments
  channels: Channels
  changed(): void
  expelled(): void
}

/** How often the keyring is read without news of it. */
const HOUR = 60 * MINUTE

/** How often a request of this computer's own is looked at. */
const ASKING = 5000

type Answer = Partial<EnvironmentAccess>

type Answers = {
  [Type in EnvironmentCommand['type']]: (
    command: EnvironmentCommand & { type: Type },
  ) => Promise<Answer | void> | Answer | void
}

export class Member {
  readonly pairing: Pairing
  readonly #host: MemberHost
  readonly #cloud: AskCloud
  readonly #joins: JoinRequests
  readonly #relay: RelayLink
  readonly #stopping = new AbortController()

  constructor(host: MemberHost, options: MemberOptions) {
    const { context, key, name, keyring, credential, ask, channels, changed, expelled } = host
    const { now } = context.system
    this.#host = host
    this.#cloud = openCloudLink({ ...options, now }, key, credential)
    this.pairing = new Pairing({
      key,
      name,
      keyring,
      now,
      publish: async (record) => {
        await this.#cloud('addRecord', { record })
        await this.#readKeyring()
      },
    })
    this.#joins = new JoinRequests({
      key,
      name,
      keyring,
      now,
      cloud: this.#cloud,
      ask,
    })
    this.#relay = new RelayLink({
      key,
      cloud: this.#cloud,
      channels,
      changed,
      expelled,
      hear: () => {
        this.#readAll().catch(() => undefined)
      },
    })
    void this.#keepUp()
  }

  status(): Answer {
    const joinRequests = this.#joins.waiting
    const asking = this.#joins.own
    return {
      connection: this.#relay.state,
      ...(joinRequests.length > 0 && { joinRequests }),
      ...(asking && { asking }),
    }
  }

  /** Whether the keyring has struck this computer's key. */
  async isRemoved(): Promise<boolean> {
    await this.#readKeyring()
    return this.#host.keyring.isRemoved(this.#host.key.fingerprint)
  }

  async answer(command: EnvironmentCommand): Promise<Answer> {
    type Respond = (command: EnvironmentCommand) => ReturnType<Answers['ticket']>
    return (await (this.#answers[command.type] as Respond)(command)) ?? {}
  }

  close(): void {
    this.#stopping.abort()
    this.#relay.close()
  }

  readonly #answers: Answers = {
    status: () => undefined,
    'pairing-code': () => ({ pairing: this.pairing.newCode() }),
    'sign-removal': async ({ fingerprints }) => {
      const removal = await this.#host.keyring.signRemoval(fingerprints)
      return removal && { removal }
    },
    'allow-join': async ({ requestId, code }) => {
      await this.#joins.allow(requestId, code)
      await this.#readKeyring()
    },
    'deny-join': ({ requestId }) => this.#joins.deny(requestId),
    'request-join': async () => {
      await soon(this.#joins.request())
      void this.#awaitAnswer()
    },
    'admit-window': ({ publicKey }) => this.#admitWindow(publicKey),
    ticket: async ({ environmentId }) => ({
      ticket: await soon(this.#host.ask('clientTicket', { environmentId })),
    }),
    'agent-session': () => {
      throw new Refusal('This version of the local Zarvo service runs no agents.')
    },
  }

  /** By it, people see the keys of this computer and its windows as one device. */
  get #deviceId(): string | undefined {
    return this.#host.context.use(openAccount).person()?.deviceId
  }

  async #admitWindow(publicKey: string): Promise<void> {
    const { name } = this.#host
    const fingerprint = fingerprintOf(publicKey)
    if (this.#host.keyring.trusted.has(fingerprint)) return
    if (!this.#host.keyring.isMember) throw new Refusal('This computer is not in your keyring yet.')
    if (this.#host.keyring.isRemoved(fingerprint)) {
      throw new Refusal('This window was removed from your devices.')
    }
    const admission = {
      key: publicKey,
      role: 'device',
      label: name,
      deviceId: this.#deviceId,
    } as const
    await this.#cloud('addRecord', { record: await this.#host.keyring.admit(admission) })
    await this.#readKeyring()
  }

  async #keepUp(): Promise<void> {
    const { signal } = this.#stopping
    while (!signal.aborted) {
      await this.#readAll().catch(() => undefined)
      await wait(HOUR, signal)
    }
  }

  /** The answer may come while there is no relay to bring news of it. */
  async #awaitAnswer(): Promise<void> {
    const { signal } = this.#stopping
    while (!signal.aborted && this.#joins.own?.state === 'pending') {
      await wait(ASKING, signal)
      await this.#readAll().catch(() => undefined)
    }
  }

  async #readAll(): Promise<void> {
    await this.#readKeyring()
    await this.#joins.read()
    this.#host.changed()
  }

  async #readKeyring(): Promise<void> {
    const { name, changed } = this.#host
    let listing = await this.#cloud('keyring')
    this.#host.keyring.take(listing, this.#joins.hasAsked)
    if (this.#host.keyring.listed.size === 0) {
      // Nobody is in it: it begins with this computer, unless another one was faster.
      const record = await this.#host.keyring.begin(name, this.#deviceId)
      await this.#cloud('addRecord', { record })
      listing = await this.#cloud('keyring')
      if (this.#host.keyring.join(this.#host.key.fingerprint, [record]))
        this.#host.keyring.take(listing)
    }
    changed()
  }
}

/** A person waits for this. */
async function soon<Answer>(answer: Promise<Answer>): Promise<Answer> {
  const late = new AbortController()
  try {
    return await Promise.race([
      answer,
      wait(CLOUD_PATIENCE, late.signal).then((): never => {
        throw unreachable()
      }),
    ])
  } catch (failure) {
    throw failure instanceof Refusal ? failure : unreachable(failure)
  } finally {
    late.abort()
  }
}

function fingerprintOf(publicKey: string): string {
  try {
    return keyFingerprint(publicKeyFrom(publicKey))
  } catch (failure) {
    if (failure instanceof SyncCoreError) throw new Refusal('This is no key of a window.')
    throw failure
  }
}
