/**
 * This device's terminals in the window. They belong to no Desk: each one runs, is listed and can be
 * acted on whether or not a tab shows it, and whichever Desk is chosen.
 */
import { terminalName } from '@zarvo/contracts/daemon'
import { agentsFolder, ENVIRONMENT_WORK_ID } from '@zarvo/contracts/daemon/execution-identity'
import type { ExecutionTerminal } from '@zarvo/contracts/daemon/execution-registry'
import { errorMessage } from '@zarvo/modules/errors'
import { terminalBridge } from '@zarvo/modules/terminal-protocol'
import {
  createTerminalWorkspace,
  type LayoutSide,
  type SavedPane,
  type TerminalPane,
} from '@zarvo/modules/workspace-layout'
import { computed, proxyRefs, ref, watch } from 'vue'
import {
  environmentTerminals,
  type TerminalEnvironment,
  terminalPane,
} from './environment-terminals.ts'
import { accepted, type TerminalBridge } from './session/bridge.ts'

/** What the terminals need of the window's tabs. */
export interface TerminalTabs {
  /** Opens or shows the pane's tab, beside the one of another pane when a side is given. */
  show: (paneId: string, referencePaneId?: string, side?: LayoutSide) => void
  close: (paneId: string) => void
  active: (paneId: string) => boolean
  report: (message: string) => void
  /** The person made a new terminal. */
  opened: () => void
}

/** A pane as lists show it. */
export interface TerminalResource {
  id: string
  label: string
  /** It runs a command-line agent, which other lists show. */
  agent: boolean
  sessionId?: string
  /** An English code, worded by `terminalStatusText`. */
  status: string
  running: boolean
  selected: boolean
  canStart: boolean
  canSplit: boolean
}

/** Terminals that have not answered by then, in milliseconds, count as running. */
const MOST_COUNTING = 5000

export type DeskTerminals = ReturnType<typeof createDeskTerminals>

