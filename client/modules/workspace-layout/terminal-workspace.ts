/**
 * A window's terminals, agent panes and files, by Desk. It decides names, limits, statuses and order,
 * and never talks to a terminal itself: each pane's process is driven by a session that is mounted for
 * it, which reads the pane's fields and is reached through `views`.
 */
import { qualifyLegacySessionId } from '@zarvo/contracts/daemon'
import type { AgentActivityEvent } from '@zarvo/contracts/daemon/workspace-events'
import { nextTick, reactive, shallowRef } from 'vue'
import {
  parseWorkLayout,
  savedPane,
  type SavedPane,
  type SavedResource,
  type WorkLayout,
} from './saved-layout.ts'
import { type LayoutSide, MAX_VIEW_PANES, parseTerminalLayout } from './terminal-layout.ts'
import {
  type AgentLaunch,
  agentPaneName,
  createPanes,
  MAX_RUNNING,
  type TerminalPane,
  type TerminalWorkspaceOptions,
} from './workspace-panes.ts'
import { createViews } from './workspace-views.ts'

interface AgentBackend {
  id: string
  provider: string
}

export type TerminalWorkspace = ReturnType<typeof createTerminalWorkspace>

/**
 * `createPanes` makes the reactive lists and `createViews` works on the same object, so a change
 * by either is seen by both and by the operations added here.
 */
