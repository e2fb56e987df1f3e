/**
 * The libraries that know calendars, time zones and recurrence rules. Loading them takes as long as
 * answering a whole request, and most requests need neither, so each loads when it is first used.
 * The engine never waits, hence `require`; builds put both into the program all the same.
 */

import type { RRuleTemporal } from 'rrule-temporal'
import type { Temporal } from 'temporal-polyfill'

let loadedRules: typeof RRuleTemporal | undefined
let loadedTemporal: typeof Temporal | undefined

export function recurrenceRules(): typeof RRuleTemporal {
  loadedRules ??= (require('rrule-temporal') as { RRuleTemporal: typeof RRuleTemporal })
    .RRuleTemporal
  return loadedRules
}

export function temporal(): typeof Temporal {
  loadedTemporal ??= (require('temporal-polyfill') as { Temporal: typeof Temporal }).Temporal
  return loadedTemporal
}
