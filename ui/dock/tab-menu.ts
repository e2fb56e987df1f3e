/** What can be done with a dock's tabs from their own menu and by keys. */
import { isOneOf } from '@zarvo/basics/values'
import { computed, shallowRef } from 'vue'
import type { EditorMenu, EditorMenuItem } from '../menu/index.ts'
import { kitMessages, useMessages } from '../messages/index.ts'
import type { Dock } from './dock.ts'

const CLOSE_ACTIONS = [
  'close',
  'close-others',
  'close-right',
  'close-left',
  'close-saved',
  'close-all',
] as const

export type DockTabCloseAction = (typeof CLOSE_ACTIONS)[number]

/** The tabs of a group that an action on one of them closes. */
export function dockTabCloseTargets(
  ids: readonly string[],
  target: string,
  action: string,
  dirty: (id: string) => boolean,
): string[] {
  const at = ids.indexOf(target)
  if (at < 0 || !isOneOf(CLOSE_ACTIONS, action)) return []
  const isClosed: Record<DockTabCloseAction, (id: string, place: number) => boolean> = {
    close: (id) => id === target,
    'close-others': (id) => id !== target,
    'close-right': (_, place) => place > at,
    'close-left': (_, place) => place < at,
    'close-saved': (id) => !dirty(id),
    'close-all': () => true,
  }
  return ids.filter(isClosed[action])
}

export interface DockTabMenuOptions {
  dock: () => Dock
  /** Whether a tab holds unsaved changes. */
  dirty: (id: string) => boolean
  close: (ids: string[]) => void
  /** The menu that the dock mounts. */
  menu: () => Pick<InstanceType<typeof EditorMenu>, 'openAt' | 'openFor'> | null
}

/** What the menu of a dock's tabs offers and does. */
export function useDockTabMenu({ dock, dirty, close, menu }: DockTabMenuOptions) {
  const texts = useMessages(kitMessages)
  /** The tab that the menu was opened on, and its group then. */
  const opened = shallowRef<{ id: string; group: string }>()

  function targets(action: string): string[] {
    const { id, group } = opened.value ?? {}
    // A tab that was dragged elsewhere meanwhile is not what the person chose the action for.
    const holder = id === undefined ? undefined : dock().groupOf(id)
    if (id === undefined || holder?.id !== group) return []
    return dockTabCloseTargets(holder?.tabs ?? [], id, action, dirty)
  }

  const items = computed((): EditorMenuItem[] =>
    CLOSE_ACTIONS.map((id) => ({
      id,
      label: texts.value.tabMenu[id],
      disabled: targets(id).length === 0,
    })),
  )

  function aim(id: string): void {
    const group = dock().groupOf(id)
    opened.value = group && { id, group: group.id }
  }

  return {
    items,
    contextMenu(event: MouseEvent, id: string, element: HTMLElement): void {
      aim(id)
      menu()?.openAt(event, element)
    },
    /** Whether the key was meant for the menu. */
    key(event: KeyboardEvent, id: string, element: HTMLElement): boolean {
      const isMenuKey = event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey)
      if (!isMenuKey || event.isComposing || event.ctrlKey || event.metaKey || event.altKey) {
        return false
      }
      event.preventDefault()
      event.stopPropagation()
      aim(id)
      menu()?.openFor(element)
      return true
    },
    select(action: string): void {
      const ids = targets(action)
      opened.value = undefined
      if (ids.length > 0) close(ids)
    },
  }
}

/** Puts the focus on a tab, or on the dock itself when there is none. */
export function focusTab(root: HTMLElement | null, id: string | undefined): void {
  const tabs = root?.querySelectorAll<HTMLElement>('[role="tab"][data-panel-id]') ?? []
  const tab = [...tabs].find((element) => element.dataset['panelId'] === id)
  const target = tab ?? root
  target?.focus({ preventScroll: true })
}

/** The tab that a key leads to from one of its group, in the order that they are shown. */
export function navigateDockTabs(
  { key }: KeyboardEvent,
  ids: readonly string[],
  from: string,
): string | undefined {
  const at = ids.indexOf(from)
  const next: Partial<Record<string, number>> = {
    ArrowRight: (at + 1) % ids.length,
    ArrowLeft: (at - 1 + ids.length) % ids.length,
    Home: 0,
    End: ids.length - 1,
  }
  const place = next[key]
  return place === undefined || at < 0 ? undefined : ids[place]
}
