/** What people do with cards, be it from a card's heading, from a menu or by keys. */
import { MARKDOWN_FONT_SIZE } from '@zarvo/contracts/daemon/canvas-limits'
import type { CanvasCard } from '@zarvo/contracts/daemon/content/canvas'
import { clamp } from '@zarvo/basics/clamp'
import { nextTick } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'
import type { CanvasBoard, CardAction } from './canvas-board.ts'
import type { CanvasChanges } from './canvas-changes.ts'

export interface CardActionsOptions extends Pick<
  CanvasBoard,
  'interaction' | 'comments' | 'surfaces' | 'contentOf'
> {
  navigation: Pick<ContentNavigation, 'select'>
  stage: () => HTMLElement | null
  cards: () => readonly CanvasCard[]
  changes: CanvasChanges
  /** Nothing can be changed now. */
  locked: () => boolean
}

export function useCardActions(options: CardActionsOptions) {
  const { navigation, stage, cards, changes, interaction, comments, surfaces, locked } = options
  // Worked out on each call, so it follows the current cards and selection.
  const selected = () => cards().filter(({ id }) => interaction.isSelected(id))

  function remove(removed: readonly CanvasCard[]): void {
    if (locked()) return
    void changes.remove(removed)
    // The focus would go with the card, and the next key nowhere.
    stage()?.focus({ preventScroll: true })
  }

  // The selection moves to the copies once they exist; when none come back, it stays as it was.
  async function duplicate(copied: readonly CanvasCard[]): Promise<void> {
    if (locked()) return
    const copies = await changes.duplicate(copied)
    if (copies.length > 0) interaction.select(copies)
  }

  // If the change doesn't go through, selection, view and focus are left alone.
  async function toggleCompact(card: CanvasCard): Promise<void> {
    // A compact card gives true here and is therefore saved with compact false; the view is fitted
    // only in that direction.
    const isExpanding = Boolean(card.compact)
    if (!(await changes.present(card, { compact: !isExpanding }))) return
    interaction.select([card.id])
    // Vue has to render the card in its new form first, or the search for its handle would run on
    // the old one.
    await nextTick()
    if (isExpanding) interaction.fit(card.id)
    const handle = `[data-card-id="${card.id}"] [data-card-handle]`
    stage()?.querySelector<HTMLElement>(handle)?.focus({ preventScroll: true })
  }

  // Steps from the card's own size, or from the usual one if it has none. A step past a bound ends
  // at the bound, so at max a larger step leaves max.
  function resizeText(card: CanvasCard, by: number): void {
    const { default: usual, min, max } = MARKDOWN_FONT_SIZE
    void changes.present(card, { fontSize: clamp((card.fontSize ?? usual) + by, min, max) })
  }

  // Focusing, commenting and opening come before the lock check, so they work on a locked canvas
  // too; everything after it does not. The last branch takes whatever the chain hasn't named as a
  // text size step, and anything but 'larger' shrinks the text, so a new action needs its own
  // branch above it.
  function run(card: CanvasCard, action: CardAction): void {
    const content = options.contentOf(card)
    if (action === 'focus') return interaction.focus(card.id)
    if (action === 'comment') return comments.comment(card.id)
    if (action === 'open') return void (content && navigation.select(content))
    if (locked()) return
    const surface = surfaces.get(card.id)
    if (action === 'point') {
      interaction.select([card.id])
      surface?.selectConnectionPoint()
    } else if (action === 'reset-diagram') surface?.resetLayout()
    else if (action === 'compact') void toggleCompact(card)
    else if (action === 'transparent')
      void changes.present(card, { transparent: !card.transparent })
    else if (action === 'duplicate') void duplicate([card])
    else if (action === 'remove') remove([card])
    else resizeText(card, action === 'larger' ? MARKDOWN_FONT_SIZE.step : -MARKDOWN_FONT_SIZE.step)
  }

  return {
    /** The selected cards, in the canvas's order. */
    selected,
    remove,
    duplicate,
    run,
  }
}

export type CardActions = ReturnType<typeof useCardActions>
