/** The rows behind the tables and boards of a base: what its records are filtered and sorted by. */

import { foldText } from '@zarvo/basics/fold'
import { contentDocumentText, isRichTextValue } from '@zarvo/contracts/daemon/content/rich-document'
import type { RecordFields, RecordFieldValue } from '@zarvo/contracts/daemon/content/ruzavures'
import type { TimedDate } from '@zarvo/contracts/daemon/content/task-dates'
import { momentOf } from '../recurrence/slots.ts'
import type { Derivation } from './index.ts'

export interface RecordFacets {
  ruzavures: string[]
  /** Whether the record is the note of a calendar event. */
  isEventNote: boolean
  /** The values but for rich texts. */
  fields: RecordFields
  /** The moments of values that have a time, since those take long to work out. */
  moments: Record<string, number>
}

export const recordRows: Derivation = {
  write(file, item, position) {
    if (item.kind !== 'page') return
    const { ruzavures = [], fields = {} } = item
    if (ruzavures.length === 0 && Object.keys(fields).length === 0) {
      recordRows.erase(file, position)
      return
    }
    const facets: RecordFacets = {
      ruzavures,
      isEventNote: item.event !== undefined,
      fields: readFrom(fields, (value) => (isRichTextValue(value) ? undefined : value)),
      moments: readFrom(fields, (value) => (isTimed(value) ? momentOf(value) : undefined)),
    }
    const texts = readFrom(fields, (value) =>
      isRichTextValue(value) ? foldText(contentDocumentText(value)) : undefined,
    )
    file.database.run(
      'INSERT OR REPLACE INTO records (position, facets, texts) VALUES (?, ?, ?)',
      position,
      JSON.stringify(facets),
      JSON.stringify(texts),
    )
  },
  erase({ database }, position) {
    database.run('DELETE FROM records WHERE position = ?', position)
  },
  clear({ database }) {
    database.run('DELETE FROM records')
  },
}

function isTimed(value: RecordFieldValue): value is TimedDate {
  return typeof value === 'object' && 'dateTime' in value
}

/** What can be read out of some of the values, by field. */
function readFrom<Read>(
  fields: RecordFields,
  read: (value: RecordFieldValue) => Read | undefined,
): Record<string, Read> {
  const found = Object.entries(fields).flatMap(([fieldId, value]) => {
    const known = read(value)
    return known === undefined ? [] : [[fieldId, known] as const]
  })
  return Object.fromEntries(found)
}
