/** The settings that the tasks of each Desk follow, read once for a whole query. */

import type { TaskSettingsResource } from '@zarvo/content-domain/resources'
import { findItems } from '../store/items.ts'
import { settingsInForce, type SettingsInForce } from '../tasks/settings.ts'
import type { Reading } from './reading.ts'

/**
 * Loads the live task settings of the store in one query and returns a function that tells which
 * are in force for a Desk. Indexes by parent and by id let settingsInForce search without further
 * queries; only the Desk's teamspace is read on demand. Results are kept as long as the function
 * lives, so settings saved later don't show in it.
 */
export function settingsReader({ file }: Reading): (workId: string) => SettingsInForce {
  const { database, storeId } = file
  const found = findItems(database, storeId, `WHERE kind = 'task-settings' AND deletedAt IS NULL`)
  const saved = [...found]
    .map(({ item }) => item)
    .filter((item): item is TaskSettingsResource => item.kind === 'task-settings')
  // Should several settings share a parent, the last one found stays.
  const byDesk = new Map(saved.map((settings) => [settings.parentId, settings]))
  const byId = new Map(saved.map((settings) => [settings.id, settings]))
  const known = new Map<string, SettingsInForce>()
  return (workId) => {
    const settings = known.get(workId) ?? read(workId)
    known.set(workId, settings)
    return settings
  }

  function read(workId: string): SettingsInForce {
    const desk = database.get<{ teamspaceId: string | null }>(
      `SELECT bodies.body ->> 'teamspaceId' AS teamspaceId FROM items JOIN bodies USING (position)
        WHERE items.id = ?`,
      workId,
    )
    return settingsInForce(
      { id: workId, teamspaceId: desk?.teamspaceId ?? undefined },
      { ofDesk: (id) => byDesk.get(id), defaults: (id) => byId.get(id) },
    )
  }
}
