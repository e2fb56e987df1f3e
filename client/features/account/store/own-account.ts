/**
 * The id by which content names the signed-in person. It belongs to the cloud, and a copy stays on the
 * device for starts without one.
 */
import { isId } from '@zarvo/contracts/cloud/ids'
import { remember, remembered } from '@zarvo/modules/device-memory'
import { cloudRecords } from '../cloud-records.ts'

const keyOf = (userId: string) => `zarvo:account-id:${userId}`

export function keptAccountId(userId: string): string | undefined {
  const kept = remembered(keyOf(userId))
  return isId('account', kept) ? kept : undefined
}

export function keepAccountId(userId: string, accountId: string): void {
  remember(keyOf(userId), accountId)
}

/** Reads the id anew; nothing when the cloud has none for the person. */
export async function ownAccountId(): Promise<string | undefined> {
  const { accounts } = await cloudRecords()
  const own = await accounts.findFirst()
  return own?.id
}
