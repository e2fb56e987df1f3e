/** What can be done with one card. */
import type { CanvasCard } from '@zarvo/contracts/daemon/content/canvas'
import type { EditorMenuEntry } from '@zarvo/ui/menu'
import type { CanvasBoard, CardAction } from './canvas-board.ts'
import { isDiagramCard, isMarkdownCard } from './card-kinds.ts'
import type { canvasMessages } from './messages/index.ts'

/**
 * Builds the entries anew from the card's present state. Opening, focusing and commenting don't
 * depend on the board being disabled, while the entries that change the canvas do. An entry that
 * works both ways keeps its id and changes only its label, so "compact" also expands.
 */
export function cardMenu(
  { contentOf, interaction, comments, disabled: { value: disabled } }: CanvasBoard,
  card: CanvasCard,
  { menu }: ReturnType<typeof canvasMessages>,
): (EditorMenuEntry & { id: CardAction })[] {
  // Without content both are false, and opening is disabled. An expanded "plan.mmd" offers a point
  // and the diagram's reset, an expanded "plan.md" only the point, and a compact card neither.
  const isDiagram = isDiagramCard(contentOf(card))
  const isRich = isDiagram || isMarkdownCard(contentOf(card))
  return [
    { id: 'open', label: menu.openContent, icon: 'file', disabled: !contentOf(card) },
    {
      id: 'focus',
      label: interaction.focused.value === card.id ? menu.showAll : menu.focus,
      icon: 'fit',
    },
    ...(comments.canComment.value
      ? [{ id: 'comment' as const, label: menu.comment, icon: 'message' }]
      : []),
    ...(isRich && !card.compact
      ? [{ id: 'point' as const, label: menu.point, icon: 'link', disabled }]
      : []),
    ...(isDiagram && !card.compact
      ? [{ id: 'reset-diagram' as const, label: menu.resetDiagram, icon: 'refresh', disabled }]
      : []),
    { id: 'compact', label: card.compact ? menu.expand : menu.compact, icon: 'compact', disabled },
    {
      id: 'transparent',
      label: card.transparent ? menu.showBackground : menu.transparent,
      icon: 'transparency',
      disabled,
    },
    { id: 'duplicate', label: menu.duplicate, disabled },
    { id: 'remove', label: menu.delete, icon: 'trash', destructive: true, disabled },
  ]
}
