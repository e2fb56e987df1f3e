/** What plugins can reach of the application: one broker for each family of requests. */
import type { SourceBridge } from '@zarvo/modules/daemon-bridge'
import type { PluginServices } from '../plugins/index.ts'
import { openPluginCalendar } from './calendar.ts'
import { openPluginComments } from './comments.ts'
import type { BrokerContent } from './content.ts'
import { type BrokerFolder, openPluginFolder } from './folder.ts'
import { openPluginProcesses } from './processes.ts'
import { programsInFolder } from './programs.ts'
import { openPluginRecords } from './records.ts'
import { openPluginRelations } from './relations.ts'
import { openPluginSearch } from './search.ts'
import { openPluginTasks } from './tasks.ts'
import { type BrokerUsage, openPluginUsage } from './usage.ts'

export type { BrokerContent, BrokerFolder, BrokerUsage }

/**
 * The parts are shared by the brokers of all plugins. What differs from plugin to plugin comes
 * with the client when a broker is opened.
 */
export interface BrokerParts {
  content: BrokerContent
  folder: BrokerFolder
  reachFolder: () => Promise<boolean>
  usage: BrokerUsage
  bridge: Pick<SourceBridge, 'pluginProcess'>
}

/**
 * Nothing is opened here: each entry is a function that makes a new broker when called, so state
 * such as text handles is not shared between two openings.
 */
export function pluginBrokers({ content, folder, reachFolder, usage, bridge }: BrokerParts) {
  return {
    openTasks: (client) => openPluginTasks(content, client),
    openCalendar: (client) => openPluginCalendar(content, client),
    openSearch: () => openPluginSearch(content),
    openRecords: (client) => openPluginRecords(content, client),
    openRelations: (client) => openPluginRelations(content, client),
    openComments: (client) => openPluginComments(content, client),
    openUsage: (client) => openPluginUsage(usage, client),
    openFolder: ({ core }) => openPluginFolder(folder, core),
    // The opening is handed over as a function, together with `reachFolder`, so it doesn't run in
    // this line. A manifest without executables declares an empty list.
    openProcesses: ({ manifest }) =>
      programsInFolder(() => openPluginProcesses(bridge, manifest.executables ?? []), reachFolder),
  } satisfies Partial<PluginServices>
}
