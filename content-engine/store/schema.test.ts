/*
 * Rebuilds a store file as the first two migrations left it, then opens it and searches. A store
 * in the present format supplies the rows; those that the older tables can hold are copied over in
 * SQL. Opening the older file has to run the remaining migrations, which fold and index its texts
 * anew.
 */
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { openDatabase } from '@zarvo/sqlite/database'
import { expect, onTestFinished, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { createStore, openStore } from '../index.ts'
import { save, servicesInMemory } from '../testing.ts'
import { inboxIdOf } from './file.ts'
import { STORE_MIGRATIONS } from './schema.ts'

test('a store that was made before short words could be found finds them once it is opened', () => {
  const folder = temporaryFolder()
  const present = join(folder, 'present.sqlite')
  const former = join(folder, 'former.sqlite')
  const storeId = randomUUID()
  const identity = { kind: 'personal', storeId, role: 'origin' } as const
  const made = createStore(present, identity, servicesInMemory())
  const common = { id: randomUUID(), parentId: inboxIdOf(storeId) }
  const document = contentDocument('Our trip to Łódź')
  save(made, [{ type: 'create-page', ...common, title: 'Holidays', document }])
  made.close()

  // Stops before `TEXTS`: here `search` still holds the texts itself, and neither `texts` nor
  // `pairs` exists.
  const database = openDatabase(former, STORE_MIGRATIONS.slice(0, 2))
  const columnsOf = (table: string) =>
    database
      .all<{ name: string }>('SELECT name FROM pragma_table_info(?)', table)
      .map(({ name }) => name)
      .join(', ')
  // The columns are asked of the older tables, so what later migrations add, such as
  // `items.changed`, is left out of both sides of the copy.
  const kept = ['items', 'bodies', 'operations', 'touched']
  const copies = kept.map((table) => {
    const columns = columnsOf(table)
    return `INSERT INTO ${table} (${columns}) SELECT ${columns} FROM present.${table};`
  })
  // Of `meta` only the identity comes along: `PLACES` inserts `epoch` itself and would collide
  // with a copied one.
  database.exec(`ATTACH '${present}' AS present;
    INSERT INTO meta SELECT * FROM present.meta WHERE key = 'identity';
    ${copies.join('')}
    INSERT INTO search (rowid, title, text)
      SELECT position, title, text FROM present.texts JOIN present.items USING (position)`)
  database.close()

  const store = openStore(former, servicesInMemory())
  onTestFinished(() => store.close())
  // The two letters of "to" are too few for a trigram, and "lodz" matches only folded text, while
  // the excerpt keeps the original spelling.
  const hits = store.search({ text: 'trip to lodz', kinds: ['page'], limit: 5 }, {})
  expect(hits).toMatchObject([{ title: 'Holidays', excerpt: 'Our trip to Łódź' }])
})
