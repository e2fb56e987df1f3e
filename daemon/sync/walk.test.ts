import { expect, test } from 'vitest'
import { walkSync } from '../test/sync-walk.ts'

const short = { devices: 3, rounds: 12, changes: 6 }

test.each([
  { seed: 1, kind: 'personal', restores: false },
  { seed: 2, kind: 'workspace', restores: false },
  { seed: 3, kind: 'personal', restores: true },
] as const)(
  'devices of a $kind store become equal, whatever their lines do (seed $seed)',
  async ({ seed, ...walk }) => {
    const { saved } = await walkSync(seed, { ...short, ...walk })
    expect(saved).toBeGreaterThan(30)
  },
  60_000,
)
