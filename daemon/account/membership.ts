/**
 * This device's part in an account: the one road in, whichever way the person signed in, and the one
 * out. Secrets lie in the vault; whose account it is stands where every process can read it.
 */

import { Queue } from '@zarvo/basics/queue'
import { Refusal } from '@zarvo/basics/refusal'
import type { DevicePlatform } from '@zarvo/contracts/cloud/devices'
import type { AccountProfile, SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { Context } from '../base/context.ts'
import { deviceValue, keepDeviceValue, openState } from '../base/state.ts'
import { openVault } from '../vault/index.ts'
import type { Cloud, Secrets } from './cloud.ts'
import { openAccount, type Person, type SignedIn } from './index.ts'
import { ENDED, openPendingSignOuts } from './pending-sign-outs.ts'
import { CREDENTIALS, credentialsIn, presentSecrets, SESSION } from './secrets.ts'

/** What the cloud answers to whoever has proved who they are. */
export interface Admission {
  session: string
  profile: AccountProfile
}

/** How this computer shows in the list of the account's devices. */
export interface DeviceDescription {
  name: string
  platform: DevicePlatform
}

/** What keeps the content on this device and the account's other devices equal. */
export interface ContentSync {
  /** Makes the account's content ready here, before anybody asks for it. */
  prepare(person: Person): void
  answer(command: SyncCommand, signedIn: SignedIn): Promise<SyncStatus>
  /** The cloud told of a change in a store; without one, any may have changed. */
  hear(change?: object): void
  /**
   * Erases this device's copies before the person leaves. Refused while changes have not reached the
   * cloud, unless they are to be kept beside.
   */
  leave(discardUnsent: boolean): Promise<void>
}

interface Registration {
  deviceId: string
  credential: string
}

export interface Membership {
  secrets(): Secrets | undefined
  enter(admission: Admission): Promise<void>
  /** Ends a session that nobody wants any more. */
  decline(admission: Admission): void
  /** Signs out here at once; the cloud hears of it as soon as it can be reached. */
  leave(): Promise<void>
  /** The cloud no longer takes the session: the person signs in again and goes on where they were. */
  park(): void
  close(): void
}

export function openMembership(
  context: Context,
  cloud: Cloud,
  device: DeviceDescription,
  sync: Pick<ContentSync, 'prepare'>,
): Membership {
  keepToOneCloud(context)
  const account = context.use(openAccount)
  const vault = context.use(openVault)
  const signOuts = openPendingSignOuts(context, cloud)
  /** What changes the account happens one after the other. */
  const turns = new Queue()

  const credentials = () => credentialsIn(context)
  const secrets = () => presentSecrets(context)

  /** Joins as the device that this was before, so that the account does not list it twice. */
  async function register(session: string, userId: string): Promise<Registration> {
    const { [userId]: kept } = credentials()
    const registration =
      (kept && (await resume(session, kept))) ||
      (await cloud.call<Registration>('registerDevice', { session }, device))
    const all = { ...credentials(), [userId]: registration.credential }
    vault.keep(CREDENTIALS, JSON.stringify(all), device.name)
    return registration
  }

  /** Nothing when the account does not know the device any more. */
  async function resume(session: string, credential: string): Promise<Registration | undefined> {
    try {
      return await cloud.call<Registration>('resumeDevice', { session }, { credential })
    } catch (failure) {
      if (failure instanceof Refusal) return undefined
      throw failure
    }
  }

  async function join({ session, profile }: Admission): Promise<void> {
    const { deviceId, credential } = await register(session, profile.userId)
    const secrets = { session, device: credential }
    const { storeId } = await cloud.call<{ storeId: string }>('ensurePersonalStore', secrets)
    const [own] = await cloud.ask<{ id: string }[]>('/api/accounts', { secrets })
    if (!own) throw new Error('The cloud has no account for its own session.')
    const person = { accountId: own.id, deviceId, storeId }
    sync.prepare(person)
    // In this order a service that is killed never finds one person's account with another's session.
    vault.drop(SESSION)
    account.enter(person, profile)
    vault.keep(SESSION, session, profile.email)
  }

  function park() {
    account.leave()
    vault.drop(SESSION)
  }

  // A service that was killed may have left somebody in without a session, or with one they have left.
  const present = secrets()
  if (!present || signOuts.has(present.session)) park()

  return {
    secrets,
    enter: (admission) =>
      turns.run(async () => {
        const replaced = secrets()
        try {
          await join(admission)
          if (replaced) signOuts.add(replaced)
        } catch (failure) {
          const { session, profile } = admission
          // Somebody who was signed in already stays so, with the device.
          const stays = account.read()?.profile.userId === profile.userId
          signOuts.add({ session, device: stays ? undefined : credentials()[profile.userId] })
          throw failure
        }
      }),
    leave: () =>
      turns.run(async () => {
        const left = secrets()
        // Noted first: a session that the person has left must not outlive a killed service.
        if (left) signOuts.add(left)
        park()
      }),
    decline: ({ session }) => signOuts.add({ session }),
    park,
    close: () => signOuts.close(),
  }
}

/**
 * No cloud is ever shown what proves the person to another one: when a setting names a new cloud,
 * they sign in there. The cloud on this computer needs no name, and its port may change.
 */
function keepToOneCloud(context: Context): void {
  const { ZARVO_CLOUD_URL: present = '' } = context.system.environment
  const state = context.use(openState)
  if ((deviceValue(state, 'cloud') ?? '') === present) return
  context.use(openAccount).leave()
  const vault = context.use(openVault)
  for (const name of [SESSION, CREDENTIALS, ENDED]) vault.drop(name)
  keepDeviceValue(state, 'cloud', present)
}
