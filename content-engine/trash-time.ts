/**
 * The time by which the stores of a folder let go of things. What was erased because a clock was wrong
 * would be gone on every device, so this time doesn't jump along with the clock: it follows twice as
 * fast as hours pass, and takes no more than two days at once. A computer that was off for long catches
 * up soon, and a clock that is put right has done no harm.
 */

import { join } from 'node:path'
import { fieldsOf } from '@zarvo/basics/json'
import { readJsonFile, writePrivateFile } from '@zarvo/basics/node/private-file'
import { DAY } from '@zarvo/basics/time'
import { isWhole } from '@zarvo/basics/values'

const FILE = 'trash-time.json'
const PACE = 2
const MOST_AT_ONCE = 2 * DAY

/** Asked each time that the folder is looked after, which happens every hour. */
export function trashTime(folder: string, now: Date): Date {
  const path = join(folder, FILE)
  const clock = now.getTime()
  const { time, seen } = fieldsOf(readJsonFile(path))
  const next = isWhole(time, 0) && isWhole(seen, 0) ? following(time, seen, clock) : clock
  try {
    writePrivateFile(path, JSON.stringify({ time: next, seen: clock }))
  } catch {
    // Without room it goes on from where it was.
  }
  return new Date(Math.min(next, clock))
}

/** It never goes back: a clock that is early at each start would hold it up for ever. */
function following(time: number, seen: number, clock: number): number {
  const passed = Math.max(clock - seen, 0)
  return Math.max(time, Math.min(clock, time + Math.min(passed * PACE, MOST_AT_ONCE)))
}
