/** When events are, for finding those of a week among all. */

import { timeOfDate } from '../recurrence/slots.ts'
import type { Derivation } from './index.ts'

/**
 * Each event has one row under its item's position, and writing again replaces it. `allDay` is 1
 * when the start has a `date`, and both ends go through `timeOfDate`, so all rows compare alike.
 */
export const eventRows: Derivation = {
  write({ database }, item, position) {
    if (item.kind !== 'calendar-event') return
    database.run(
      'INSERT OR REPLACE INTO events (position, allDay, startsAt, endsAt) VALUES (?, ?, ?, ?)',
      position,
      Number('date' in item.start),
      timeOfDate(item.start),
      timeOfDate(item.end),
    )
  },
  erase({ database }, position) {
    database.run('DELETE FROM events WHERE position = ?', position)
  },
  clear({ database }) {
    database.run('DELETE FROM events')
  },
}
