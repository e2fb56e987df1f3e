/** The key by which other devices know this computer. It never leaves the vault. */

import { createPrivateKey, createPublicKey, generateKeyPairSync, sign } from 'node:crypto'
import { enrolmentRequest, keyFingerprint, type Sign, toBase64url } from '@zarvo/sync-core'
import type { Context } from '../base/context.ts'
import { environmentId, openState } from '../base/state.ts'
import { openVault } from '../vault/index.ts'

/** The vault's item. */
const ITEM = 'environment'

export interface EnvironmentKey {
  environmentId: string
  publicKey: Uint8Array
  /** The public key as records name it. */
  text: string
  fingerprint: string
  sign: Sign
  /** Shows the cloud that this computer holds the key. */
  signEnrolment(accountId: string, at: number): Promise<string>
}

/** The key is made once. `name` is what the vault shows for it. */
export function environmentKey(context: Context, name: string): EnvironmentKey {
  return read(context) ?? renewKey(context, name)
}

/** Takes the place of a key that was removed from the keyring, which never takes it back. */
export function renewKey(context: Context, name: string): EnvironmentKey {
  const { privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const text = privateKey.export({ type: 'pkcs8', format: 'der' }).toString('base64')
  context.use(openVault).keep(ITEM, text, name)
  return keyIn(context, text)
}

function read(context: Context): EnvironmentKey | undefined {
  const text = context.use(openVault).secret(ITEM)
  return text === undefined ? undefined : keyIn(context, text)
}

function keyIn(context: Context, text: string): EnvironmentKey {
  const key = createPrivateKey({ key: Buffer.from(text, 'base64'), type: 'pkcs8', format: 'der' })
  const { x = '', y = '' } = createPublicKey(key).export({ format: 'jwk' })
  const point = [Buffer.of(4), Buffer.from(x, 'base64url'), Buffer.from(y, 'base64url')]
  const publicKey = new Uint8Array(Buffer.concat(point))
  const id = environmentId(context.use(openState))
  const use: Sign = async (message) => sign('sha256', message, { key, dsaEncoding: 'ieee-p1363' })
  return {
    environmentId: id,
    publicKey,
    text: toBase64url(publicKey),
    fingerprint: keyFingerprint(publicKey),
    sign: use,
    signEnrolment: async (accountId, at) =>
      toBase64url(await use(enrolmentRequest(id, accountId, at))),
  }
}
