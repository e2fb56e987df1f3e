/** How workspaces and teamspaces are named, and the limits around them. */

import { hasUnits } from '@zarvo/basics/text'

export const WORKSPACE_LIMITS = {
  name: 80,
  email: 254,
  /** How long an invitation can be accepted. */
  invitationDays: 14,
  /** Invitations, and so e-mails, of one workspace in any 24 hours. */
  invitationsPerDay: 50,
  /** How long the backup of a deleted workspace is kept. */
  deletedBackupDays: 30,
} as const

/** The name with its white space tidied, or nothing when it cannot be one. */
export function parseWorkspaceName(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const name = value.trim().replace(/\s+/g, ' ')
  return hasUnits(name, 1, WORKSPACE_LIMITS.name) && !/[\x00-\x1f\x7f]/.test(name)
    ? name
    : undefined
}
