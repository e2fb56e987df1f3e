import { commonEnds } from '@zarvo/content-domain/shared-text'
import { diffIndices } from 'node-diff3'

/** A run of one list and the run of another that stands in its place. */
export interface Difference {
  removed: { at: number; count: number }
  inserted: { at: number; count: number }
}

/** Where two lists differ. Lists that were changed in one place are compared there alone. */
export function differences(before: string[], after: string[]): Difference[] {
  const { start, end } = commonEnds(before, after)
  return diffIndices(
    before.slice(start, before.length - end),
    after.slice(start, after.length - end),
  ).map(({ buffer1, buffer2 }) => ({
    removed: { at: buffer1[0] + start, count: buffer1[1] },
    inserted: { at: buffer2[0] + start, count: buffer2[1] },
  }))
}
