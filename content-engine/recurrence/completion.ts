/** When a task comes back after it was done or skipped. */

import { isOneOf } from '@zarvo/basics/values'
import type { CompletionSchedule } from '@zarvo/contracts/daemon/content/task-dates'
import { elapsed, shifted } from './offsets.ts'
import { dayOf, localSlot, type SeriesClock, slotAt } from './slots.ts'

/** The slot that follows a moment; nothing once the schedule has passed its last day. */
export function slotAfter(
  { every, until, invalidDate }: CompletionSchedule,
  clock: SeriesClock,
  moment: number,
): string | undefined {
  const length = elapsed(every)
  const slot =
    length === undefined
      ? localSlot(sameDayLater(slotAt(moment, clock)), clock)
      : slotAt(moment + length, clock)
  return until !== null && dayOf(slot) > until ? undefined : slot

  function sameDayLater(done: string): string {
    const later = shifted(done, every)
    const isMissing =
      isOneOf(['months', 'years'], every.unit) && later.slice(8, 10) !== done.slice(8, 10)
    return isMissing && invalidDate === 'next' ? shifted(later, { amount: 1, unit: 'days' }) : later
  }
}