export function createTerminalWorkspace(options: TerminalWorkspaceOptions) {
  const workspace = createPanes(options)
  const { texts, tabs, panes, views, resources, full, members, current, show } = workspace
  const tiles = createViews(workspace)
  // `addPane` is kept back from the public operations; only `openAgent` uses it here.
  const { addPane: _addPane, ...viewOperations } = tiles
  const targets = shallowRef<ReadonlyMap<string, HTMLElement>>(new Map())
  // A Desk is entered once its record has passed the checks. `restore` then ignores it, and
  // `adopt` begins to accept terminals for it.
  const restoredDesks = new Set<string>()
  // Remembered because the backends may be known before a Desk is restored; `restore` applies them
  // to its agents afterwards.
  let backends: readonly AgentBackend[] = []

  const isListed = (pane: TerminalPane) => pane.workId === options.workId() && panes.includes(pane)

  // Without a view the pane is only shown on its own. With one, a pane from elsewhere is moved
  // there and the result of `place` is returned, while a pane already in it just becomes active.
  // Undefined also covers a pane or view that is not on the current Desk.
  function openResource(pane: TerminalPane, viewId?: string): boolean | undefined {
    if (!isListed(pane)) return undefined
    if (viewId === undefined) {
      options.showResource?.(pane)
      return undefined
    }
    const view = current().find(({ id }) => id === viewId)
    if (!view) return undefined
    if (pane.tabId !== viewId) return tiles.place(pane, view)
    view.activeId = pane.id
    show(view)
    return undefined
  }

  function create(profile?: string, directory?: string): TerminalPane | undefined {
    if (full.value || !options.ready()) {
      options.error?.(full.value ? texts().full(MAX_RUNNING) : texts().notReady)
      return undefined
    }
    const pane = workspace.add({ profile, directory })
    if (pane) openResource(pane)
    return pane
  }

  function canSplitResource(pane: TerminalPane, standalone = false): boolean {
    if (pane.file || pane.agent || !isListed(pane) || !options.ready() || full.value) return false
    // The limit on panes per view doesn't matter when the new terminal will stand outside any
    // view.
    if (standalone || !pane.tabId) return true
    const view = current().find(({ id }) => id === pane.tabId)
    return view !== undefined && members(view).length < MAX_VIEW_PANES
  }

  function start(pane: TerminalPane, restart = false): void {
    // The limit applies only to a pane that isn't running, since a restart takes no additional
    // place.
    if (pane.file || (!pane.running && full.value) || !options.ready()) return
    if (pane.agent && !pane.agentToken) return
    pane.status = 'Starting…'
    pane.running = false
    // The first start only sets the flag that lets the pane's session begin. Once the flag is set,
    // changing it would signal nothing, so the session is called directly, after Vue has passed on
    // the changes. If no session is mounted by then, the call does nothing.
    if (!pane.autoStart) pane.autoStart = true
    else void nextTick(() => views.get(pane.id)?.start?.(restart))
  }

  // `autoStart` is false and there is no agent token, so a restored pane waits until
  // `startRestored`, `start`, `reconnect` or `openAgent` lets it go on.
  function restoredPane(saved: SavedPane, workId: string, tabId = ''): TerminalPane {
    const waiting = saved.agent ? 'Open agent to reconnect' : 'Not started'
    return reactive<TerminalPane>({
      ...saved,
      tabId,
      workId,
      title: '',
      shell: saved.agent?.providerName ?? 'Terminal',
      status: saved.file ? 'File' : waiting,
      running: false,
      autoStart: false,
    })
  }

  function agentBackends(values: readonly AgentBackend[]): void {
    backends = values
    // Ids are rewritten only while exactly one backend has this provider. With none or several,
    // they stay as they are.
    if (values.filter(({ provider }) => provider === 'opencode').length !== 1) return
    for (const { agent } of panes) {
      if (agent) agent.sessionId = qualifyLegacySessionId(agent.sessionId, values)
    }
  }

  return {
    ...viewOperations,
    tabs,
    panes,
    views,
    resources,
    full,
    targets,
    label: workspace.label,
    members,
    current,
    focus: workspace.focus,
    select: workspace.select,
    show,
    create,
    openResource,
    canSplitResource,
    start,
    agentBackends,

    /** Opens the Desk's first terminal, or a new one. */
    open(): void {
      const first = resources.value.find(({ agent }) => !agent)
      if (first) openResource(first)
      else create()
    },

    splitResource(
      pane: TerminalPane,
      side: LayoutSide,
      standalone = false,
    ): TerminalPane | undefined {
      if (!canSplitResource(pane, standalone)) return undefined
      const view = standalone ? undefined : current().find(({ id }) => id === pane.tabId)
      if (view) {
        // `split` is not told which pane to divide, so this one is made active first. The false
        // leaves the input focus alone until the view is shown.
        workspace.select(view, pane, false)
        const beside = tiles.split(view, pane.profile, side)
        show(view)
        return beside
      }
      const created = workspace.add({ profile: pane.profile, source: pane })
      if (created) options.showResource?.(created, pane, side)
      return created
    },

    openAgent(launch: AgentLaunch, viewId?: string): void {
      if (launch.workId !== options.workId()) return
      const view = current().find(({ id }) => id === viewId)
      // An omitted `viewId` means a pane on its own, whereas one that matches no view is an error.
      if (viewId !== undefined && !view) {
        options.error?.(texts().viewGone)
        return
      }
      // A session has at most one pane opened for it here. The new token is stored before `start`,
      // which refuses an agent without one, and a pane that is running or starting is not started
      // again.
      const known = resources.value.find(({ agent }) => agent?.sessionId === launch.sessionId)
      if (known) {
        known.agentToken = launch.token
        openResource(known, viewId)
        if (!known.running && known.status !== 'Starting…') start(known)
        return
      }
      // `add` would refuse without a message in these cases, so the reason is reported here.
      if (full.value || !options.ready()) {
        options.error?.(texts().agentBlocked(MAX_RUNNING))
        return
      }
      const pane = view ? tiles.addPane(view, { agent: launch }) : workspace.add({ agent: launch })
      if (pane) openResource(pane, viewId)
    },

    reconnect(pane: TerminalPane): void {
      // Without a `runtimeId` there is no process to attach to. As in `start`, a pane that was
      // held back is released by its flag, and any other is reached through its session.
      if (pane.file || !pane.runtimeId) return
      if (!pane.autoStart) pane.autoStart = true
      else views.get(pane.id)?.reconnect?.()
    },

    /** Attaches what still runs, and starts terminals that never had a process. */
    startRestored(): void {
      if (!options.ready()) return
      for (const pane of resources.value) {
        if (pane.autoStart) continue
        // Attaching ignores the limit, because the process exists already. New terminals start
        // only while there is room, and each counts at once: with 15 starting, one more starts and
        // the rest stay 'Not started'.
        if (pane.runtimeId) {
          pane.status = 'Starting…'
          pane.autoStart = true
        } else if (!pane.agent && !full.value) {
          start(pane)
        }
      }
    },

    /** Its process and what is kept of it are the owner's to end. */
    removeResource(pane: TerminalPane): void {
      if (pane.file || pane.workId !== options.workId()) return
      const view = current().find(({ id }) => id === pane.tabId)
      // The pane leaves the layout before it leaves the list. A layout that still named it would
      // make `snapshot` throw.
      if (view) tiles.detach(view, pane)
      const place = panes.indexOf(pane)
      // `indexOf` gives -1 for a pane that is already gone, and splicing at -1 would remove the
      // last pane instead.
      if (place >= 0) panes.splice(place, 1)
    },

    snapshot(workId: string): WorkLayout {
      // A resource is kept without its weight, and `restore` and `adopt` set it to 1 again.
      const withoutWeight = ({ weight: _weight, ...saved }: SavedPane): SavedResource => saved
      return {
        resources: panes
          .filter((pane) => pane.workId === workId && !pane.file)
          .map((pane) => withoutWeight(savedPane(pane))),
        views: tabs
          .filter((tab) => tab.workId === workId)
          .map((tab) => {
            const { id, title, stacked, activeId, gridColumns } = tab
            const own = members(tab)
            const ids = own.map((pane) => pane.id)
            // Terminals and agents are kept once under `resources` and only referred to here,
            // while files are kept whole in their view. The layout is copied by the parser, which
            // throws if its leaves and the view's members differ.
            return {
              id,
              title,
              stacked,
              activeId,
              ...(gridColumns && { gridColumns }),
              layout: parseTerminalLayout(tab.layout, ids),
              panes: own.map((pane) => (pane.file ? savedPane(pane) : { resourceId: pane.id })),
            }
          }),
      }
    },

    /** Takes in what was kept of a Desk, all of it or nothing, and starts nothing. */
    restore(workId: string, value: unknown): void {
      if (restoredDesks.has(workId)) return
      const saved = parseWorkLayout(value, options.fileRoots?.() ?? options.project?.())
      // Ids are compared with those of every Desk in the window, before anything is changed, so a
      // clash leaves the lists untouched.
      const known = new Set([...tabs, ...panes].map(({ id }) => id))
      const files = saved.views.flatMap((view) =>
        view.panes.filter((pane): pane is SavedPane => !('resourceId' in pane)),
      )
      if ([...saved.resources, ...saved.views, ...files].some(({ id }) => known.has(id))) {
        throw new Error('Resource IDs belong to another Desk')
      }
      restoredDesks.add(workId)
      // Resources go in before the views, because each view looks up its terminals among the panes
      // by id.
      for (const resource of saved.resources) {
        panes.push(restoredPane({ ...resource, weight: 1 }, workId))
      }
      for (const { panes: own, ...view } of saved.views) {
        tabs.push({ ...view, workId })
        for (const pane of own) {
          if (!('resourceId' in pane)) {
            panes.push(restoredPane(pane, workId, view.id))
            continue
          }
          const resource = panes.find(({ id }) => id === pane.resourceId)
          if (resource) resource.tabId = view.id
        }
      }
      agentBackends(backends)
    },

    /** Takes in one terminal that was kept elsewhere after this Desk was restored. */
    adopt(workId: string, resource: SavedResource): void {
      // Before the Desk is restored, an adopted terminal would be taken for a clash if the record
      // named it too, and `restore` would refuse the whole record.
      if (!restoredDesks.has(workId) || panes.some(({ id }) => id === resource.id)) return
      // Wrapping the terminal in a small record puts it through the same parser as a restored one.
      const [saved] = parseWorkLayout({ resources: [resource], views: [] }).resources
      if (saved) panes.push(restoredPane({ ...saved, weight: 1 }, workId))
    },

    /** An agent's pane follows its session's title until the person gives it a name. */
    agentActivity(event: AgentActivityEvent): void {
      if (event.type !== 'snapshot' || event.project !== options.project?.()) return
      const sessions = event['sessions'] as { sessionId: string; title: string }[]
      for (const pane of panes) {
        const { agent } = pane
        if (!agent || pane.workId !== event.workId) continue
        const session = sessions.find(({ sessionId }) => sessionId === agent.sessionId)
        if (!session || session.title === agent.title) continue
        // The old generated name is worked out before the title is overwritten. A pane called 'Ada
        // · Old' becomes 'Ada · New', and one called 'Mine' keeps its name while its agent's title
        // still changes.
        const generated = agentPaneName(agent.providerName, agent.title)
        agent.title = session.title
        if (pane.name === generated) {
          pane.name = agentPaneName(agent.providerName, session.title)
        }
      }
    },

    /** Where a pane's session shows; without an element it waits out of sight. */
    target(paneId: string, element?: HTMLElement): void {
      if (targets.value.get(paneId) === element) return
      // A shallow ref notices only a new value, not a change inside the map, so the map is copied
      // and replaced. The check above spares an update when the element is the same.
      const next = new Map(targets.value)
      if (element) next.set(paneId, element)
      else next.delete(paneId)
      targets.value = next
    },
  }
}
