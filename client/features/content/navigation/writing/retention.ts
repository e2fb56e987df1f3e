/**
 * What this window holds that the journal does not have yet. Drafts are written there one after the
 * other, and operations wait for them, so that both get there in the order they were made.
 */

import { Queue } from '@zarvo/basics/queue'
import { shallowRef } from 'vue'

export type Retention = ReturnType<typeof createRetention>

export function createRetention() {
  const writes = new Queue()
  const missing = new Set<string>()
  const unsafe = shallowRef(false)

  return {
    /** Closing the window now would lose something. */
    unsafe,
    write: writes.run,
    written: writes.idle,
    /** A journal key has a newer value here than in the journal. */
    hold(key: string): void {
      missing.add(key)
      unsafe.value = true
    },
    lacks: (key: string) => missing.has(key),
    /** The journal holds the latest value of a key, or need not hold it any more. */
    release(key: string): void {
      missing.delete(key)
      unsafe.value = missing.size > 0
    },
  }
}
