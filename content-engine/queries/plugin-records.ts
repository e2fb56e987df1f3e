/** The records of plugins, over many Desks. */

import type { RecordResource } from '@zarvo/content-domain/resources'
import type { RecordsQuery } from '@zarvo/contracts/daemon/content/content-queries'
import { textAt } from '../derive/text-index.ts'
import { findItems, isPluginRecord } from '../store/items.ts'
import { desksIn, ownersOf } from './desks.ts'
import { PAGE_SIZE, type Queries, type Reading, visibleItems } from './reading.ts'
import { wordTest } from './words.ts'

/** Records in a page when the query doesn't say. */
const PAGE = 200

/**
 * Answers a query for plugin records in pages that reach over several Desks. The Desks are
 * resolved first, their ids narrow the database search, and the matches arrive one by one until
 * the page is full by count or by size. The id of a page's last record is the cursor that the next
 * query sends back as its after.
 */
export const pluginRecordQueries: Queries<'records'> = {
  records(reading, { query }) {
    const desks = desksIn(reading, query.workIds)
    const resources: RecordResource[] = []
    let total = 0
    let next: string | null = null
    for (const { item, size } of matching(reading, query, [...desks.keys()])) {
      total += size
      const last = resources.at(-1)
      // Checked before the push, so a first record comes however large it is, and a cursor is
      // given only when another match exists. With a limit of 2 and three matches, the third ends
      // the loop and the cursor is the second's id.
      if (last && (resources.length === (query.limit ?? PAGE) || total > PAGE_SIZE)) {
        next = last.id
        break
      }
      resources.push(item)
    }
    return { resources, owners: ownersOf(reading, desks, resources), next }
  },
}

/** In the order of their ids, so that a page can go on after any of them, a deleted one too. */
function* matching(
  { file, access }: Reading,
  { kinds, after = '', text }: RecordsQuery,
  workIds: string[],
): Generator<{ item: RecordResource; size: number }> {
  const { database, storeId } = file
  const [isVisible, policies] = visibleItems(access)
  const hasWords = wordTest(text)
  const found = findItems(
    database,
    storeId,
    `WHERE items.kind IN (SELECT value FROM json_each(?)) AND items.id > ?
      AND items.workId IN (SELECT value FROM json_each(?)) AND items.deletedAt IS NULL
      AND ${isVisible} ORDER BY items.id`,
    JSON.stringify(kinds),
    after,
    JSON.stringify(workIds),
    ...policies,
  )
  for (const { item, position, size } of found) {
    if (!isPluginRecord(item)) continue
    // Words are tested here, after the SQL, so rows that fail don't count towards the page.
    // Without words the text isn't even read.
    const isFound = !hasWords || hasWords(`${item.title}\n${textAt(database, position)}`)
    if (isFound) yield { item, size }
  }
}
