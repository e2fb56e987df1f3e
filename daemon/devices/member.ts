/** This computer in the account that it is enrolled with: what it does there for its person. */

import { wait } from '@zarvo/basics/node/wait'
import { Refusal } from '@zarvo/basics/refusal'
import { Pauses } from '@zarvo/basics/pauses'
import { HOUR } from '@zarvo/basics/time'
import type {
  EnvironmentAccess,
  EnvironmentCommand,
} from '@zarvo/contracts/daemon/environment-access'
import { keyFingerprint, publicKeyFrom, SyncCoreError } from '@zarvo/sync-core'
import { type AskEnvironments, openAccount } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { within } from '../base/within.ts'
import type { Channels } from './channels.ts'
import { type AskCloud, CLOUD_PATIENCE, unreachable } from './cloud-link.ts'
import { JoinRequests } from './join-requests.ts'
import type { EnvironmentKey } from './key.ts'
import type { Keyring } from './keyring.ts'
import { Pairing } from './pairing.ts'
import { RelayLink } from './relay-link.ts'

export interface MemberHost {
  context: Context
  key: EnvironmentKey
  name: string
  keyring: Keyring
  cloud: AskCloud
  ask: AskEnvironments
  channels: Channels
  /**
   * Member calls this after each successful reading of the keyring, even when nothing differs, so
   * a call is no proof of a change.
   */
  changed(): void
  expelled(): void
}

/** How often a request of this computer's own is looked at. */
const ASKING = 5000

/**
 * Partial, because a command fills in no more than its own part.
 */
type Answer = Partial<EnvironmentAccess>

/**
 * Mapped over the command types, so a new command does not type-check until #answers handles it.
 */
type Answers = {
  [Type in EnvironmentCommand['type']]: (
    command: EnvironmentCommand & { type: Type },
  ) => Promise<Answer | void> | Answer | void
}

export class Member {
  readonly pairing: Pairing
  readonly #host: MemberHost
  readonly #joins: JoinRequests
  readonly #relay: RelayLink
  /**
   * Ends both loops, #keepUp and #awaitAnswer.
   */
  readonly #stopping = new AbortController()
  /** An own request is being looked at. */
  #isAsking = false

