/**
 * Long random walks of devices that share a store over bad lines: `npm run bench sync-walk 500 80` walks
 * the seeds from 500 on, 80 of them. A seed that fails fails again, and says where two copies differ.
 */

import { walkSync } from '../daemon/test/sync-walk.ts'

const [from = 1, count = 30] = process.argv.slice(2).map(Number)
let saved = 0
const failed: number[] = []
for (let seed = from; seed < from + count; seed += 1) {
  // In turn: one person's store and one that several share, with and without backups.
  const several = seed % 4 >= 2
  const kind = several ? 'workspace' : 'personal'
  const restores = seed % 2 === 0
  const walk = { devices: 3, rounds: 30, changes: 10, kind, restores, several } as const
  try {
    saved += (await walkSync(seed, walk)).saved
  } catch (failure) {
    failed.push(seed)
    console.error(failure)
  }
}
console.log(`${count - failed.length} of ${count} walks ended equal, after ${saved} changes`)
if (failed.length > 0) throw new Error(`These seeds failed: ${failed.join(', ')}`)
