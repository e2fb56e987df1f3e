/**
 * What happens in the window, for those who observe it; they alone decide whether anything leaves the
 * device. Recording never fails, because usage is no reason for an action of the person to fail.
 */
import { Listeners, tell } from '@zarvo/basics/listeners'
import {
  type CheckedUsageEvent,
  usageEvent,
  type UsageEventName,
  type UsageProperties,
} from '@zarvo/plugin-sdk/usage-events'
import { defineStore } from 'pinia'

export type UsageEvent = CheckedUsageEvent & {
  /** The moment of recording, in UTC. */
  time: string
  /** The plugin that recorded it. */
  source?: string
}

const MOST_HELD = 100

export const useUsageStore = defineStore('usage', () => {
  const observers = new Listeners<UsageEvent>()
  /**
   * The window's start, for the first observer. Once it has gone, what happens while nobody observes
   * is never told to anybody.
   */
  let start: UsageEvent[] | undefined = []

  /** An event that the catalog refuses is dropped. */
  function record<Name extends UsageEventName>(
    name: Name,
    properties?: UsageProperties<Name>,
    source?: string,
  ): void {
    const checked = checkedOrNothing(name, properties)
    if (!checked) return
    const event = { ...checked, time: new Date().toISOString(), ...(source && { source }) }
    observers.tell(event)
    if (observers.size === 0) start = start && [...start, event].slice(-MOST_HELD)
  }

  /** Calls back with each event from now on; the first observer also hears of the start. */
  function observe(observer: (event: UsageEvent) => void): () => void {
    const leave = observers.add(observer)
    const held = start ?? []
    start = undefined
    for (const event of held) tell(observer, event)
    return leave
  }

  /** The plugins have started: nothing is held for an observer that will not come. */
  function settle(observing: boolean): void {
    if (!observing) start = undefined
  }

  return { record, observe, settle }
})

function checkedOrNothing(name: string, properties?: object): CheckedUsageEvent | undefined {
  try {
    return usageEvent(name, properties)
  } catch {
    return undefined
  }
}
