/** The kinds of relation in a store: all of them, and how a single one reads. */

import type { RuzavureResource } from '@zarvo/content-domain/resources'
import type { UserPredicate } from '@zarvo/contracts/daemon/content/relations'
import { NATIVE_PREDICATES, predicatesOf, relationFieldOf } from '../relations/predicates.ts'
import { predicatesIdOf, type StoreFile } from '../store/file.ts'
import { findItem, findItems } from '../store/items.ts'
import type { Queries, Reading } from './reading.ts'

/**
 * Lists the kinds of relation in a store with how often each is used, and gives other queries a
 * reader for their labels. Both build on one merged list: the declared kinds together with those
 * that the store keeps in a registry item of its own.
 */
export const predicateQueries: Queries<'predicates'> = {
  predicates({ file }) {
    const usage = usageIn(file)
    return predicatesIn(file).map((predicate) => ({
      ...predicate,
      usage: usage.get(predicate.code) ?? 0,
    }))
  },
}

function predicatesIn({ database, services, storeId }: StoreFile) {
  const registry = findItem(database, storeId, predicatesIdOf(storeId))
  // A store without a registry item, or with an item of another kind under that id, adds none of
  // its own.
  const own = registry?.kind === 'relation-predicates' ? registry.predicates : []
  return predicatesOf(services.declarations(), own)
}

function usageIn({ database }: StoreFile): Map<string, number> {
  // Links of deleted items don't count. A task under a task is counted from its parentId in the
  // second SELECT, which has no GROUP BY and so gives its row even when the count is 0.
  const rows = database.all<{ predicate: string; uses: number }>(
    `SELECT links.predicate, count(*) AS uses FROM links JOIN items USING (position)
      WHERE items.deletedAt IS NULL GROUP BY links.predicate
      UNION ALL SELECT ?, count(*) FROM items JOIN items AS parent ON parent.id = items.parentId
        WHERE items.kind = 'task' AND parent.kind = 'task' AND items.deletedAt IS NULL`,
    NATIVE_PREDICATES['task-parent'].code,
  )
  return new Map(rows.map(({ predicate, uses }) => [predicate, uses]))
}

type Labels = Pick<UserPredicate, 'label' | 'inverseLabel'>

/** How relations read, by their code; one that nothing defines any more reads as its code. */
export function labelReader({ file }: Reading): (code: string) => Labels {
  const known = new Map<string, Labels>(
    predicatesIn(file).map((predicate) => [predicate.code, predicate]),
  )
  return (code) => {
    // Whatever is found is kept, the bare code too, so the ruzavures are queried at most once for
    // a code. A reader therefore goes on giving the old label if a field is renamed during its
    // life.
    const labels = known.get(code) ?? fieldLabels(file, code) ?? { label: code, inverseLabel: code }
    known.set(code, labels)
    return labels
  }
}

function fieldLabels(file: StoreFile, code: string): Labels | undefined {
  const field = relationFieldOf(ruzavuresIn(file), code)
  return field && { label: field.name, inverseLabel: field.relation.inverseName }
}

function ruzavuresIn({ database, storeId }: StoreFile): RuzavureResource[] {
  return [...findItems(database, storeId, `WHERE kind = 'ruzavure' AND deletedAt IS NULL`)]
    .map(({ item }) => item)
    .filter((item) => item.kind === 'ruzavure')
}
