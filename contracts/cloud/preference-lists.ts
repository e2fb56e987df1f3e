/** The lists among a person's preferences, which pages check without the cloud's records. */

import { fieldsOf, onlyKeys } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { distinct } from '../daemon/content/family-checks.ts'

/** A folder that the person pinned on one of their servers. */
export interface FolderPin {
  environmentId: string
  path: string
}

export function distinctIds(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length <= 100 &&
    distinct(value) &&
    value.every((id) => hasUnits(id, 1, 200))
  )
}

export function isFolderPin(value: unknown): value is FolderPin {
  const pin = fieldsOf(value)
  const { environmentId, path } = pin
  return (
    onlyKeys(pin, ['environmentId', 'path']) &&
    hasUnits(environmentId, 1, 200) &&
    hasUnits(path, 1, 4096) &&
    !path.includes('\0')
  )
}

/** In the order in which they were pinned. */
export function folderPins(value: unknown): value is FolderPin[] {
  return (
    Array.isArray(value) &&
    value.length <= 200 &&
    value.every(isFolderPin) &&
    distinct(value.map(({ environmentId, path }) => `${environmentId}\0${path}`))
  )
}
