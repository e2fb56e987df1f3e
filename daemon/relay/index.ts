/**
 * The relay on this computer, beside its own cloud. With a setting that names a relay elsewhere, that
 * one is used.
 */

import { randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { CloudOptions } from '@zarvo/cloud'
import type { Context } from '../base/context.ts'
import { openVault } from '../vault/index.ts'

/** What cloud and relay sign for each other with. */
const SECRET = 'relay'

export const relayPortFile = ({ system }: Context) => join(system.folder.run, 'relay-port')

/** Drawn once, by the thread of the host that starts the others. */
export function drawRelaySecret(context: Context): string {
  const vault = context.use(openVault)
  const known = vault.secret(SECRET)
  if (known !== undefined) return known
  const secret = randomBytes(32).toString('hex')
  vault.keep(SECRET, secret)
  return secret
}

/** The relay that this computer's cloud sends devices to. */
export function relayOfCloud(context: Context): CloudOptions['relay'] {
  const { ZARVO_RELAY_URL: elsewhere, ZARVO_RELAY_SECRET: shared } = context.system.environment
  if (elsewhere) return shared ? { address: () => elsewhere, secret: shared } : undefined
  const secret = context.use(openVault).secret(SECRET)
  if (secret === undefined) return undefined
  return {
    secret,
    address() {
      const port = portIn(relayPortFile(context))
      return port === undefined ? undefined : `http://127.0.0.1:${port}`
    },
  }
}

function portIn(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8').trim()
  } catch {
    // It has not started yet.
    return undefined
  }
}
