/** The kinds of relation that people make for themselves, all kept in the store's one registry. */

import {
  predicateLabel,
  RELATION_LIMITS,
  type UserPredicate,
} from '@zarvo/contracts/daemon/content/relations'
import type { CommandHandlers } from '../apply/transaction.ts'
import { invalid } from '../refusal.ts'
import { relationsOf } from './lookups.ts'

export const predicateCommands: CommandHandlers<
  'create-predicate' | 'edit-predicate' | 'delete-predicate'
> = {
  'create-predicate'(transaction, { id, ...predicate }) {
    // `id` is that of the registry, while a relation type is known by its `code`.
    const { predicates } = transaction.edit(id, 'relation-predicates')
    if (predicates.some(({ code }) => code === predicate.code)) {
      throw invalid('This relation type is already there.')
    }
    // Counted before the new one is added, so a registry that is exactly at the limit takes no
    // more.
    if (predicates.length >= RELATION_LIMITS.userPredicates) {
      throw invalid(`There can be at most ${RELATION_LIMITS.userPredicates} relation types.`)
    }
    predicates.push(stored(predicate))
  },

  'edit-predicate'(transaction, { id, ...predicate }) {
    const registry = transaction.edit(id, 'relation-predicates')
    const former = predicateIn(registry.predicates, predicate.code)
    // The new version takes the place of the former one, so the order stays. The code can't be
    // changed this way, as it is what finds the entry, and relations that name it keep their type.
    registry.predicates = registry.predicates.map((other) =>
      other === former ? stored(predicate) : other,
    )
  },

  'delete-predicate'(transaction, { id, code }) {
    const registry = transaction.edit(id, 'relation-predicates')
    const former = predicateIn(registry.predicates, code)
    // Only live relations count. Deleted ones don't stand in the way, even though they still carry
    // the code.
    const uses = relationsOf(transaction, code).length
    if (uses > 0) {
      throw invalid(
        uses === 1
          ? `One relation still uses “${former.label}”. Remove it first.`
          : `${uses} relations still use “${former.label}”. Remove them first.`,
      )
    }
    registry.predicates = registry.predicates.filter((other) => other !== former)
  },
}

function predicateIn(predicates: readonly UserPredicate[], code: string): UserPredicate {
  const predicate = predicates.find((other) => other.code === code)
  // Throwing here lets both callers rely on an entry, where an edit or a deletion would otherwise
  // pass without doing anything.
  if (!predicate) throw invalid('This relation type isn’t here any more.')
  return predicate
}

/**
 * Picks the three properties by name, because the rest of a command still holds its `type`, which
 * has no place in the registry.
 */
function stored({ code, label, inverseLabel }: UserPredicate): UserPredicate {
  return { code, label: predicateLabel(label), inverseLabel: predicateLabel(inverseLabel) }
}
