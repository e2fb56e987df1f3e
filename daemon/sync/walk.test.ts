import { expect, test } from 'vitest'
import { walkSync } from '../test/sync-walk.ts'

const short = { devices: 3, rounds: 10, changes: 6 }

test.each([
  { name: 'one person', seed: 1, kind: 'personal', restores: false },
  { name: 'people who share with one another', seed: 2, kind: 'workspace', several: true },
  { name: 'a cloud that comes back from backups', seed: 3, kind: 'personal', restores: true },
] as const)(
  'devices of $name become equal, whatever their lines do (seed $seed)',
  async ({ name: _, ...walk }) => {
    const { saved } = await walkSync(walk.seed, { restores: false, ...short, ...walk })
    expect(saved).toBeGreaterThan(30)
  },
  60_000,
)
