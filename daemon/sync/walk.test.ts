/*
 * Sends three devices through twenty rounds for each of three fixed seeds, where each case changes
 * a few fields of `short`.
 */
import { expect, test } from 'vitest'
import { type Walk, walkSync } from '../test/sync-walk.ts'

const short: Walk = { devices: 3, rounds: 20, changes: 8, kind: 'personal', restores: false }

test.each<[string, number, Partial<Walk>]>([
  ['one person', 1, {}],
  ['people who share with one another', 4, { kind: 'workspace', several: true }],
  ['one person whose cloud comes back from backups', 3, { restores: true }],
])(
  'devices of %s become equal, whatever their lines do (seed %i)',
  async (_, seed, walk) => {
    const { saved } = await walkSync(seed, { ...short, ...walk })
    // Keeps a walk from passing in which hardly anything was saved.
    expect(saved).toBeGreaterThan(30)
  },
  60_000,
)
