/** The last copy that a device knew of each person's lists. */
import { jsonObject } from '@zarvo/basics/json'
import { remember, remembered } from '@zarvo/modules/device-memory'
import { cleanLists, type PreferenceLists } from './lists.ts'

interface KeptLists {
  lists: PreferenceLists
  /** The cloud has not confirmed them yet. */
  pending: boolean
}

/**
 * Each person has a key of their own, so people who share a device do not get each other's lists.
 */
const keyOf = (userId: string) => `zarvo:account-preferences:${userId}`

export function keepLists(userId: string | undefined, { lists, pending }: KeptLists): void {
  if (userId === undefined) return
  // The flag lies beside the lists in one object and is left out when false; keptLists reads its
  // absence as false.
  remember(keyOf(userId), JSON.stringify({ ...lists, ...(pending && { pending }) }))
}

export function keptLists(userId: string | undefined): KeptLists | undefined {
  const text = userId === undefined ? undefined : remembered(keyOf(userId))
  if (text === undefined) return undefined
  try {
    const value: unknown = JSON.parse(text)
    // Without an activityOrder array the whole text counts as nothing kept, even if other lists
    // are there.
    if (!jsonObject(value) || !Array.isArray(value.activityOrder)) return undefined
    return { lists: cleanLists(value), pending: Boolean(value.pending) }
  } catch {
    return undefined
  }
}
