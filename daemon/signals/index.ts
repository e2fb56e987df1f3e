/**
 * Tells every process of the service that something was saved. Each kind of news has a counter in
 * the shared state, which a listener compares with what it last saw: a burst melts into one call and
 * nothing is lost between processes. A bell beside the counters only makes listeners look sooner.
 *
 * Raise a signal for a real change, once the new state can be read; never for a read.
 */

import { type FSWatcher, watch, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'

export const SIGNALS = [
  'endpoint',
  'sync',
  'account',
  'notifications',
  'environment',
  'browsers',
  'calendar-sync',
  'plugins',
  /** Changes of the execution registry by an application's own command: it tells its own pages. */
  'sessions',
  /** All other changes of the execution registry. */
  'sessions-elsewhere',
] as const
export type Signal = (typeof SIGNALS)[number]

export type SignalCounts = Partial<Record<Signal, number>>

export interface Signals {
  raise(signal: Signal): void
  /** Makes listeners look at once, for news that has a counter of its own. */
  ring(): void
  counts(): SignalCounts
  /** Calls back at first, soon after any signal or ring of any process, and now and then without one. */
  listen(look: () => void): () => void
}

/** How often a listener looks without having heard the bell, in milliseconds. */
const ROUND = 2000

export function openSignals(context: Context): Signals {
  const { folder, log } = context.system
  const bell = folder.bell
  const state = context.use(openState)

  /** What the news is of has been done, and must not seem to have failed because this does. */
  function tell(news: () => void) {
    try {
      news()
    } catch (failure) {
      log.fault(failure)
    }
  }

  function ring() {
    tell(() => writeFileSync(join(bell, 'ring'), '!', { mode: 0o600 }))
  }

  /** Systems limit how many watchers there are. Without one the rounds bring all news, only later. */
  function watchBell(look: () => void): FSWatcher | undefined {
    try {
      const watcher = watch(bell, look)
      return watcher.on('error', () => watcher.close())
    } catch (failure) {
      log.fault(failure)
    }
  }

  return {
    raise(signal) {
      const count = `INSERT INTO signals VALUES (?, 1)
        ON CONFLICT (type) DO UPDATE SET count = count + 1`
      tell(() => state.run(count, signal))
      ring()
    },
    ring,
    counts() {
      const rows = state.all<{ type: Signal; count: number }>('SELECT type, count FROM signals')
      return Object.fromEntries(rows.map(({ type, count }) => [type, count]))
    },
    listen(look) {
      let waiting: NodeJS.Immediate | undefined
      const soon = () => {
        waiting ??= setImmediate(() => {
          waiting = undefined
          try {
            look()
          } catch (failure) {
            // The next round looks again.
            log.fault(failure)
          }
        })
      }
      const watcher = watchBell(soon)
      const rounds = setInterval(soon, ROUND)
      // What was saved before the watcher stood rang for nobody.
      soon()
      return () => {
        watcher?.close()
        clearInterval(rounds)
        if (waiting) clearImmediate(waiting)
      }
    },
  }
}
