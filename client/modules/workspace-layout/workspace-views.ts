/** Views that tile several panes of one Desk: terminals, agents and files. */
import { reactive, ref } from 'vue'
import { isFileIn, MAX_VIEWS } from './saved-layout.ts'
import {
  gridLayout,
  insertLayoutPane,
  type LayoutSide,
  layoutPanes,
  MAX_VIEW_PANES,
  parseTerminalLayout,
  removeLayoutPane,
  splitLayout,
  type TerminalLayout,
  type TerminalLayoutNode,
} from './terminal-layout.ts'
import {
  freeName,
  type NewPane,
  type TerminalPane,
  type TerminalTab,
  type WorkspacePanes,
} from './workspace-panes.ts'

/**
 * In a tiling handed to saveView, an id with this prefix stands for a file instead of an open
 * pane, so 'file:/work/a.ts' asks for a new pane on /work/a.ts.
 */
const FILE = 'file:'

/**
 * A view's contents live in two places that must stay in step: each pane names its view in tabId,
 * and the view's layout is a tree of pane ids. The functions below therefore change both together,
 * working directly on the arrays the workspace hands over.
 */
export function createViews(workspace: WorkspacePanes) {
  const { options, texts, tabs, panes, members, current, select, show } = workspace
  const draggingPaneId = ref<string>()

  const isMine = (tab: TerminalTab) => tab.workId === options.workId() && tabs.includes(tab)
  const viewOf = (pane: TerminalPane) => tabs.find(({ id }) => id === pane.tabId)
  const ids = (tab: TerminalTab) => members(tab).map(({ id }) => id)

  // Explicit roots win over the project folder. With neither there are no roots, and validFile
  // then accepts any path but the empty one.
  function fileRoots(): readonly string[] {
    const project = options.project?.()
    return options.fileRoots?.() ?? (project === undefined ? [] : [project])
  }
  function validFile(file: string): boolean {
    const roots = fileRoots()
    return file !== '' && (roots.length === 0 || roots.some((root) => isFileIn(file, root)))
  }

  // Adds an empty view without bringing it to the front, which is left to the caller. Without a
  // Desk, or with MAX_VIEWS reached, it reports the reason and gives undefined.
  function addTab(): TerminalTab | undefined {
    const workId = options.workId()
    const own = current()
    if (workId === undefined || own.length >= MAX_VIEWS) {
      const reason = workId === undefined ? texts().noDeskForView : texts().views(MAX_VIEWS)
      options.error?.(reason)
      return undefined
    }
    const title = freeName(
      texts().view,
      own.map((tab) => tab.title),
    )
    const id = `terminal:${crypto.randomUUID()}`
    // Made reactive before it is shared, so that later writes through the returned object, such as
    // to layout, are tracked by Vue.
    const tab = reactive<TerminalTab>({
      id,
      title,
      workId,
      stacked: false,
      activeId: '',
      layout: undefined,
    })
    tabs.push(tab)
    return tab
  }

  /** Gives a pane that just came in its room: in the grid, or beside another one. */
  function insert(tab: TerminalTab, pane: TerminalPane, target?: string, side?: LayoutSide): void {
    // An empty view has '' as its activeId, hence || here: ?? would stop at the empty string and
    // not go on to the last pane of the layout.
    const beside = target ?? (tab.activeId || layoutPanes(tab.layout).at(-1) || '')
    // A grid is rebuilt from the view's members, so target and side have no effect there, and the
    // pane must already belong to the view when this runs.
    tab.layout = tab.gridColumns
      ? gridLayout(ids(tab), tab.gridColumns)
      : insertLayoutPane(tab.layout, pane.id, beside, side ?? (tab.stacked ? 'bottom' : 'right'))
  }

  // Room is checked before the workspace makes a pane, so a full view leaves no pane behind
  // without a place.
  function addPane(tab: TerminalTab, wanted: NewPane): TerminalPane | undefined {
    if (!isMine(tab) || members(tab).length >= MAX_VIEW_PANES) return undefined
    const pane = workspace.add(wanted)
    if (!pane) return undefined
    pane.tabId = tab.id
    for (const member of members(tab)) member.weight = 1
    insert(tab, pane)
    select(tab, pane)
    return pane
  }

  // Lists a new pane for the file but does not tile it; the caller still has to put its id into
  // the layout. The longest matching root becomes its directory: for /work/app/a.ts with roots
  // /work and /work/app, that is /work/app.
  function filePane(tab: TerminalTab, file: string): TerminalPane {
    const [root] = fileRoots()
      .filter((folder) => isFileIn(file, folder))
      .toSorted((one, other) => other.length - one.length)
    const pane = reactive<TerminalPane>({
      id: crypto.randomUUID(),
      tabId: tab.id,
      workId: tab.workId,
      file,
      name: '',
      weight: 1,
      ...(root !== undefined && { directory: root }),
      title: '',
      shell: '',
      status: 'File',
      running: false,
      autoStart: false,
    })
    panes.push(pane)
    return pane
  }

  // Touches the list alone, not the layout or tabId. The check matters because splice(-1, 1) would
  // remove the last pane when this one is not listed.
  function drop(pane: TerminalPane): void {
    const place = panes.indexOf(pane)
    if (place >= 0) panes.splice(place, 1)
  }

  /** Its last member is in front once the one that was there has gone. */
  function leave(tab: TerminalTab, pane: TerminalPane): void {
    tab.layout = removeLayoutPane(tab.layout, pane.id)
    // The pane still carries this view's id while leave runs, so it has to be filtered out by
    // hand.
    const rest = members(tab).filter((member) => member !== pane)
    if (tab.gridColumns) {
      const restIds = rest.map(({ id }) => id)
      tab.layout = gridLayout(restIds, tab.gridColumns)
    }
    if (tab.activeId === pane.id) tab.activeId = rest.at(-1)?.id ?? ''
  }

  // A file pane is discarded with its place, while another pane stays listed with an empty tabId
  // and can be put into a view later. A pane that has moved to a different view is left alone.
  function detach(tab: TerminalTab, pane: TerminalPane): void {
    if (pane.tabId !== tab.id) return
    leave(tab, pane)
    if (pane.file) drop(pane)
    else pane.tabId = ''
  }

  // Moves a pane within its view or into another. Every condition is checked before the first
  // change, so a false result means that nothing moved.
  function place(
    pane: TerminalPane,
    destination: TerminalTab,
    target?: TerminalPane,
    side: LayoutSide = 'right',
  ): boolean {
    const source = viewOf(pane)
    const isTargetRight =
      !target || (target !== pane && panes.includes(target) && target.tabId === destination.id)
    // A move within one view adds no member, so it is possible even when that view is full.
    const hasRoom = source === destination || members(destination).length < MAX_VIEW_PANES
    const isListed = pane.workId === options.workId() && panes.includes(pane)
    if (!isListed || !isMine(destination) || !isTargetRight || !hasRoom) return false

    if (source === destination) {
      destination.layout = removeLayoutPane(destination.layout, pane.id)
    } else {
      if (source) leave(source, pane)
      pane.tabId = destination.id
      pane.weight = 1
    }
    // The pane comes out before the target's index is read, because its removal shifts what
    // follows. Moving a to the right of b in [a, b, c] leaves [b, c], so b is at 0, a goes in at
    // 1, and the result is [b, a, c].
    drop(pane)
    const isAfter = side === 'right' || side === 'bottom'
    const at = target ? panes.indexOf(target) + (isAfter ? 1 : 0) : panes.length
    panes.splice(at, 0, pane)

    // A place chosen beside a target would be lost when insert rebuilds the grid, so the grid ends
    // here.
    if (target) destination.gridColumns = undefined
    // Passed on explicitly because insert would fall back to activeId, which may be this very
    // pane, just taken out of the layout.
    const beside = target?.id ?? layoutPanes(destination.layout).at(-1) ?? ''
    insert(destination, pane, beside, side)
    destination.activeId = pane.id
    show(destination)
    return true
  }

  function createPanel(): TerminalTab | undefined {
    const tab = addTab()
    if (tab) show(tab)
    return tab
  }

  function moveTo(tab: TerminalTab, pane: TerminalPane, destination: TerminalTab): void {
    const isPossible =
      tab !== destination && tab.workId === destination.workId && pane.tabId === tab.id
    if (isPossible) place(pane, destination)
  }

  return {
    draggingPaneId,
    addPane,
    createPanel,
    detach,
    place,
    moveTo,

    split(tab: TerminalTab, profile?: string, side?: LayoutSide): TerminalPane | undefined {
      const active = panes.find(({ id }) => id === tab.activeId)
      // Kept from before addPane, which tiles the newcomer in its default place. With a side
      // given, the layout is built again from this one, so the pane appears once, next to the
      // formerly active pane.
      const { layout } = tab
      const pane = addPane(tab, {
        profile: profile ?? active?.profile,
        ...(side && active && !active.file && { source: active }),
      })
      if (pane && side && active) {
        tab.gridColumns = undefined
        tab.layout = insertLayoutPane(layout, pane.id, active.id, side)
      }
      return pane
    },

    openFile(
      tab: TerminalTab,
      file: string,
      target?: TerminalPane,
      side?: LayoutSide,
    ): TerminalPane | undefined {
      const isTargetRight = !target || (panes.includes(target) && target.tabId === tab.id)
      if (!options.ready() || !isMine(tab) || !isTargetRight || !validFile(file)) return undefined
      // A file already open in this view is brought to the front where it stands, whatever target
      // and side say. That is why room is checked after this search.
      let pane = members(tab).find((member) => member.file === file)
      if (!pane) {
        if (members(tab).length >= MAX_VIEW_PANES) return undefined
        pane = filePane(tab, file)
        if (target && side) tab.gridColumns = undefined
        insert(tab, pane, target?.id, side)
      }
      tab.activeId = pane.id
      show(tab)
      return pane
    },

    /** Makes a view of a tiling that the person composed of panes and files. */
    saveView(composed: TerminalLayoutNode, activeId?: string): TerminalTab | undefined {
      const named = layoutPanes(composed)
      if (named.length === 0 || named.length > MAX_VIEW_PANES) return undefined
      const wanted = named.map((id) => {
        const pane = panes.find((known) => known.id === id && known.workId === options.workId())
        // An existing file pane is reduced to its path, so the new view gets a pane of its own and
        // the old one stays where it is. Panes without a file are moved instead.
        return { id, pane, file: id.startsWith(FILE) ? id.slice(FILE.length) : pane?.file }
      })
      const isPossible = wanted.every(({ pane, file }) =>
        file === undefined ? pane : validFile(file),
      )
      // Checked before addTab, so that a tiling that cannot be used leaves no empty view behind.
      const layout = isPossible ? validLayout(composed, named) : undefined
      const tab = layout && addTab()
      if (!tab) return undefined

      // Leads from the ids in the composed tiling to the ids of the panes that now stand for them.
      const standing = new Map<string, string>()
      for (const { id, pane, file } of wanted) {
        if (file !== undefined) {
          standing.set(id, filePane(tab, file).id)
        } else if (pane) {
          const source = viewOf(pane)
          if (source) detach(source, pane)
          pane.tabId = tab.id
          standing.set(id, pane.id)
        }
      }
      tab.layout = renamed(layout, standing)
      // The given activeId is one of the composed ids and needs the same translation. Without a
      // match the first pane is in front.
      tab.activeId = standing.get(activeId ?? '') ?? layoutPanes(tab.layout)[0] ?? ''
      tab.stacked = 'direction' in layout && layout.direction === 'column'
      show(tab)
      return tab
    },

    // Without columns the grid ends and the panes go into a single row, or a column if the view is
    // stacked.
    arrange(tab: TerminalTab, columns?: 2 | 3 | 4): void {
      tab.gridColumns = columns
      const all = ids(tab)
      tab.layout = columns
        ? gridLayout(all, columns)
        : splitLayout(
            tab.stacked ? 'column' : 'row',
            all.map((pane) => ({ pane })),
          )
    },

    remove(tab: TerminalTab): void {
      for (const pane of members(tab)) detach(tab, pane)
      const at = tabs.indexOf(tab)
      if (at >= 0) tabs.splice(at, 1)
      options.remove(tab)
    },

    move(tab: TerminalTab, pane: TerminalPane): void {
      const destination = createPanel()
      if (destination) moveTo(tab, pane, destination)
    },

    /** Puts the pane that is being dragged into a view. */
    drop(destination: TerminalTab, target?: TerminalPane, side?: LayoutSide): boolean {
      const pane = panes.find(({ id }) => id === draggingPaneId.value)
      // Cleared before placing, so the drag is over even when the view refuses the pane.
      draggingPaneId.value = undefined
      return pane !== undefined && place(pane, destination, target, side)
    },
  }
}

function validLayout(layout: TerminalLayoutNode, ids: readonly string[]): TerminalLayout {
  try {
    return parseTerminalLayout(layout, ids)
  } catch {
    return undefined
  }
}

/**
 * Builds new nodes and leaves the composed tree as it was. An id without an entry in the map stays
 * the same.
 */
function renamed(node: TerminalLayoutNode, names: Map<string, string>): TerminalLayoutNode {
  return 'pane' in node
    ? { pane: names.get(node.pane) ?? node.pane }
    : { ...node, children: node.children.map((child) => renamed(child, names)) }
}
