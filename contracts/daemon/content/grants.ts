/**
 * Who may do what with the items of a store: a policy's grants give each recipient (a whole
 * workspace, a teamspace or one person) a role. What a role allows is for the store to say.
 */

import { jsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { isGrantRecipient } from './identity.ts'

/** Each role includes what every role before it allows. */
export const CONTENT_GRANT_ROLES = ['viewer', 'commenter', 'editor', 'manager'] as const
export type ContentGrantRole = (typeof CONTENT_GRANT_ROLES)[number]

/** Roles by recipient: `workspace:`, `teamspace:` or `account:` followed by the cloud id. */
export type ContentGrants = Record<string, ContentGrantRole>

/** A teamspace together with the access policy that its Desks take. */
export interface TeamspacePlacement {
  id: string
  policyId: string
}

export function parseContentGrants(value: unknown): ContentGrants {
  if (!jsonObject(value)) {
    throw new Error("A policy's grants are an object of recipients and roles.")
  }
  const entries = Object.entries(value)
  if (entries.length < 1 || entries.length > 500) {
    throw new Error('A policy has between 1 and 500 grants.')
  }
  for (const [recipient, role] of entries) {
    if (!isGrantRecipient(recipient)) {
      throw new Error('A grant names a workspace, teamspace or account.')
    }
    if (!isOneOf(CONTENT_GRANT_ROLES, role)) {
      throw new Error('A grant gives a viewer, commenter, editor or manager role.')
    }
  }
  if (!entries.some(([, role]) => role === 'manager')) {
    throw new Error('A policy keeps a Manager.')
  }
  return value as ContentGrants
}
