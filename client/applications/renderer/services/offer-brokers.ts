import type { PluginServices } from '@zarvo/features/plugins'
import { getCurrentInstance } from 'vue'
import type { createPluginBrokers } from './plugin-brokers.ts'

type Brokers = ReturnType<typeof createPluginBrokers>

/** Each is listed, for the window to offer it before it is there. */
const OPENERS: Record<keyof Brokers, true> = {
  openTasks: true,
  openCalendar: true,
  openSearch: true,
  openRecords: true,
  openRelations: true,
  openComments: true,
  openUsage: true,
  openFolder: true,
  openProcesses: true,
}

/** What answers plugins, which loads with the first that asks for something. */
export function offerBrokers(
  ...parts: Parameters<typeof createPluginBrokers>
): Pick<PluginServices, keyof Brokers> {
  const app = getCurrentInstance()?.appContext.app
  let brokers: Brokers | undefined
  const opener =
    (name: keyof Brokers): NonNullable<PluginServices[keyof Brokers]> =>
    async (client) => {
      const { createPluginBrokers } = await import('./plugin-brokers.ts')
      const open = () => (brokers ??= createPluginBrokers(...parts))[name](client)
      // Only what is made within the application speaks the person's language.
      return app ? app.runWithContext(open) : open()
    }
  const names = Object.keys(OPENERS) as (keyof Brokers)[]
  return Object.fromEntries(names.map((name) => [name, opener(name)]))
}
