/**
 * The vault as windows see it: what is in it and who uses it. A value that is typed travels to the
 * service once, and none ever comes back.
 */

import { fieldsOf, type JsonObject, onlyKeys } from '@zarvo/basics/json'
import { hasUnits, isBlank } from '@zarvo/basics/text'

/** The kinds of items. The first two are all that people add themselves. */
export const VAULT_ITEM_TYPES = [
  'secret',
  'login',
  'oauth-provider',
  'oauth-grant',
  'zarvo-session',
  'sync-device',
  'environment',
  'retired',
] as const
export type VaultItemType = (typeof VAULT_ITEM_TYPES)[number]

export const MAX_VAULT_LABEL = 80
const MAX_VALUE = 100_000

export interface VaultItem {
  id: string
  type: VaultItemType
  label: string
  usedBy: { label: string }[]
  addedAt?: string
  lastUsedAt?: string
  lastRefreshedAt?: string
  deviceOnly: boolean
  /** The programs of this computer that the key can be lent to, and whether it is. */
  grants?: { target: string; granted: boolean }[]
}

/** What protects the key that the items are encrypted with. */
export type VaultProtection = { kind: 'keychain'; name: string } | { kind: 'file' }

export type VaultValue =
  | { type: 'secret'; value: string }
  | { type: 'login'; username: string; password: string }

export type VaultCommand =
  | { type: 'list' }
  | { type: 'create'; label: string; value: VaultValue }
  | { type: 'replace'; id: string; value: VaultValue }
  | { type: 'rename'; id: string; label: string }
  | { type: 'remove'; id: string }
  | { type: 'grant'; id: string; target: string; granted: boolean }

/** Every command is answered with all there is. */
export interface VaultAnswer {
  items: VaultItem[]
  protection: VaultProtection
}

export function parseVaultCommand(value: unknown): VaultCommand {
  const command = fieldsOf(value)
  const { type, id, target, granted } = command
  const has = (...keys: string[]) => onlyKeys(command, ['type', ...keys])
  if (type === 'list' && has()) return { type }
  if (type === 'create' && has('label', 'value')) {
    return { type, label: labelOf(command), value: valueOf(command.value) }
  }
  if (hasUnits(id, 1, 200)) {
    if (type === 'replace' && has('id', 'value')) return { type, id, value: valueOf(command.value) }
    if (type === 'rename' && has('id', 'label')) return { type, id, label: labelOf(command) }
    if (type === 'remove' && has('id')) return { type, id }
    const isGrant = hasUnits(target, 1, 80) && typeof granted === 'boolean'
    if (type === 'grant' && has('id', 'target', 'granted') && isGrant) {
      return { type, id, target, granted }
    }
  }
  throw new Error('Invalid vault command.')
}

function labelOf({ label }: JsonObject): string {
  const name = typeof label === 'string' ? label.trim() : ''
  if (hasUnits(name, 1, MAX_VAULT_LABEL)) return name
  throw new Error('A vault item has a name of 1 to 80 characters.')
}

function valueOf(given: unknown): VaultValue {
  const fields = fieldsOf(given)
  const { type, value, username, password } = fields
  const isValue = (text: unknown): text is string => hasUnits(text, 1, MAX_VALUE) && !isBlank(text)
  if (type === 'secret' && onlyKeys(fields, ['type', 'value']) && isValue(value)) {
    // They come along when a key is copied, and no key has any.
    return { type, value: value.replace(/^[\r\n]+|[\r\n]+$/g, '') }
  }
  const isLogin = type === 'login' && onlyKeys(fields, ['type', 'username', 'password'])
  if (isLogin && isValue(username) && isValue(password)) return { type, username, password }
  throw new Error('Enter what the vault is to keep.')
}
