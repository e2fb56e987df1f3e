/** Events that stand for those of outside calendars, and what their providers let a person change. */

import type { CalendarEventResource } from '@zarvo/content-domain/resources'
import type { CalendarExternalLink } from '@zarvo/contracts/daemon/content/calendar-external'
import type { Transaction } from '../apply/transaction.ts'
import { segmentAt } from '../recurrence/series.ts'
import { invalid } from '../refusal.ts'

/** These are the person's own and never leave for the other calendar. */
const OWN_FIELDS = ['desks', 'tasks', 'color']

/** `fields` names what is about to change. The sync writer brings what the provider says. */
export function requireProvider(
  { context }: Transaction,
  copies: CalendarExternalLink[] | undefined,
  fields: string[],
): void {
  const isViewOnly = copies?.some(({ access }) => access === 'view') ?? false
  if (!isViewOnly || context.sync || fields.every((field) => OWN_FIELDS.includes(field))) return
  throw invalid('This event belongs to a calendar that you can only view.')
}

/** An event's own copies, or those of the series that it is an occurrence of. */
export function copiesOf(
  transaction: Transaction,
  { external, occurrence }: CalendarEventResource,
): CalendarExternalLink[] | undefined {
  const series = occurrence && transaction.find(occurrence.seriesId)
  if (external || series?.kind !== 'calendar-series') return external
  return segmentAt(series, occurrence?.slot ?? '')?.external
}
