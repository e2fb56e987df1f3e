/** The Desks that a query of tasks or events covers. */

import type { ContentOwner } from '@zarvo/content-domain/answers'
import type { ContentOwnerScope } from '@zarvo/contracts/daemon/content/task-query'
import type { Reading } from './reading.ts'

interface Desk {
  id: string
  title: string
  policyId: string
}

/**
 * The Desks of a scope by id; all of them are those neither archived nor deleted. The viewer may see
 * single items of a Desk that is hidden, so those are among them too.
 */
export function desksIn({ file }: Reading, workIds: ContentOwnerScope): Map<string, Desk> {
  const isMeant =
    workIds === 'all' ? 'items.archivedAt IS NULL' : 'items.id IN (SELECT value FROM json_each(?))'
  const desks = file.database.all<Desk>(
    `SELECT items.id, items.title, items.policyId FROM items JOIN bodies USING (position)
      WHERE items.kind = 'work' AND items.deletedAt IS NULL AND ${isMeant}
        AND bodies.body ->> 'container' IS NULL`,
    ...(workIds === 'all' ? [] : [JSON.stringify(workIds)]),
  )
  return new Map(desks.map((desk) => [desk.id, desk]))
}

/** The Desks that some items of an answer belong to. The name of a hidden one stays hidden. */
export function ownersOf(
  { access }: Reading,
  desks: ReadonlyMap<string, Desk>,
  items: readonly { workId: string }[],
): ContentOwner[] {
  return [...new Set(items.map(({ workId }) => workId))].map((workId) => {
    const desk = desks.get(workId)
    return { workId, title: desk && access.allows(desk, 'viewer') ? desk.title : '' }
  })
}
