/**
 * A dock's tabs and where they are. The owner opens, moves and closes tabs here; `EditorDock` draws
 * them, and changes here only what the person does in it. The order in which the tabs were opened is
 * that of their contents in the page, and never changes: a frame that moves in the page loads again.
 */
import { computed, type ComputedRef, ref, shallowReactive, shallowRef } from 'vue'
import {
  changeGroup,
  type DockFrame,
  type DockGroup,
  type DockNode,
  type DockPlace,
  type DockSash,
  groupsOf,
  insertTab,
  measure,
  moveSash,
  removeTab,
  type Size,
} from './layout.ts'
import { type DockLayout, readLayout } from './saved.ts'

export interface DockTab<Content = unknown> {
  readonly id: string
  readonly title: string
  /** What the owner shows in it. */
  readonly content: Content
  /** The least room for its content. */
  readonly minimum?: Size
}

export type Dock<Content = unknown> = ReturnType<typeof createDock<Content>>

const SMALLEST: Size = { width: 120, height: 60 }
/** What the strip of tabs takes from a group's height at the usual text size. */
const STRIP = 28

export function createDock<Content = unknown>() {
  const tabs = shallowReactive(new Map<string, DockTab<Content>>())
  const root = shallowRef<DockNode>()
  const groups = computed(() => groupsOf(root.value))
  const groupsByTab = computed(
    () => new Map(groups.value.flatMap((group) => group.tabs.map((tab) => [tab, group]))),
  )
  const groupOf = (tab: string): DockGroup | undefined => groupsByTab.value.get(tab)

  /** The group that the person works in. */
  const activeGroupId = shallowRef<string>()
  const activeGroup = computed(
    () => groups.value.find(({ id }) => id === activeGroupId.value) ?? groups.value[0],
  )
  const active = computed(() => activeGroup.value?.active)
  /** Only the group that the person works in is shown. */
  const maximized = ref(false)

  const area = shallowRef<Size>({ width: 0, height: 0 })
  const smallest = (group: DockGroup): Size => {
    const sizes = group.tabs.map((id) => tabs.get(id)?.minimum ?? SMALLEST)
    return {
      width: Math.max(...sizes.map(({ width }) => width)),
      height: Math.max(...sizes.map(({ height }) => height)) + STRIP,
    }
  }
  const frame: ComputedRef<DockFrame> = computed(() =>
    measure(
      maximized.value ? activeGroup.value : root.value,
      { left: 0, top: 0, ...area.value },
      smallest,
    ),
  )

  /** Tabs in the order in which they were last in front, the newest at the end. */
  let recent: string[] = []
  const note = (id: string) => {
    recent = [...recent.filter((other) => other !== id), id]
  }

  /** What comes to the front of a group when this tab leaves it. */
  function follower(id: string, { tabs: all }: DockGroup): string | undefined {
    const at = all.indexOf(id)
    return (
      recent.findLast((other) => other !== id && all.includes(other)) ?? all[at + 1] ?? all[at - 1]
    )
  }

  function take(id: string): void {
    const holder = groupOf(id)
    if (root.value && holder) root.value = removeTab(root.value, id, follower(id, holder))
  }

  function put(id: string, place: DockPlace): void {
    root.value = insertTab(root.value, id, place)
    activate(id)
  }

  function activate(id: string): void {
    const holder = groupOf(id)
    if (!holder || !root.value) return
    if (holder.active !== id) {
      root.value = changeGroup(root.value, holder.id, (group) => ({ ...group, active: id }))
    }
    activeGroupId.value = holder.id
    note(id)
  }

  function clear(): void {
    tabs.clear()
    root.value = undefined
    maximized.value = false
    recent = []
  }

  return {
    /** By id, in the order of their opening. */
    tabs: tabs as ReadonlyMap<string, DockTab<Content>>,
    get groups() {
      return groups.value
    },
    groupOf,
    get activeGroup() {
      return activeGroup.value
    },
    /** The tab that the person works in. */
    get active() {
      return active.value
    },
    get maximized() {
      return maximized.value
    },
    set maximized(isMaximized) {
      maximized.value = isMaximized
    },

    /** Opens a tab in front, by default in the group that the person works in. */
    add(tab: DockTab<Content>, place: DockPlace = {}): void {
      tabs.set(tab.id, tab)
      put(
        tab.id,
        place.group === undefined && !place.side ? { group: activeGroup.value?.id } : place,
      )
    },
    /** Changes what a tab is called or shows. */
    update(id: string, change: Partial<Pick<DockTab<Content>, 'title' | 'content'>>): void {
      const tab = tabs.get(id)
      if (tab) tabs.set(id, { ...tab, ...change })
    },
    /** Moves a tab and brings it to the front. Does nothing when the group is gone. */
    move(id: string, place: DockPlace): void {
      const holder = groupOf(id)
      const isGone =
        place.group !== undefined && groups.value.every((group) => group.id !== place.group)
      if (!holder || isGone) return
      const isThere = place.before === id || (holder.tabs.length === 1 && place.group === holder.id)
      if (isThere) return activate(id)
      // A group of its own would be out of sight, or the others.
      if (place.side) maximized.value = false
      take(id)
      put(id, place)
    },
    activate,
    close(id: string): void {
      take(id)
      tabs.delete(id)
      recent = recent.filter((other) => other !== id)
      if (groups.value.some((group) => group.id === activeGroupId.value)) return
      maximized.value = false
      const last = recent.at(-1) ?? groups.value[0]?.active
      if (last !== undefined) activate(last)
    },
    clear,

    save(): DockLayout {
      return {
        root: root.value ?? null,
        active: active.value ?? null,
        maximized: maximized.value,
      }
    },
    /** Puts a saved layout in place of all there is. Fails when it does not fit these tabs. */
    load(saved: unknown, all: readonly DockTab<Content>[]): void {
      const layout = readLayout(
        saved,
        all.map(({ id }) => id),
      )
      clear()
      for (const tab of all) tabs.set(tab.id, tab)
      root.value = layout.root ?? undefined
      const front = layout.active ?? groups.value[0]?.active
      if (front !== undefined) activate(front)
      maximized.value = layout.maximized
    },

    /** The room for all groups, which whoever draws the dock keeps up to date. */
    get area() {
      return area.value
    },
    set area(size) {
      area.value = size
    },
    /** Where everything is in that room. */
    get frame() {
      return frame.value
    },
    resize(sash: DockSash, size: number): void {
      if (root.value) root.value = moveSash(root.value, sash, size)
    },
  }
}
