/** What happens in the window, for the plugin that reports it, and what plugins add to that. */
import { plainCopy } from '@zarvo/basics/json'
import { usageEvent } from '@zarvo/plugin-sdk/usage-events'
import type { useUsageStore } from '@zarvo/modules/usage'
import type { Broker, BrokerClient } from '../plugins/index.ts'
import { anything, createBroker, optional, takes } from './broker.ts'

type UsageStore = ReturnType<typeof useUsageStore>

export interface BrokerUsage extends Pick<UsageStore, 'observe' | 'record'> {
  /** Who and what reports usage from this window. */
  context(): Promise<unknown>
  /** Calls back after each change of the person. */
  watch(listener: () => void): () => void
}

export function openPluginUsage(usage: BrokerUsage, { manifest, emit }: BrokerClient): Broker {
  const endings: (() => void)[] = []
  let isDisposed = false

  async function tellContext(): Promise<void> {
    const context = await usage.context().catch(() => undefined)
    if (context && !isDisposed) emit({ type: 'context', context: plainCopy(context) })
  }

  return createBroker<'usage'>({
    unsupported: 'Unsupported usage request.',
    methods: {
      context: takes([], async () => {
        const context = await usage.context()
        if (isDisposed) throw new Error('Plugin runtime has been revoked.')
        // Plugins listen before they ask, so nothing of what was held for them is missed.
        if (endings.length === 0) {
          endings.push(
            usage.observe((event) => emit({ type: 'event', event: plainCopy(event) })),
            usage.watch(() => void tellContext()),
          )
        }
        return plainCopy(context)
      }),
      record: takes([anything, optional(anything)], (name, properties) => {
        const checked = usageEvent(name, properties)
        usage.record(checked.name, checked.properties, manifest.id)
      }),
    },
    endings: [
      () => {
        isDisposed = true
        for (const end of endings) end()
      },
    ],
  })
}
