/** Keys that ask the account's paired devices to let them into the keyring. */

import { randomUUID } from 'node:crypto'
import { MINUTE } from '@zarvo/basics/time'
import type { JoinRequest, JoinState } from '@zarvo/contracts/cloud/environments'
import type { SignedRecord } from '@zarvo/contracts/relay'
import type { Database } from '@zarvo/sqlite/database'
import { readKeyringRecord } from '@zarvo/sync-core'
import { CallRefusal } from '../base/refusal.ts'
import { Keyring } from './keyring.ts'

/** How long the person has to answer. */
const LIFE = 10 * MINUTE

/**
 * A request as stored. The state may still say waiting after its time is up; read works out the
 * rest.
 */
interface Row {
  id: string
  accountId: string
  deviceId: string
  environmentId: string | null
  publicKey: string
  label: string
  state: JoinState['state']
  createdAt: number
}

export interface AskedJoin {
  accountId: string
  deviceId: string
  environmentId?: string
  publicKey: string
  label: string
}

/**
 * The device is kept beside what clients see, because admit compares it with the record.
 */
type Request = JoinRequest & JoinState & { deviceId: string }

/**
 * The aliases turn the columns into the fields of Row; each query adds its own WHERE.
 */
const ROWS = `SELECT id, account_id AS accountId, device_id AS deviceId,
  environment_id AS environmentId, public_key AS publicKey, label, state, created_at AS createdAt
  FROM join_requests`

/**
 * Leaves out the key, label and device, for an answer that needs the state alone.
 */
export function joinState({ id, state, expiresAt }: JoinState): JoinState {
  return { id, state, expiresAt }
}

/**
 * The time is fixed when this is called, so a caller that lives longer than one call needs a new
 * one.
 */
export function joinRequests(database: Database, now: Date) {
  function read({ id, deviceId, environmentId, publicKey, label, state, createdAt }: Row): Request {
    const end = createdAt + LIFE
    // Expiry is worked out, not stored. A request made at 09:00 is waiting at 09:09:59 and expired
    // at 09:10:00 sharp, while one that was answered keeps its state.
    const isLate = state === 'waiting' && end <= now.getTime()
    return {
      id,
      deviceId,
      publicKey,
      label,
      ...(environmentId !== null && { environmentId }),
      state: isLate ? 'expired' : state,
      createdAt: new Date(createdAt).toISOString(),
      expiresAt: new Date(end).toISOString(),
    }
  }

  function find(id: string): Request | undefined {
    const row = database.get<Row>(`${ROWS} WHERE id = ?`, id)
    return row && read(row)
  }

  // The filter comes after read, as the table itself still calls late requests waiting.
  function waiting(accountId: string): Request[] {
    return database
      .all<Row>(`${ROWS} WHERE account_id = ? ORDER BY created_at`, accountId)
      .map(read)
      .filter(({ state }) => state === 'waiting')
  }

  // Gives undefined for a request that is unknown, late, answered already or of another account,
  // so an answer counts once.
  function answer(accountId: string, id: string, state: JoinState['state']): Request | undefined {
    if (!waiting(accountId).some((request) => request.id === id)) return undefined
    database.run('UPDATE join_requests SET state = ? WHERE id = ?', state, id)
    return find(id)
  }

  return {
    find,
    waiting,
    answer,

    /** Takes the place of what the device asked before. */
    ask(asked: AskedJoin, state: JoinState['state']): Request {
      const { accountId, deviceId, environmentId = null, publicKey, label } = asked
      const id = randomUUID()
      const time = now.getTime()
      // Deleting first leaves one request for each device, and the id of the earlier one finds
      // nothing.
      database.run('DELETE FROM join_requests WHERE device_id = ?', deviceId)
      database.run(
        'INSERT INTO join_requests VALUES (?, ?, ?, ?, ?, ?, ?, ?)',
        id,
        accountId,
        deviceId,
        environmentId,
        publicKey,
        label,
        state,
        time,
      )
      // The null has to replace a missing environmentId, since read leaves the field out only for
      // null.
      return read({ ...asked, id, environmentId, state, createdAt: time })
    },

    /** The record must be that of the key that asked. */
    admit(accountId: string, id: string, record: SignedRecord): void {
      const request = waiting(accountId).find((one) => one.id === id)
      if (!request)
        throw new CallRefusal('This request is not waiting any more.', 404, 'unknown-request')
      const { key, deviceId } = readKeyringRecord(record).entry
      if (key !== request.publicKey || deviceId !== request.deviceId) {
        throw new CallRefusal('This is the record of another key.')
      }
      // The keyring comes first: if it refuses the record, the error leaves the request waiting.
      new Keyring(database, accountId).add(record)
      answer(accountId, id, 'admitted')
    },
  }
}
