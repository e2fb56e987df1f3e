/**
 * A desktop window that was never here binds itself, once the endpoint has been seen. When that fails
 * it tries again after later observations, each time after a longer pause: an attempt may itself be
 * what the next observation hears of.
 */

import { Pauses } from '@zarvo/basics/pauses'
import type { EnvironmentsStore } from '../environments.ts'
import type { Binding } from './binding.ts'
import type { Clock } from './clock.ts'
import type { Runtime } from './runtime.ts'

export function createFirstBinding(
  store: EnvironmentsStore,
  binding: Binding,
  runtime: Runtime,
  clock: Clock,
) {
  const pauses = new Pauses(1000, 30_000)
  let isWanted = false
  let nextAt = 0
  let binds: Promise<void> | undefined

  async function bind() {
    try {
      await binding.attach()
    } catch (failure) {
      runtime.fail(failure)
    }
    nextAt = clock.now() + pauses.next()
    binds = undefined
  }

  return {
    want(wanted: boolean): void {
      isWanted = wanted
    },
    /** Binds the window if it should be and can be. */
    resume(): Promise<void> | undefined {
      if (!isWanted || store.attached || !store.reachable || clock.now() < nextAt) return binds
      return (binds ??= bind())
    },
  }
}
