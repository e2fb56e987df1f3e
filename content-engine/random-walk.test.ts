/*
 * Applies randomly chosen operations to a store and, after each accepted one, compares its derived
 * tables with what a rebuild gives. Refused operations must leave the store's sequence as it was
 * and are not kept. The accepted ones are then applied in the same order and at the same times to
 * a second store that begins alike, and the written tables of both must match.
 */
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { expect, test } from 'vitest'
import type { StoreIdentity } from './surface.ts'
import { DERIVED, tablesOf } from './test/tables.ts'
import { type StoreInFile, storeInFile } from './test/store-in-file.ts'
import { chanceOver, walkedItems } from './test/walk-chance.ts'
import { WALK_STEPS } from './test/walk-steps.ts'
import { ana, general, people, workspaceIdentity } from './test/workspace.ts'

const WRITTEN = ['items', 'bodies', 'versions', 'typed', 'documents', 'operations', 'touched']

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
    // The walk ends at 150 accepted operations or after 2000 steps; if refusals use up the steps,
    // the length check below fails.
    for (let step = 0; step < 2000 && saved.length < 150; step++) {
      const commands = chance.pick(WALK_STEPS)(chance, storeId)
      const operation = { operationId: chance.newId(), storeId, revisions: {}, commands }
      // Time follows the step, not the number saved: if step 3 is refused, step 4 still happens
      // four seconds after the start.
      const at = new Date(start.getTime() + step * 1000)
      const before = walked.store.sequence
      if (walked.store.apply(operation, { viewer, at }).status === 'refused') {
        expect(walked.store.sequence).toBe(before)
        continue
      }
      saved.push({ operation, at })
      // This has to be read before the rebuild, or the rebuilt rows would be compared with
      // themselves.
      const derived = tablesOf(walked.file.database, DERIVED)
      walked.store.request({ method: 'rebuild-links', storeId }, viewer)
      expect(derived, `step ${step}`).toEqual(tablesOf(walked.file.database, DERIVED))
    }
    expect(saved).toHaveLength(150)

    const again: StoreInFile = begin()
    for (const { operation, at } of saved) again.store.apply(operation, { viewer, at })
    // Each run of a feed marks its entries by chance.
    for (const { file } of [walked, again]) file.database.run(`UPDATE operations SET mark = ''`)
    expect(tablesOf(again.file.database, WRITTEN)).toEqual(tablesOf(walked.file.database, WRITTEN))
  },
  60_000,
)
