/**
 * Who is signed in on this device, as every process of the service may ask. The account's requests
 * are answered by the part that lives in the host.
 */

import type { EnvironmentMethods } from '@zarvo/contracts/cloud/environments'
import type { AccountProfile } from '@zarvo/contracts/daemon/account'
import type {
  EnvironmentAccess,
  EnvironmentCommand,
} from '@zarvo/contracts/daemon/environment-access'
import type { SignedRecord } from '@zarvo/contracts/relay'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'
import { openSignals } from '../signals/index.ts'

export { CloudRefusal, readJson } from './cloud.ts'
export type { CloudPlace } from './cloud-place.ts'
export type { Cloud, Secrets } from './cloud.ts'
export type { ContentSync, DeviceDescription } from './membership.ts'

/** Runs one of the cloud's methods about the account's environments, as this device of the person. */
export type AskEnvironments = <Method extends keyof EnvironmentMethods>(
  method: Method,
  ...argument: Parameters<EnvironmentMethods[Method]>
) => ReturnType<EnvironmentMethods[Method]>

/** What this computer is to the account's other devices. */
export interface OwnEnvironment {
  /** Hears who is signed in from now on. `isNew` tells that the person has just signed in. */
  follow(ask: AskEnvironments | undefined, isNew: boolean): void
  answer(command: EnvironmentCommand): Promise<EnvironmentAccess>
  /** Signs the keys of a device out of the keyring; nothing where this computer cannot. */
  signRemovalOf(deviceId: string): Promise<SignedRecord | undefined>
}

/** The person as content and other devices know them. */
export interface Person {
  accountId: string
  deviceId: string
  /** The account's personal store. */
  storeId: string
}

export interface SignedIn extends Person {
  profile: AccountProfile
  /** Another device has removed this one from the account. */
  isRemoved: boolean
}

/** The account that this device belongs to; whatever changes it tells everyone. */
export interface Account {
  person(): Person | undefined
  read(): SignedIn | undefined
  enter(person: Person, profile: AccountProfile): void
  keepProfile(profile: AccountProfile): void
  markRemoved(): void
  leave(): void
}

export function openAccount(context: Context): Account {
  const state = context.use(openState)
  const signals = context.use(openSignals)

  const change = (sql: string, ...values: string[]) => {
    if (state.run(sql, ...values) > 0) signals.raise('account')
  }

  return {
    person: () => state.get<Person>('SELECT accountId, deviceId, storeId FROM account'),
    read() {
      const row = state.get<Person & { profile: string; isRemoved: number }>(
        'SELECT accountId, deviceId, storeId, profile, isRemoved FROM account',
      )
      return row && { ...row, profile: JSON.parse(row.profile), isRemoved: row.isRemoved === 1 }
    },
    enter({ accountId, deviceId, storeId }, profile) {
      change(
        'INSERT OR REPLACE INTO account VALUES (1, ?, ?, ?, ?, 0)',
        accountId,
        deviceId,
        storeId,
        JSON.stringify(profile),
      )
    },
    keepProfile(profile) {
      const text = JSON.stringify(profile)
      change('UPDATE account SET profile = ? WHERE profile <> ?', text, text)
    },
    markRemoved: () => change('UPDATE account SET isRemoved = 1 WHERE isRemoved = 0'),
    leave: () => change('DELETE FROM account'),
  }
}
