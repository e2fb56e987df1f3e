/** A sidebar's width: what the person drags it to, and between drags what this device keeps. */
import {
  mainbarWidthRange,
  sidebarWidthRange,
  useClientPreferencesStore,
} from '@zarvo/modules/preferences'
import { useMessages } from '@zarvo/ui/messages'
import { computed, ref, type ComputedRef } from 'vue'
import { viewsMessages } from './messages.ts'

const WIDTHS = {
  /** The Desk's sidebar, Terminals, and what plugins show there. */
  sidebarWidth: { range: sidebarWidthRange, label: 'resizeSidebar', edge: 'right' },
  /** The columns of Desks and of servers. */
  mainbarWidth: { range: mainbarWidthRange, label: 'resizeDesks', edge: 'right' },
  contextualSidebarWidth: { range: sidebarWidthRange, label: 'resizeContextual', edge: 'left' },
} as const

export interface SidebarWidth {
  /** In a narrow window the sidebar gives way to the work, down to its smallest width. */
  style: { width: string; minWidth: string }
  /** Everything that a `ResizeSash` takes, to bind as a whole. */
  sash: {
    size: number
    min: number
    max: number
    defaultSize: number
    edge: 'left' | 'right'
    label: string
    'onUpdate:size': (size: number) => void
    onCommit: (size: number) => void
  }
}

export function useSidebarWidth(key: keyof typeof WIDTHS): ComputedRef<SidebarWidth> {
  const store = useClientPreferencesStore()
  const texts = useMessages(viewsMessages)
  const dragged = ref<number>()
  const { range, label, edge } = WIDTHS[key]

  return computed(() => {
    const size = dragged.value ?? store.preferences[key]
    return {
      style: { width: `${size}px`, minWidth: `${range.min}px` },
      sash: {
        size,
        ...range,
        defaultSize: store.defaults[key],
        edge,
        label: texts.value[label],
        'onUpdate:size': (next) => (dragged.value = next),
        onCommit(next) {
          store.update({ [key]: next })
          dragged.value = undefined
        },
      },
    }
  })
}
