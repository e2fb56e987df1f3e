/**
 * What the window hands to plugins of itself: its content, the open folder and what happens in it. This
 * loads when a plugin first asks for any of it.
 */
import { useAccountStore } from '@zarvo/features/account'
import {
  type ContentNavigation,
  followRelations,
  type WorkContentServices,
} from '@zarvo/features/content'
import { useEnvironmentsStore } from '@zarvo/features/environments'
import {
  type BrokerContent,
  type BrokerFolder,
  pluginBrokers,
} from '@zarvo/features/plugin-brokers'
import { executionValue, type ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { sourceBridge } from '@zarvo/modules/daemon-bridge'
import type { ChooseDesk } from './choose-desk.ts'
import type { Regions } from './regions.ts'
import type { createUsageContext } from './usage.ts'

export function createPluginBrokers(
  navigation: ContentNavigation,
  work: WorkContentServices,
  chooseDesk: ChooseDesk,
  regions: Regions,
  usage: ReturnType<typeof createUsageContext>,
  reachFolder: () => Promise<boolean>,
) {
  const account = useAccountStore()
  followRelations(navigation)
  const content: BrokerContent = {
    navigation,
    work,
    person() {
      if (!account.account) return undefined
      const { accountId, thumbnail: picture } = account
      return { name: account.account.name, accountId, picture }
    },
    chooseWork: chooseDesk,
    activeView: () => regions.workspace?.activePlugin,
    nudgeCalendarSync() {
      // Calendars elsewhere are kept up without it too, only later.
      void sourceBridge()
        .calendarSync({ type: 'nudge' })
        .catch(() => undefined)
    },
  }
  const folder = openFolder()
  return pluginBrokers({ content, folder, reachFolder, usage, bridge: sourceBridge() })
}

function openFolder(): BrokerFolder {
  const environments = useEnvironmentsStore()

  /** A service that has to be updated first is told of in the window as well. */
  function valueOf<Value>(result: ServiceResult<Value>): Value {
    if (!result.ok && result.daemonUpdate) environments.daemonUpdate = result.daemonUpdate
    return executionValue(result)
  }

  return {
    identity() {
      const session = environments.sourceSession
      if (!session) return undefined
      const { workspace, project } = session
      return { id: workspace.daemonFolderId, generation: workspace.generation, ...project }
    },
    list: async (path) => valueOf(await sourceBridge().listDirectory(path)),
    async read(path) {
      const { source } = valueOf(await sourceBridge().readProjectFile(path))
      if (source === undefined) throw new Error('Choose a text file.')
      return source
    },
  }
}