export function createDeskTerminals(
  environments: TerminalEnvironment,
  tabs: TerminalTabs,
  bridge: TerminalBridge = terminalBridge(),
) {
  /** The runtime's folder; it stays known while the connection is away. */
  const project = computed<string | undefined>(
    (last) => environments.environmentRuntime?.project ?? last,
  )
  /** Where another runtime waits for the person's word, no view asks it for what the last one ran. */
  const ready = computed(() => {
    const { canOpenRuntime, environmentStatus } = environments
    return (
      canOpenRuntime && environmentStatus.state !== 'unavailable' && project.value !== undefined
    )
  })
  const loaded = ref(false)
  let loading: Promise<void> | undefined

  const registry = environmentTerminals(environments, () =>
    project.value === undefined ? undefined : agentsFolder(project.value),
  )
  const terminals = createTerminalWorkspace({
    workId: () => ENVIRONMENT_WORK_ID,
    project: () => project.value,
    ready: () => ready.value,
    retain: registry.retain,
    error: tabs.report,
    opened: tabs.opened,
    showResource: (pane, reference, side) => tabs.show(pane.id, reference?.id, side),
    // Each pane has a tab of its own.
    show: () => undefined,
    remove: () => undefined,
  })
  const { resources, full, label } = terminals
  const find = (id: string) => resources.value.find((pane) => pane.id === id)

  async function savedPanes() {
    const { resources: saved } = await environments.readEnvironment()
    return saved
      .filter((record): record is ExecutionTerminal => record.kind === 'terminal')
      .map(terminalPane)
  }

  async function loadNow(): Promise<void> {
    await environments.attachEnvironment()
    if (!loaded.value) {
      terminals.restore(ENVIRONMENT_WORK_ID, { resources: await savedPanes(), views: [] })
      loaded.value = true
    }
    terminals.startRestored()
  }

  /** Saved terminals count as starting until the host has said which of them still run. */
  async function counted(): Promise<void> {
    const isCounting = () =>
      full.value &&
      resources.value.some(({ runtimeId, status }) => runtimeId && status === 'Starting…')
    if (!isCounting()) return
    await new Promise<void>((resolve) => {
      const done = () => {
        stop()
        resolve()
      }
      const stop = watch(isCounting, done)
      setTimeout(done, MOST_COUNTING)
    })
  }

  /** Answers whether the pane's process is gone. */
  async function terminate(pane: TerminalPane): Promise<boolean> {
    const view = terminals.views.get(pane.id)
    if (view?.terminate) return view.terminate()
    if (pane.runtimeId) await accepted(bridge.terminate(pane.runtimeId))
    return true
  }

  async function stop(pane: TerminalPane): Promise<boolean> {
    if (!(await terminate(pane))) return false
    pane.running = false
    pane.status = 'Stopped'
    return true
  }

  async function rename(pane: TerminalPane, wanted: string): Promise<void> {
    const name = terminalName(wanted)
    if (!name) return
    await registry.retain({ ...pane, name })
    pane.name = name
  }

  async function remove(pane: TerminalPane): Promise<void> {
    if (!(await stop(pane))) return
    await registry.remove(pane.id)
    terminals.removeResource(pane)
    tabs.close(pane.id)
  }

  const actions: Partial<Record<string, (pane: TerminalPane, name?: string) => unknown>> = {
    'open-right': ({ id }) => tabs.show(id, undefined, 'right'),
    'open-below': ({ id }) => tabs.show(id, undefined, 'bottom'),
    rename: (pane, name = '') => rename(pane, name),
    clear: ({ id }) => terminals.views.get(id)?.clear?.(),
    restart: (pane) => terminals.start(pane, true),
    'split-right': (pane) => terminals.splitResource(pane, 'right', true),
    'split-below': (pane) => terminals.splitResource(pane, 'bottom', true),
    stop,
    remove,
  }

  const host = proxyRefs({
    ready,
    /** What was saved is restored: a pane that is not held does not exist any more. */
    loaded,
    project,
    bridge,
    terminals,
    resources: computed(() =>
      resources.value.map((pane): TerminalResource => {
        const { id, agent, running } = pane
        const status = running ? 'Running' : pane.status
        return {
          id,
          label: label(pane),
          agent: agent !== undefined,
          ...(agent && { sessionId: agent.sessionId }),
          // Whatever became of it shows once this device can be asked again.
          status: ready.value ? status : 'Disconnected',
          running,
          selected: tabs.active(id),
          canStart: !agent && ready.value && (running || !full.value),
          canSplit: terminals.canSplitResource(pane, true),
        }
      }),
    ),

    /** Attaches this device's runtime and takes in the terminals that are saved there. */
    load: (): Promise<void> =>
      (loading ??= loadNow().finally(() => {
        loading = undefined
      })),

    openResource(id: string, side?: LayoutSide): void {
      const pane = find(id)
      if (!pane) return
      if (side) tabs.show(id, undefined, side)
      else terminals.openResource(pane)
    },
    /** Opens a terminal that another window may have made since this one restored what was saved. */
    async openSaved(id: string): Promise<void> {
      const saved = find(id) ? undefined : (await savedPanes()).find((pane) => pane.id === id)
      if (saved) {
        terminals.adopt(ENVIRONMENT_WORK_ID, saved)
        terminals.startRestored()
      }
      host.openResource(id)
    },
    async resourceAction(id: string, action: string, name?: string): Promise<void> {
      const pane = find(id)
      if (!pane) return
      try {
        await actions[action]?.(pane, name)
      } catch (failure) {
        tabs.report(errorMessage(failure))
      }
    },
    counted,
    createTerminal: (directory?: string) => terminals.create(undefined, directory),
    openAgent: terminals.openAgent,
    agentBackends: terminals.agentBackends,
    retain: (pane: SavedPane) => registry.retain(pane),
  })

  return {
    host,
    targets: terminals.targets,
    target: terminals.target,
    find(paneId: string) {
      const pane = find(paneId)
      return pane && { host, pane }
    },
  }
}
