/** Saved occurrences of series, those of tasks and of events alike. */

import type { ContentResourceOf } from '@zarvo/content-domain/resources'
import type { Transaction } from '../apply/transaction.ts'
import { type AnySegment, occurrenceId, plannedAt, type Series } from '../recurrence/series.ts'
import { isSlot } from '../recurrence/slots.ts'
import { conflict } from '../refusal.ts'

export type OccurrenceKind = 'task' | 'calendar-event'
export type Occurrence = ContentResourceOf<OccurrenceKind>

/** The live tasks or events that are saved occurrences of a series, at one slot or at any. */
export function savedOccurrences<Kind extends OccurrenceKind>(
  transaction: Transaction,
  kind: Kind,
  seriesId: string,
  slot?: string,
): ContentResourceOf<Kind>[] {
  // The plus has SQLite look among the series' occurrences, and not among all items of the kind.
  return transaction
    .select(
      `+kind = ? AND deletedAt IS NULL AND position IN (
        SELECT position FROM occurrences WHERE seriesId = ? AND (? IS NULL OR slot = ?)
      )`,
      [kind, seriesId, slot ?? null, slot ?? null],
      (node) => node.kind === kind && node.deletedAt === undefined,
    )
    .map((node) => transaction.resourceOf(node))
    .filter((item): item is ContentResourceOf<Kind> => {
      if (item.kind !== 'task' && item.kind !== 'calendar-event') return false
      const { occurrence } = item
      return (
        item.kind === kind &&
        occurrence?.seriesId === seriesId &&
        (slot === undefined || occurrence.slot === slot)
      )
    })
}

/**
 * The segment that plans an occurrence which nobody has saved, if it is still the one that was listed
 * under this id.
 */
export function plannedSegment<Segment extends AnySegment>(
  transaction: Transaction,
  kind: OccurrenceKind,
  series: Series<Segment>,
  id: string,
  { segmentId, slot, templateId }: { segmentId: string; slot: string; templateId?: string },
): Segment {
  const segment = isSlot(slot, series.recurrence) ? plannedAt(series, slot) : undefined
  const template = templateId === undefined ? [] : [templateId]
  const isListed =
    id === occurrenceId(series.id, segmentId, slot, ...template) &&
    savedOccurrences(transaction, kind, series.id, slot).length === 0
  if (segment && isListed) return segment
  throw conflict('This was changed elsewhere in the meantime. Look at it and try again.')
}
