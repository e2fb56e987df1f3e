/**
 * The vault keeps the secrets that the service uses for the person: the session of their account, and
 * the keys and passwords that connections and plugins use by reference. Only modules of the service
 * ever get a value.
 */

import { randomUUID } from 'node:crypto'
import { Refusal } from '@zarvo/basics/refusal'
import { isOneOf } from '@zarvo/basics/values'
import { MINUTE } from '@zarvo/basics/time'
import {
  VAULT_ITEM_TYPES,
  type VaultItem,
  type VaultItemType,
  type VaultValue,
} from '@zarvo/contracts/daemon/vault'
import { type Migration, openDatabase } from '@zarvo/sqlite/database'
import type { Context } from '../base/context.ts'
import { fetchedKey } from './keychain.ts'
import { openSealing, type Sealing } from './sealing.ts'

/** Shows the cloud on this computer that a sign-up comes from the service beside it. */
export const SIGN_UP_KEY = 'cloud-sign-up'

/** Of what the service keeps for itself, and shows nobody. */
const OWN = 'service'

/** Items of which there is one, named by its type. They end with what they are for. */
const SINGLE: readonly VaultItemType[] = ['zarvo-session', 'sync-device', 'environment']

/** How exactly it is told when an item was last used. */
const USE = MINUTE

/** Who uses an item. */
export interface VaultUser {
  kind: string
  id: string
  label: string
}

export interface Vault {
  /** The value, or nothing when there is none that this device can read. */
  secret(name: string, user?: VaultUser): string | undefined
  /** Keeps a value of the service itself, or one of a single item, under the name that people see. */
  keep(name: string, value: string, label?: string): void
  drop(name: string): void
  /** What people see, in the order in which it was added. */
  items(): VaultItem[]
  create(label: string, value: VaultValue): void
  replace(id: string, value: VaultValue): void
  rename(id: string, label: string): void
  remove(id: string): void
  close(): void
}

interface Row {
  id: string
  type: string
  label: string
  value: Uint8Array
  addedAt: string
  lastUsedAt: string | null
  lastRefreshedAt: string | null
}

function format({ seal, unseal }: Sealing, now: () => Date): Migration[] {
  return [
    'CREATE TABLE items (name TEXT PRIMARY KEY, value BLOB NOT NULL) STRICT;',
    (database) => {
      const before = database.all<{ name: string; value: Uint8Array }>('SELECT * FROM items')
      database.exec(
        `DROP TABLE items;
         CREATE TABLE items (
           position INTEGER PRIMARY KEY,
           id TEXT NOT NULL UNIQUE,
           type TEXT NOT NULL,
           label TEXT NOT NULL,
           value BLOB NOT NULL,
           addedAt TEXT NOT NULL,
           lastUsedAt TEXT,
           lastRefreshedAt TEXT
         ) STRICT;
         CREATE TABLE uses (
           item TEXT NOT NULL REFERENCES items (id) ON DELETE CASCADE,
           kind TEXT NOT NULL,
           user TEXT NOT NULL,
           label TEXT NOT NULL,
           PRIMARY KEY (item, kind, user)
         ) STRICT;`,
      )
      for (const { name, value } of before) {
        // That name is a kind of item by now.
        const id = name === 'retired' ? 'ended-sessions' : name
        const type = typeOf(id)
        const plain = unseal(name, value)
        database.run(
          `INSERT INTO items (id, type, label, value, addedAt) VALUES (?, ?, 'Zarvo', ?, ?)`,
          id,
          type,
          plain === undefined ? value : seal(ownerOf({ id, type }), plain),
          now().toISOString(),
        )
      }
    },
  ]
}

