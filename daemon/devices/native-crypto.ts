/** Node's own ciphers for the frames of channels: this thread also carries keys to terminals. */

import { createCipheriv, createDecipheriv } from 'node:crypto'
import type { FrameCrypto } from '@zarvo/sync-core'

const ALGORITHM = 'aes-256-gcm'
const TAG_BYTES = 16

export const nativeCrypto: FrameCrypto = {
  seal(key, nonce, binding, message) {
    const cipher = createCipheriv(ALGORITHM, key, nonce).setAAD(binding)
    // The tag exists only after final() and goes last: a message of 100 bytes becomes 116.
    return Buffer.concat([cipher.update(message), cipher.final(), cipher.getAuthTag()])
  },
  open(key, nonce, binding, sealed) {
    const end = sealed.byteLength - TAG_BYTES
    const decipher = createDecipheriv(ALGORITHM, key, nonce, { authTagLength: TAG_BYTES })
    decipher.setAAD(binding).setAuthTag(sealed.subarray(end))
    // final() throws if key, nonce, binding or tag do not match, so the text decrypted by update()
    // is not returned unverified.
    return Buffer.concat([decipher.update(sealed.subarray(0, end)), decipher.final()])
  },
}
