import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { Database } from '@zarvo/sqlite/database'
import { expect, test } from 'vitest'
import type { StoreIdentity } from './surface.ts'
import { type StoreInFile, storeInFile } from './test/store-in-file.ts'
import { chanceOver, walkedItems } from './test/walk-chance.ts'
import { WALK_STEPS } from './test/walk-steps.ts'
import { ana, general, people, workspaceIdentity } from './test/workspace.ts'

/** What is derived from items, and what people wrote: the two halves of a store. */
const INDEXES = ['search', 'pairs']
const DERIVED = [
  'texts',
  'titles',
  'tasks',
  'events',
  'occurrences',
  'records',
  'links',
  ...INDEXES,
]
const WRITTEN = ['items', 'bodies', 'versions', 'typed', 'documents', 'operations', 'touched']

function termsOf(database: Database, index: string): unknown[] {
  const terms = `temp.${index}_terms`
  database.exec(
    `CREATE VIRTUAL TABLE IF NOT EXISTS ${terms} USING fts5vocab(main, ${index}, instance)`,
  )
  return database.all(`SELECT * FROM ${terms}`)
}

function tables({ database }: { database: Database }, names: readonly string[]) {
  return Object.fromEntries(
    names.map((name) => {
      // An index tells only which words it knows, and where.
      const rows = INDEXES.includes(name)
        ? termsOf(database, name)
        : database.all(`SELECT * FROM ${name}`)
      return [name, rows.map((row) => JSON.stringify(row)).toSorted()]
    }),
  )
}

test.each([
  [1, 'personal'],
  [2, 'personal'],
  [3, 'workspace'],
])(
  'walk %i, in a %s store, keeps derived rows true and can be walked again',
  (seed, kind) => {
    const storeId = chanceOver(seed, () => []).newId()
    const identity: StoreIdentity =
      kind === 'personal' ? { kind, storeId, role: 'origin' } : workspaceIdentity(storeId)
    const viewer = kind === 'personal' ? {} : { accountId: ana }
    const start = new Date('2027-01-01T00:00:00Z')
    const begin = () => {
      const begun = storeInFile(identity, { clock: () => start })
      if (kind === 'workspace') begun.store.keepPeople(people)
      return begun
    }
    const walked = begin()
    const itemsNow = () => walkedItems(walked.file.database)
    const chance = chanceOver(seed, itemsNow, kind === 'personal' ? {} : { teamspace: general })

    const saved: { operation: ContentOperation; at: Date }[] = []
    for (let step = 0; step < 2000 && saved.length < 150; step++) {
      const commands = chance.pick(WALK_STEPS)(chance, storeId)
      const operation = { operationId: chance.newId(), storeId, revisions: {}, commands }
      const at = new Date(start.getTime() + step * 1000)
      const before = walked.store.sequence
      if (walked.store.apply(operation, { viewer, at }).status === 'refused') {
        expect(walked.store.sequence).toBe(before)
        continue
      }
      saved.push({ operation, at })
      const derived = tables(walked.file, DERIVED)
      walked.store.request({ method: 'rebuild-links', storeId }, viewer)
      expect(derived, `step ${step}`).toEqual(tables(walked.file, DERIVED))
    }
    expect(saved).toHaveLength(150)

    const again: StoreInFile = begin()
    for (const { operation, at } of saved) again.store.apply(operation, { viewer, at })
    expect(tables(again.file, WRITTEN)).toEqual(tables(walked.file, WRITTEN))
  },
  60_000,
)
