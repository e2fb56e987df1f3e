/**
 * What goes with items that are shared without the Desk or base they lie in. Lists and searches look at
 * all of this beside them, on a copy as well.
 */

import { taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import type { SyncItem } from '@zarvo/contracts/cloud/sync'
import type { Reading } from '../queries/reading.ts'
import { isCarried } from '../queries/shared.ts'
import { findNodes, type FoundItem, readBody } from '../store/items.ts'
import { syncItemOf } from './rows.ts'

/** What the fields of records mean, which states tasks have, and whether their Desk is open. */
export function carriedIn(reading: Reading): SyncItem[] {
  const { file, access } = reading
  const { database, storeId } = file
  const hidden = (rest: string, ...values: string[]) =>
    findNodes(database, storeId, `WHERE erased = 0 AND ${rest}`, ...values).filter(
      ({ node }) => !access.allows(node, 'viewer'),
    )
  const whole = (found: FoundItem) => syncItemOf(found, readBody(database, found.state.position))

  const desks = hidden(
    `kind = 'work' AND id IN (
      SELECT workId FROM items AS shared
        WHERE policySource = 'own' AND policyId IN (SELECT value FROM json_each(?))
          AND erased = 0
    )`,
    JSON.stringify(access.readablePolicies()),
  ).map((desk) => withoutContent(whole(desk)))
  const defaults = desks.map(({ fields }) => taskDefaultsId(fields.teamspaceId as string))
  const settings = hidden(
    `kind = 'task-settings' AND deletedAt IS NULL
      AND (parentId IN (SELECT value FROM json_each(?)) OR id IN (SELECT value FROM json_each(?)))`,
    JSON.stringify(desks.map(({ id }) => id)),
    JSON.stringify(defaults),
  )
  const ruzavures = hidden(`kind = 'ruzavure' AND deletedAt IS NULL`).filter(({ node }) =>
    isCarried(reading, node),
  )
  return [...desks, ...[...settings, ...ruzavures].map(whole)]
}

/** The name of a Desk that somebody may not read is not theirs to know. */
function withoutContent(desk: SyncItem): SyncItem {
  const { container, teamspaceId } = desk.fields
  const fields = {
    ...(container !== undefined && { container }),
    ...(teamspaceId !== undefined && { teamspaceId }),
  }
  return { ...desk, title: '', fields }
}
