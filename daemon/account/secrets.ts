/** What proves the signed-in person and this device to the cloud, as the vault keeps it. */

import type { Context } from '../base/context.ts'
import { openVault } from '../vault/index.ts'
import type { Secrets } from './cloud.ts'
import { openAccount } from './index.ts'

export const SESSION = 'zarvo-session'
/** The credentials of this device, by the user: it is taken back when they sign in again. */
export const CREDENTIALS = 'sync-device'

export function credentialsIn(context: Context): Record<string, string> {
  return JSON.parse(context.use(openVault).secret(CREDENTIALS) ?? '{}')
}

/** Nothing while nobody is signed in. */
export function presentSecrets(context: Context): Secrets | undefined {
  const signedIn = context.use(openAccount).read()
  const session = signedIn && context.use(openVault).secret(SESSION)
  if (session === undefined) return undefined
  return { session, device: credentialsIn(context)[signedIn?.profile.userId ?? ''] }
}
