/** This computer's terminals, which open as tabs beside whatever else is open. */
import type { EnvironmentNavigation } from '@zarvo/features/environments'
import { createDeskTerminals, type DeskTerminals } from '@zarvo/features/terminals'
import { useErrorsStore } from '@zarvo/modules/errors'
import { useUsageStore } from '@zarvo/modules/usage'
import { watch } from 'vue'
import type { Regions } from './regions.ts'

export interface Terminals extends DeskTerminals {
  /** Makes a terminal in a folder, or where agents work. */
  createTerminal(directory?: string): Promise<void>
  openTerminal(id: string): Promise<void>
}

export function createTerminals(environments: EnvironmentNavigation, regions: Regions): Terminals {
  const errors = useErrorsStore()
  const usage = useUsageStore()
  const terminals = createDeskTerminals(environments, {
    show: (...place) => regions.workspace?.showResource(...place),
    close: (paneId) => regions.workspace?.closeResource(paneId),
    active: (paneId) => regions.workspace?.resourceActive(paneId) ?? false,
    report: (message) => void errors.report(message, { source: 'Zarvo' }),
    opened: () => usage.record('terminal_opened'),
  })
  const { host } = terminals

  watch(
    () => environments.canOpenRuntime,
    // What it fails at shows where the person needs it.
    (can) => can && host.load().catch(() => undefined),
    { immediate: true },
  )

  return {
    ...terminals,
    async createTerminal(directory) {
      await host.load()
      host.createTerminal(directory)
    },
    async openTerminal(id) {
      await host.load()
      host.openResource(id)
    },
  }
}
