/*
 * Runs delayed callbacks that are cancelled when the surrounding Vue scope is disposed; a callback
 * asked for after that is ignored.
 */
import { getCurrentScope, onScopeDispose } from 'vue'

export type Timers = ReturnType<typeof createTimers>

/** Timers that end with the scope that they were made in. */
export function createTimers() {
  const running = new Set<ReturnType<typeof setTimeout>>()
  let hasEnded = false
  // Outside a scope nothing cancels the callbacks, so each runs when its time comes.
  if (getCurrentScope()) {
    onScopeDispose(() => {
      hasEnded = true
      for (const timer of running) clearTimeout(timer)
    })
  }

  return {
    after(milliseconds: number, action: () => void): void {
      if (hasEnded) return
      const timer = setTimeout(() => {
        running.delete(timer)
        action()
      }, milliseconds)
      running.add(timer)
    },
  }
}