  constructor(host: MemberHost) {
    const { context, key, name, keyring, cloud, ask, channels, changed, expelled } = host
    const { now } = context.system
    this.#host = host
    this.pairing = new Pairing({
      key,
      name,
      keyring,
      now,
      // Pairing awaits both steps. If the cloud takes no record or the reading after it fails, the
      // failure goes back to Pairing, which makes its code usable again.
      publish: async (record) => {
        await this.#host.cloud('addRecord', { record })
        await this.#readKeyring()
      },
      joined: changed,
    })
    this.#joins = new JoinRequests({
      key,
      name,
      keyring,
      now,
      cloud,
      ask,
    })
    this.#relay = new RelayLink({
      key,
      cloud,
      channels,
      changed,
      expelled,
      // The relay link calls this from a socket event where nobody awaits it, so a failure is
      // dropped here instead of becoming an unhandled rejection. #keepUp reads again on its own
      // schedule.
      hear: () => {
        this.#readAll().catch(() => undefined)
      },
    })
    void this.#keepUp()
  }

  /**
   * Fields without content are left out: with no requests waiting and none of its own, the answer
   * holds just the connection.
   */
  status(): Answer {
    const joinRequests = this.#joins.waiting
    const asking = this.#joins.own
    return {
      connection: this.#relay.state,
      ...(joinRequests.length > 0 && { joinRequests }),
      ...(asking && { asking }),
    }
  }

  /**
   * The cast is needed because TypeScript cannot tie the handler found by type to the command of
   * that same type. A handler that returns nothing, such as status, is answered with an empty
   * object.
   */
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
      // #awaitAnswer sets the flag before its first pause, so a second request made meanwhile
      // starts no second loop.
      if (!this.#isAsking) void this.#awaitAnswer()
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

  /**
   * The order matters: a window that is trusted already returns first, so asking twice adds no
   * second record. Membership and removal are checked before the keyring signs anything, and the
   * reading at the end takes in what the cloud now holds.
   */
  async #admitWindow(publicKey: string): Promise<void> {
    const { name, keyring, cloud } = this.#host
    const fingerprint = fingerprintOf(publicKey)
    if (keyring.trusted.has(fingerprint)) return
    if (!keyring.isMember) throw new Refusal('This computer is not in your keyring yet.')
    if (keyring.isRemoved(fingerprint)) {
      throw new Refusal('This window was removed from your devices.')
    }
    const admission = {
      key: publicKey,
      role: 'device',
      label: name,
      deviceId: this.#deviceId,
    } as const
    await cloud('addRecord', { record: await keyring.admit(admission) })
    await this.#readKeyring()
  }

  /** Without news: now, every hour, and soon again while the cloud is away. */
  async #keepUp(): Promise<void> {
    const { signal } = this.#stopping
    const pauses = new Pauses(5000, HOUR)
    while (!signal.aborted) {
      // Both outcomes become a boolean, so a failed reading cannot end this loop. Failures wait
      // from 5 seconds up to an hour; one success resets that and waits the full hour.
      const isRead = await this.#readAll().then(
        () => true,
        () => false,
      )
      if (isRead) pauses.reset()
      await wait(isRead ? HOUR : pauses.next(), signal)
    }
  }

  /** The answer may come while there is no relay to bring news of it. */
  async #awaitAnswer(): Promise<void> {
    const { signal } = this.#stopping
    this.#isAsking = true
    // Pauses before it reads, as the request was only just made. A failed reading leaves the state
    // pending, so the next try follows 5 seconds later; the loop ends once the request is gone or
    // has another state.
    while (!signal.aborted && this.#joins.own?.state === 'pending') {
      await wait(ASKING, signal)
      await this.#readAll().catch(() => undefined)
    }
    this.#isAsking = false
  }

  /**
   * If the keyring cannot be read, the join requests are not read either, and the caller gets the
   * failure.
   */
  async #readAll(): Promise<void> {
    await this.#readKeyring()
    await this.#joins.read()
    this.#host.changed()
  }

  async #readKeyring(): Promise<void> {
    const { name, key, keyring, cloud, changed } = this.#host
    keyring.take(await cloud('keyring'), this.#joins.hasAsked)
    if (keyring.isOver) {
      // Nobody is in it: it begins with this computer, unless another one is faster.
      const record = await keyring.begin(name, this.#deviceId)
      // The keyring is read back after the record is added, so that this computer joins on what
      // the cloud holds by then, not on its own record alone.
      await cloud('addRecord', { record })
      keyring.take(await cloud('keyring'))
      keyring.join(key.fingerprint)
    }
    changed()
  }
}

/** A person waits for this. */
async function soon<Answer>(answer: Promise<Answer>): Promise<Answer> {
  // What is timed is only whether the answer arrives; its value is taken from the settled promise
  // afterwards. Running out of time does not cancel the work behind it.
  try {
    const isInTime = await within(
      CLOUD_PATIENCE,
      answer.then(() => undefined),
    )
    if (isInTime) return await answer
  } catch (failure) {
    // A Refusal already has words for the person and passes unchanged; other failures are told as
    // an unreachable cloud.
    throw failure instanceof Refusal ? failure : unreachable(failure)
  }
  throw unreachable()
}

/**
 * Only a key that cannot be read becomes a refusal; other failures keep their own kind.
 */
function fingerprintOf(publicKey: string): string {
  try {
    return keyFingerprint(publicKeyFrom(publicKey))
  } catch (failure) {
    if (failure instanceof SyncCoreError) throw new Refusal('This is no key of a window.')
    throw failure
  }
}
