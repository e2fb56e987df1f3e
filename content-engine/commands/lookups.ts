/** What several families of commands look up: relations, and the definitions of bases. */

import type { RelationResource, RuzavureResource } from '@zarvo/content-domain/resources'
import type { Transaction } from '../apply/transaction.ts'

/** The live relations of a kind, of all items or between the given ends. */
export function relationsOf(
  transaction: Transaction,
  predicate: string,
  ends: { subject?: string; object?: string } = {},
): RelationResource[] {
  const { subject, object } = ends
  const conditions = ['predicate = ?', ...Object.keys(ends).map((end) => `${end} = ?`)]
  return transaction
    .select(
      `kind = 'relation' AND deletedAt IS NULL
        AND position IN (SELECT position FROM links WHERE ${conditions.join(' AND ')})`,
      [predicate, ...Object.values(ends)],
      ({ kind, deletedAt }) => kind === 'relation' && deletedAt === undefined,
    )
    .map((node) => transaction.resourceOf(node))
    .filter((item) => item.kind === 'relation')
    .filter(
      (relation) =>
        relation.predicate === predicate &&
        (subject ?? relation.subject.resourceId) === relation.subject.resourceId &&
        (object ?? relation.object.resourceId) === relation.object.resourceId,
    )
}

/** The Ruzavures of a base, retired ones included; those of the whole store when none is named. */
export function ruzavuresIn(transaction: Transaction, baseId?: string): RuzavureResource[] {
  return transaction
    .select(
      `kind = 'ruzavure' AND deletedAt IS NULL AND workId = coalesce(?, workId)`,
      [baseId ?? null],
      (node) =>
        node.kind === 'ruzavure' &&
        node.deletedAt === undefined &&
        (baseId === undefined || node.workId === baseId),
    )
    .map((node) => transaction.resourceOf(node))
    .filter((item) => item.kind === 'ruzavure')
}
