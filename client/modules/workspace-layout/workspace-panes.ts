/** The panes and views that a window holds, how they are named, and how many may run. */
import { errorMessage } from '@zarvo/basics/error-message'
import { cutText } from '@zarvo/basics/text'
import { useMessages } from '@zarvo/ui/messages'
import { computed, nextTick, reactive, shallowReactive } from 'vue'
import { layoutMessages } from './messages.ts'
import {
  isWindowsPath,
  MAX_NAME,
  savedPane,
  type SavedPane,
  type SavedTerminalTab,
} from './saved-layout.ts'
import { type LayoutSide, layoutPanes } from './terminal-layout.ts'

export const MAX_RUNNING = 16

export interface TerminalPane extends SavedPane {
  /** The view that holds the pane; empty for a pane on its own. */
  tabId: string
  workId: string
  /** What the program in it calls itself. */
  title: string
  shell: string
  /** An English code, which views word for the person. */
  status: string
  running: boolean
  /** Whether the pane's session may start its process, or attach to it. */
  autoStart: boolean
  /** Lets an agent's pane start. It is never kept. */
  agentToken?: string
}

export interface TerminalTab extends Omit<SavedTerminalTab, 'panes'> {
  workId: string
}

/** What a mounted session offers, whether or not it can be seen. */
export interface TerminalHandle {
  focus?: () => void
  start?: (restart?: boolean) => unknown
  reconnect?: () => void
  terminate?: () => Promise<boolean>
  clear?: () => void
}

export interface TerminalWorkspaceOptions {
  workId: () => string | undefined
  /** Terminals can be started now. */
  ready: () => boolean
  /** Brings a view to the front. */
  show: (tab: TerminalTab) => void
  remove: (tab: TerminalTab) => void
  project?: () => string | undefined
  /** Where the files of panes may lie; the project alone without it. */
  fileRoots?: () => readonly string[]
  /** Shows a pane outside any view, beside another one when a side is given. */
  showResource?: (pane: TerminalPane, reference?: TerminalPane, side?: LayoutSide) => void
  error?: (message: string) => void
  /** Keeps a new pane before anything starts in it. */
  retain?: (pane: SavedPane) => Promise<unknown>
  /** A new terminal was made by the person. */
  opened?: () => void
}

/** What the local service answers when an agent's session is to run in a terminal. */
export interface AgentLaunch {
  workId: string
  sessionId: string
  providerName: string
  title: string
  directory: string
  token: string
}

export interface NewPane {
  profile?: string
  agent?: AgentLaunch
  /** A new terminal starts in the folder of this one. */
  source?: TerminalPane
  directory?: string
}

export type WorkspacePanes = ReturnType<typeof createPanes>

export const agentPaneName = (providerName: string, title: string) =>
  cutText(`${providerName} · ${title}`, MAX_NAME)

/** The last part of a path; only those of Windows are also split at a backslash. */
function fileName(path: string): string {
  const separators = isWindowsPath(path) ? /[\\/]/ : /\//
  return path.split(separators).at(-1) ?? path
}

/** The lowest number, from 1, whose name is free. */
export function freeName(name: (index: number) => string, taken: readonly string[]): string {
  let index = 1
  while (taken.includes(name(index))) index += 1
  return name(index)
}

export function createPanes(options: TerminalWorkspaceOptions) {
  const messages = useMessages(layoutMessages)
  const texts = () => messages.value.terminals
  const tabs = reactive<TerminalTab[]>([])
  const panes = reactive<TerminalPane[]>([])
  const views = shallowReactive(new Map<string, TerminalHandle>())

  const resources = computed(() =>
    panes.filter((pane) => pane.workId === options.workId() && !pane.file),
  )
  const full = computed(
    () =>
      panes.filter((pane) => !pane.file && (pane.running || pane.status === 'Starting…')).length >=
      MAX_RUNNING,
  )

  function members(tab: TerminalTab): TerminalPane[] {
    const own = panes.filter(({ tabId }) => tabId === tab.id)
    const order = layoutPanes(tab.layout)
    const place = ({ id }: TerminalPane) => (order.includes(id) ? order.indexOf(id) : order.length)
    return own.toSorted((one, other) => place(one) - place(other))
  }

  const focus = (tab: TerminalTab) => views.get(tab.activeId)?.focus?.()

  function select(tab: TerminalTab, pane?: TerminalPane, focusInput = true): void {
    if (pane) tab.activeId = pane.id
    if (focusInput) void nextTick(() => focus(tab))
  }

  async function retain(pane: TerminalPane, keep: (pane: SavedPane) => Promise<unknown>) {
    // Nothing may run that could not be found again.
    pane.autoStart = false
    pane.status = 'Saving binding…'
    try {
      await keep(savedPane(pane))
    } catch (failure) {
      pane.status = 'Binding not saved'
      options.error?.(errorMessage(failure))
      return
    }
    if (!panes.includes(pane)) return
    pane.status = 'Starting…'
    pane.autoStart = true
  }

  return {
    options,
    texts,
    tabs,
    panes,
    views,
    resources,
    full,
    members,
    focus,
    select,
    current: () => tabs.filter(({ workId }) => workId === options.workId()),
    show(tab: TerminalTab): void {
      select(tab)
      options.show(tab)
    },
    label: ({ name, file, title, shell }: TerminalPane): string =>
      name || (file && fileName(file)) || title || shell,

    add({ profile, agent, source, directory }: NewPane): TerminalPane | undefined {
      const workId = options.workId()
      if (workId === undefined) {
        options.error?.(texts().noDesk)
        return undefined
      }
      if (full.value || !options.ready()) return undefined
      const folder = agent?.directory ?? source?.directory ?? directory
      const pane = reactive<TerminalPane>({
        id: crypto.randomUUID(),
        tabId: '',
        workId,
        name: agent
          ? agentPaneName(agent.providerName, agent.title)
          : freeName(
              texts().terminal,
              resources.value.map(({ name }) => name),
            ),
        ...(folder && { directory: folder }),
        ...(profile !== undefined && { profile }),
        weight: 1,
        title: '',
        shell: agent?.providerName ?? 'Terminal',
        status: 'Starting…',
        running: false,
        autoStart: true,
      })
      if (agent) {
        const { sessionId, providerName, title, token } = agent
        pane.agent = { sessionId, providerName, title, directory: agent.directory }
        pane.agentToken = token
      }
      panes.push(pane)
      if (!agent) options.opened?.()
      if (options.retain) void retain(pane, options.retain)
      return pane
    },
  }
}
