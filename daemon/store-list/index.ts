/** The list of the content stores on this device, and for whom each is here. */

import type { StoreRole } from '@zarvo/content-engine/surface'
import type { Database } from '@zarvo/sqlite/database'

export interface HeldStore {
  storeId: string
  kind: 'personal' | 'workspace'
  role: StoreRole
  /** Nobody's until somebody signs in. */
  accountId?: string
}

/** Puts a store on the list, or changes for whom it is here. */
export function holdStore(state: Database, { storeId, kind, role, accountId }: HeldStore): void {
  state.run(
    `INSERT INTO stores (storeId, kind, role, accountId) VALUES (?, ?, ?, ?)
     ON CONFLICT (storeId) DO UPDATE SET role = excluded.role, accountId = excluded.accountId`,
    storeId,
    kind,
    role,
    accountId ?? null,
  )
}

/** Takes a store off the list; its file is for the caller. */
export function releaseStore(state: Database, storeId: string): void {
  state.run('DELETE FROM stores WHERE storeId = ?', storeId)
}

/** The stores of an account, the personal one first; without an account those that are nobody's. */
export function storesOf(state: Database, accountId: string | undefined): HeldStore[] {
  return state.all<HeldStore>(
    `SELECT storeId, kind, role, accountId FROM stores WHERE accountId IS ?
     ORDER BY kind = 'workspace', storeId`,
    accountId ?? null,
  )
}

/** Every store on this device, whoever it belongs to. */
export function allStoreIds(state: Database): string[] {
  return state.all<{ storeId: string }>('SELECT storeId FROM stores').map(({ storeId }) => storeId)
}
