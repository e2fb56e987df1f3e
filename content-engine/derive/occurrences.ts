/** Which tasks and events are saved occurrences, and of what. */

import type { Derivation } from './index.ts'

export const occurrenceRows: Derivation = {
  write(file, item, position) {
    if (item.kind !== 'task' && item.kind !== 'calendar-event') return
    // A task or event that stops being an occurrence must lose the row an earlier write left, or
    // it would still be found under its old series. Erasing does nothing where there was no row.
    if (!item.occurrence) {
      occurrenceRows.erase(file, position)
      return
    }
    const { seriesId, slot } = item.occurrence
    file.database.run(
      'INSERT OR REPLACE INTO occurrences (position, seriesId, slot) VALUES (?, ?, ?)',
      position,
      seriesId,
      slot,
    )
  },
  erase({ database }, position) {
    database.run('DELETE FROM occurrences WHERE position = ?', position)
  },
  clear({ database }) {
    database.run('DELETE FROM occurrences')
  },
}
