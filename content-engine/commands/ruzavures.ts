/** What shapes a base: the Ruzavures that its records carry, and its saved views. */

import type { RuzavureResource, ViewResource } from '@zarvo/content-domain/resources'
import { validateView } from '@zarvo/contracts/daemon/content/base-views'
import { distinct } from '@zarvo/contracts/daemon/content/family-checks'
import { fieldPredicate } from '@zarvo/contracts/daemon/content/relations'
import {
  BASE_LIMITS,
  type Ruzavure,
  type RuzavureField,
} from '@zarvo/contracts/daemon/content/ruzavures'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { checked, invalid } from '../refusal.ts'
import { relationsOf, ruzavuresIn } from './lookups.ts'
import { placeIn } from './places.ts'

/**
 * The handlers look at one item at a time. What holds for a base as a whole, its limits and its
 * distinct field ids, is left to `checkBases`, which goes by the items that were touched.
 */
export const ruzavureCommands: CommandHandlers<
  'create-ruzavure' | 'set-ruzavure' | 'create-view' | 'set-view'
> = {
  'create-ruzavure'(transaction, { id, baseId, ruzavure }) {
    const place = placeIn(transaction, baseId, 'ruzavure')
    transaction.create<'ruzavure'>({ id, kind: 'ruzavure', ...place, ...ruzavure })
  },

  'set-ruzavure'(transaction, { id, ruzavure }) {
    const item = transaction.edit(id, 'ruzavure')
    // Compares with the definition as it still is, so it has to run before the assignment below
    // overwrites the fields.
    for (const field of item.fields) checkType(transaction, item.workId, field, ruzavure)
    // What the new definition leaves out has to go too.
    const cleared = { color: undefined, appliesTo: undefined, retired: undefined }
    // Later sources win: a colour in the new definition replaces the `undefined` before it, and
    // one that is left out stays cleared.
    Object.assign(item, cleared, ruzavure)
  },

  'create-view'(transaction, { id, baseId, view }) {
    const place = placeIn(transaction, baseId, 'view')
    transaction.create<'view'>({ id, kind: 'view', ...place, ...checked(() => validateView(view)) })
  },

  'set-view'(transaction, { id, view }) {
    const item = transaction.edit(id, 'view')
    const cleared = { ruzavures: undefined, group: undefined, summary: undefined }
    // The view is validated while the arguments are worked out, so one that throws leaves the item
    // as it was.
    Object.assign(
      item,
      cleared,
      checked(() => validateView(view)),
    )
  },
}

/** A field keeps its type for as long as some record holds a value of it, in the trash too. */
function checkType(
  transaction: Transaction,
  baseId: string,
  { id, name, type }: RuzavureField,
  { fields }: Ruzavure,
): void {
  // False only if the new definition has the field with another type, as when a number becomes
  // text. A field that is left out passes, held or not.
  const isKept = fields.every((field) => field.id !== id || field.type === type)
  if (isKept || !isHeld(transaction, baseId, id)) return
  throw invalid(`Records hold values of “${name}”, so its type can’t change. Add another field.`)
}

/**
 * Values lie in two places: those of relation fields are relations under the field's predicate,
 * the others stand in the records. Nothing here asks for `deletedAt`, so records in the trash
 * count.
 */
function isHeld(transaction: Transaction, baseId: string, fieldId: string): boolean {
  // The function repeats the base and the kind but not the search for the field, so what comes
  // back may include records without a value. That is why each is looked at again below.
  const records = transaction.select(
    `workId = ? AND kind = 'page' AND position IN (
      SELECT position FROM records
        WHERE coalesce(facets -> ('$.fields."' || ? || '"'), texts -> ('$."' || ? || '"')) IS NOT NULL
    )`,
    [baseId, fieldId, fieldId],
    ({ workId, kind }) => workId === baseId && kind === 'page',
  )
  return (
    relationsOf(transaction, fieldPredicate(fieldId)).length > 0 ||
    records.some((node) => {
      const record = transaction.resourceOf(node)
      return record.kind === 'page' && record.fields?.[fieldId] !== undefined
    })
  )
}

/** Records are keyed by field alone, so no two Ruzavures of a base may define the same one. */
export function checkBases(transaction: Transaction): void {
  // Several touched items may share a base, which the set reduces to one check.
  const basesOf = (items: (RuzavureResource | ViewResource)[]) =>
    new Set(items.map(({ workId }) => workId))
  for (const baseId of basesOf(transaction.touched('ruzavure'))) {
    const ruzavures = ruzavuresIn(transaction, baseId)
    if (ruzavures.length > BASE_LIMITS.ruzavuresPerBase) {
      throw invalid(`A base has at most ${BASE_LIMITS.ruzavuresPerBase} Ruzavures.`)
    }
    // The ids of all Ruzavures go into one list, so a field that is defined twice within a single
    // one is refused as well.
    if (!distinct(ruzavures.flatMap(({ fields }) => fields.map(({ id }) => id)))) {
      throw invalid('Another Ruzavure of this base already has one of these fields.')
    }
  }
  for (const baseId of basesOf(transaction.touched('view'))) {
    // Views in the trash don't count towards the limit. The SQL and the function state the same
    // condition and have to change together.
    const views = transaction.select(
      `workId = ? AND kind = 'view' AND deletedAt IS NULL`,
      [baseId],
      (node) => node.workId === baseId && node.kind === 'view' && node.deletedAt === undefined,
    )
    if (views.length > BASE_LIMITS.viewsPerBase) {
      throw invalid(`A base has at most ${BASE_LIMITS.viewsPerBase} views.`)
    }
  }
}
