/**
 * Secrets that prove who calls: sessions, device credentials, mailed links. Each is told once, to
 * its owner. The cloud keeps and looks up the digest alone, so neither its file nor the time that a
 * look-up takes tells anything about a secret.
 */

import { randomBytes } from 'node:crypto'

export function newSecret(): string {
  return randomBytes(32).toString('base64url')
}
