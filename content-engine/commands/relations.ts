/**
 * Relations that people and agents make between items. Each lies under its subject: it moves with it
 * and is seen by whoever may see it.
 */

import { oneSource, oneTarget } from '@zarvo/contracts/daemon/content/ruzavures'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { boundary, invalid } from '../refusal.ts'
import { holdsQuote } from '../relations/evidence.ts'
import { canBeAdded, predicatesOf, relationFieldOf } from '../relations/predicates.ts'
import { predicatesIdOf } from '../store/file.ts'
import { relationsOf, ruzavuresIn } from './lookups.ts'
import { placeUnder } from './places.ts'

export const relationCommands: CommandHandlers<'add-relation' | 'remove-relation'> = {
  'add-relation'(transaction, { id, subject, predicate, object, evidence }) {
    const { storeId } = transaction.file
    // Checked before the lookup, because `transaction.item` gets the bare resource id and would
    // search this store for an item of another one.
    if (subject.storeId !== storeId) throw boundary('A relation belongs to the item it is made on.')
    const item = transaction.item(subject.resourceId)
    transaction.require(item, 'editor')
    // What lies in another store can't be looked at here; readers are told whether it is there.
    if (object.storeId === storeId) transaction.item(object.resourceId)
    if (evidence && !holdsQuote(transaction.item(evidence.source.resourceId), evidence.quote)) {
      throw invalid('The quoted text isn’t there any more. Quote it as it stands now.')
    }
    // Has to come before the relation is created: the cardinality checks count the relations that
    // exist, and the new one would otherwise count against itself.
    checkPredicate(transaction, predicate, {
      subject: subject.resourceId,
      object: object.resourceId,
    })
    transaction.create<'relation'>({
      id,
      kind: 'relation',
      ...placeUnder(item),
      title: '',
      subject,
      predicate,
      object,
      ...(evidence && { evidence }),
    })
  },

  'remove-relation'(transaction, { id }) {
    transaction.remove(transaction.edit(id, 'relation'))
  },
}

/**
 * Tries the registered predicates first and the relation fields after them. A registered one that
 * can't be added isn't refused at once, but falls through to the fields and fails there if none
 * has its code. Cardinality is a matter of fields alone.
 */
function checkPredicate(
  transaction: Transaction,
  code: string,
  { subject, object }: { subject: string; object: string },
): void {
  const { storeId } = transaction.file
  const registry = transaction.find(predicatesIdOf(storeId))
  // Without a registry the store has no predicates of its own, and the declared ones still count.
  const own = registry?.kind === 'relation-predicates' ? registry.predicates : []
  const known = predicatesOf(transaction.declarations, own).find((entry) => entry.code === code)
  if (known && canBeAdded(known)) return

  const field = relationFieldOf(ruzavuresIn(transaction), code)
  if (!field) throw invalid('Choose a registered predicate.')
  const { cardinality } = field.relation
  // One target means that the subject may have no relation of this field yet: after Ana → Acme,
  // Ana → Birch is refused.
  if (oneTarget(cardinality) && relationsOf(transaction, code, { subject }).length > 0) {
    throw invalid(`“${field.name}” holds one record only.`)
  }
  // The same from the other end, counted by object: after Ana → Acme, Ben → Acme is refused.
  if (oneSource(cardinality) && relationsOf(transaction, code, { object }).length > 0) {
    throw invalid(`This record is “${field.relation.inverseName}” of another one already.`)
  }
}
