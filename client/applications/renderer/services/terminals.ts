/** This computer's terminals, which open as tabs beside whatever else is open. */
import type { EnvironmentNavigation } from '@zarvo/features/environments'
import {
  type DeskTerminals,
  loadDeskTerminals,
  type TerminalServers,
} from '@zarvo/features/terminals'
import { useErrorsStore } from '@zarvo/modules/errors'
import { useUsageStore } from '@zarvo/modules/usage'
import { effectScope, getCurrentInstance, ref, shallowReactive, watch } from 'vue'
import type { Regions } from './regions.ts'

/** This computer is the only one whose terminals a window can reach. */
const servers: TerminalServers = {
  servers: () => Promise.resolve({ online: [], offline: false }),
  terminals: () => Promise.resolve([]),
}

export type Terminals = ReturnType<typeof createTerminals>

export function createTerminals(environments: EnvironmentNavigation, regions: Regions) {
  const errors = useErrorsStore()
  const usage = useUsageStore()
  const app = getCurrentInstance()?.appContext.app
  const scope = effectScope()
  let loading: Promise<DeskTerminals> | undefined

  async function loadDesk(): Promise<DeskTerminals> {
    const createDeskTerminals = await loadDeskTerminals()
    const create = () =>
      createDeskTerminals(environments, {
        show: (...place) => regions.workspace?.showResource(...place),
        close: (paneId) => regions.workspace?.closeResource(paneId),
        active: (paneId) => regions.workspace?.resourceActive(paneId) ?? false,
        report: (message) => void errors.report(message, { source: 'Zarvo' }),
        opened: () => usage.record('terminal_opened'),
      })
    const desk = scope.run(() => app?.runWithContext(create))
    if (!desk) throw new Error('The window has gone')
    state.desk = desk
    return desk
  }

  /** The terminals as they are saved here, each attached again. */
  async function load(): Promise<DeskTerminals['host']> {
    loading ??= loadDesk()
    const { host } = await loading
    await host.load()
    return host
  }

  /** For what the person asks for: a window in a browser connects to this computer only then. */
  async function reach(): Promise<DeskTerminals['host']> {
    if (!environments.canOpenRuntime) await environments.connect()
    return load()
  }

  const isWanted = ref(false)
  const hasSaved = () => environments.environmentResources.some(({ kind }) => kind === 'terminal')
  watch(
    () => environments.canOpenRuntime && (isWanted.value || hasSaved()),
    // Why it fails shows where the person needs a terminal.
    (can) => can && load().catch(() => undefined),
    { immediate: true },
  )

  const state = shallowReactive({
    /** Missing while nobody has a terminal, or this computer could not be reached. */
    desk: undefined as DeskTerminals | undefined,
    /** The terminals of the person's other servers. */
    servers,
    /** Something shows terminals: they are loaded as soon as that can be. */
    want: () => void (isWanted.value = true),
    /** Makes a terminal in a folder, or where agents work. */
    async createTerminal(directory?: string): Promise<void> {
      const host = await reach()
      await host.counted()
      host.createTerminal(directory)
    },
    async openTerminal(id: string): Promise<void> {
      const host = await reach()
      await host.openSaved(id)
    },
    async rename(id: string, name: string): Promise<void> {
      const host = await reach()
      await host.resourceAction(id, 'rename', name)
    },
    async act(id: string, action: string): Promise<void> {
      await state.desk?.host.resourceAction(id, action)
    },
  })
  return state
}
