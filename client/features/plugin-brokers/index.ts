/**
 * What plugins can reach of the application: one broker for each family of requests. None of them is
 * loaded before a plugin asks for something.
 */
import type { SourceBridge } from '@zarvo/modules/daemon-bridge'
import { getCurrentInstance } from 'vue'
import type { Broker, BrokerClient, PluginServices } from '../plugins/index.ts'
import type { BrokerContent } from './content.ts'
import type { BrokerFolder } from './folder.ts'
import type { BrokerUsage } from './usage.ts'

export type { BrokerContent } from './content.ts'
export type { BrokerFolder } from './folder.ts'

export interface BrokerParts {
  content: BrokerContent
  folder: BrokerFolder
  usage: BrokerUsage
  bridge: () => Pick<SourceBridge, 'pluginProcess'>
}

type Brokers = typeof import('./brokers.ts')
type Open = (brokers: Brokers, client: BrokerClient) => Broker | Promise<Broker>

/** Made with the window's other services. */
export function pluginBrokers({ content, folder, usage, bridge }: BrokerParts) {
  const app = getCurrentInstance()?.appContext.app

  /** Texts are in the person's language only for what is made within the application. */
  const lazily = (open: Open) => async (client: BrokerClient) => {
    const brokers = await import('./brokers.ts')
    return app ? app.runWithContext(() => open(brokers, client)) : open(brokers, client)
  }
  return {
    openTasks: lazily((brokers, client) => brokers.openPluginTasks(content, client)),
    openCalendar: lazily((brokers, client) => brokers.openPluginCalendar(content, client)),
    openSearch: lazily((brokers) => brokers.openPluginSearch(content)),
    openRecords: lazily((brokers, client) => brokers.openPluginRecords(content, client)),
    openRelations: lazily((brokers, client) => brokers.openPluginRelations(content, client)),
    openComments: lazily((brokers, client) => brokers.openPluginComments(content, client)),
    openUsage: lazily((brokers, client) => brokers.openPluginUsage(usage, client)),
    openFolder: lazily((brokers, { core }) => brokers.openPluginFolder(folder, core)),
    openProcesses: lazily((brokers, { manifest }) =>
      brokers.openPluginProcesses(bridge(), manifest.executables ?? []),
    ),
  } satisfies Partial<PluginServices>
}
