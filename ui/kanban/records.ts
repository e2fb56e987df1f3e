/** What a board shows, as its owner gives it. */
import type { ContentColor } from '../agent-look/index.ts'
import type { EditorMenuEntry } from '../menu/index.ts'

export type KanbanTone = 'warning' | 'success' | 'danger'

/** One lane. */
export interface KanbanColumn {
  id: string
  label: string
  icon?: string
  tone?: KanbanTone
  /** Without an icon, a dot in this colour. */
  color?: ContentColor
  /** Whether the lane starts collapsed; from then on people decide. */
  collapsed?: boolean
  /** How many cards there are, when not all of them were given. */
  total?: number
  /** More cards can be loaded. */
  more?: boolean
  /** A short figure after the count, and how it reads aloud. */
  summary?: { text: string; label: string }
}

export interface KanbanCard {
  id: string
  /** The id of its lane. */
  column: string
  title: string
  status?: { label: string; icon?: string; tone?: KanbanTone }
  assignee?: { name: string; src?: string | null }
  tags?: { label: string; color?: ContentColor }[]
  fields?: { label: string; value: string }[]
  priority?: { label: string; level: number }
  progress?: { done: number; total: number; label: string }
  due?: { text: string; label: string; overdue?: boolean }
}

/** The entries of a card's menu that move it to another lane. Their ids are `move:` and the lane's. */
export function kanbanMoveItems(
  columns: readonly KanbanColumn[],
  card: KanbanCard,
  group: string,
  accepts: (column: KanbanColumn) => boolean = () => true,
): EditorMenuEntry[] {
  return columns.map((column) => {
    const own = column.id === card.column
    return {
      id: `move:${column.id}`,
      label: column.label,
      group,
      ...(column.icon && { icon: column.icon }),
      ...(own && { checked: true }),
      ...((own || !accepts(column)) && { disabled: true }),
    }
  })
}