export function openVault(context: Context): Vault {
  const { folder, log, now } = context.system
  const sealing = openSealing(folder.vaultKey, fetchedKey())
  const database = openDatabase(folder.vault, format(sealing, now))

  const find = (id: string) => database.get<Row>('SELECT * FROM items WHERE id = ?', id)

  function put(item: { id: string; type: string; label: string }, value: string) {
    // One process after the other, or two would each draw a key.
    database.write(() => {
      const time = now().toISOString()
      database.run(
        `INSERT INTO items (id, type, label, value, addedAt) VALUES (?, ?, ?, ?, ?)
         ON CONFLICT (id) DO UPDATE SET
           label = excluded.label, value = excluded.value, lastRefreshedAt = excluded.addedAt`,
        item.id,
        item.type,
        item.label,
        sealing.seal(ownerOf(item), value),
        time,
      )
    })
  }

  function noteUse({ id, type, lastUsedAt }: Row, user?: VaultUser) {
    if (type === OWN) return
    if (user) {
      database.run(
        `INSERT INTO uses VALUES (?, ?, ?, ?)
         ON CONFLICT (item, kind, user) DO UPDATE SET label = excluded.label
         WHERE label <> excluded.label`,
        id,
        user.kind,
        user.id,
        user.label,
      )
    }
    const time = now()
    if (lastUsedAt !== null && time.getTime() - Date.parse(lastUsedAt) < USE) return
    database.run('UPDATE items SET lastUsedAt = ? WHERE id = ?', time.toISOString(), id)
  }

  /** An item that the person may change; what they add themselves is all that has a value to replace. */
  function changeable(id: string): Row {
    const item = find(id)
    if (!item || item.type === OWN) throw new Refusal('This item is not in the vault any more.')
    return item
  }

  return {
    secret(name, user) {
      const item = find(name)
      if (!item) return undefined
      const value = sealing.unseal(ownerOf(item), item.value)
      if (value === undefined) log.note(`The vault holds “${name}” under another key.`)
      else noteUse(item, user)
      return value
    },
    keep(name, value, label) {
      put({ id: name, type: typeOf(name), label: label ?? find(name)?.label ?? 'Zarvo' }, value)
    },
    drop(name) {
      database.run('DELETE FROM items WHERE id = ?', name)
    },
    items() {
      const uses = database.all<{ item: string; label: string }>(
        'SELECT * FROM uses ORDER BY label',
      )
      return database
        .all<Row>('SELECT * FROM items WHERE type <> ? ORDER BY position', OWN)
        .map(({ id, type, label, addedAt, lastUsedAt, lastRefreshedAt }) => ({
          id,
          type: type as VaultItemType,
          label,
          usedBy: uses.filter(({ item }) => item === id).map((use) => ({ label: use.label })),
          addedAt,
          ...(lastUsedAt !== null && { lastUsedAt }),
          ...(lastRefreshedAt !== null && { lastRefreshedAt }),
          deviceOnly: isOneOf(SINGLE, type),
        }))
    },
    create: (label, value) => put({ id: randomUUID(), type: value.type, label }, textOf(value)),
    replace(id, value) {
      const item = changeable(id)
      if (item.type !== value.type) throw new Refusal('This item keeps another kind of value.')
      put(item, textOf(value))
    },
    rename(id, label) {
      changeable(id)
      database.run('UPDATE items SET label = ? WHERE id = ?', label, id)
    },
    remove(id) {
      const { type } = changeable(id)
      if (isOneOf(SINGLE, type)) {
        throw new Refusal('Sign out to remove what your account uses on this device.')
      }
      database.run('DELETE FROM items WHERE id = ?', id)
    },
    close: () => database.close(),
  }
}

function typeOf(id: string): string {
  return isOneOf(VAULT_ITEM_TYPES, id) ? id : OWN
}

function ownerOf({ id, type }: { id: string; type: string }): string {
  return JSON.stringify([type, id])
}

/** A login is one value, read as JSON by whoever uses it. */
function textOf(value: VaultValue): string {
  if (value.type === 'secret') return value.value
  return JSON.stringify({ username: value.username, password: value.password })
}
