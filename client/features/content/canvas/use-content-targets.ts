/**
 * Connections may end at a place inside a card's content, such as a quoted sentence. The cards say where
 * those places are; until they do, or when a place can't be found, the connection ends at the card.
 */
import type { AnchorResolution } from '@zarvo/contracts/daemon/anchor-resolutions'
import type {
  CanvasCard,
  CanvasConnection,
  CanvasContentTarget,
  CardLayout,
} from '@zarvo/contracts/daemon/content/canvas'
import { computed, shallowRef, watch } from 'vue'
import type { CardAnchor, CardRect } from '../../editors/index.ts'

/** A place that a connection ends at, or that the person has chosen for one. */
interface Entry extends CardAnchor {
  cardId: string
}

export interface ContentPoint extends Entry {
  /** On the canvas. */
  rect: CardLayout
  isSelection: boolean
}

export interface ContentTargetsOptions {
  cards: () => readonly CanvasCard[]
  connections: () => readonly CanvasConnection[]
  boxes: () => ReadonlyMap<string, CardLayout>
}

interface Selection {
  binding: CanvasContentTarget
  rect: CardRect | null
}

const selectionId = (cardId: string) => `selection:${cardId}`
const keyOf = (cardId: string, binding: CanvasContentTarget) =>
  `${cardId} ${JSON.stringify(binding)}`

export function useContentTargets({ cards, connections, boxes }: ContentTargetsOptions) {
  const selections = shallowRef<ReadonlyMap<string, Selection>>(new Map())
  const measured = shallowRef<ReadonlyMap<string, readonly AnchorResolution[]>>(new Map())

  const saved = computed(() =>
    connections().flatMap(({ id, from, to, fromTarget, toTarget }): Entry[] => [
      ...(fromTarget ? [{ id: `${id}:from`, cardId: from, binding: fromTarget }] : []),
      ...(toTarget ? [{ id: `${id}:to`, cardId: to, binding: toTarget }] : []),
    ]),
  )
  const entries = computed((): Entry[] => [
    ...saved.value,
    ...[...selections.value].map(([cardId, { binding }]) => ({
      id: selectionId(cardId),
      cardId,
      binding,
    })),
  ])
  const anchors = computed(() => {
    const byCard = new Map<string, CardAnchor[]>()
    for (const { id, cardId, binding } of entries.value) {
      byCard.set(cardId, [...(byCard.get(cardId) ?? []), { id, binding }])
    }
    return byCard
  })
  const compact = computed(
    () => new Set(cards().flatMap((card) => (card.compact ? [card.id] : []))),
  )

  /** In the card's own measure; it keeps its record until the card measures again. */
  function rectOf({ id, cardId }: Entry): CardRect | undefined {
    if (compact.value.has(cardId)) return undefined
    const chosen = id === selectionId(cardId) ? selections.value.get(cardId)?.rect : undefined
    return chosen ?? measured.value.get(cardId)?.find(({ marker }) => marker === id)?.rect
  }
  /** By card and place. Of equal ones the first counts. */
  const rects = computed(() => {
    const found = new Map<string, CardRect | undefined>()
    for (const entry of entries.value) {
      const key = keyOf(entry.cardId, entry.binding)
      if (!found.has(key)) found.set(key, rectOf(entry))
    }
    return found
  })

  watch(
    () => cards().map(({ id }) => id),
    (ids) => {
      const kept = new Set(ids)
      const keep = <Value>(values: ReadonlyMap<string, Value>) =>
        [...values.keys()].every((id) => kept.has(id))
          ? values
          : new Map([...values].filter(([id]) => kept.has(id)))
      selections.value = keep(selections.value)
      measured.value = keep(measured.value)
    },
  )

  return {
    /** The places that a card is to measure. */
    anchorsOf: (cardId: string): readonly CardAnchor[] => anchors.value.get(cardId) ?? NONE,
    connectedIds: computed(() => saved.value.map(({ id }) => id)),
    placeIn: (cardId: string, binding: CanvasContentTarget | undefined): CardRect | undefined =>
      binding && rects.value.get(keyOf(cardId, binding)),
    points: computed((): ContentPoint[] =>
      entries.value.flatMap((entry) => {
        const rect = rectOf(entry)
        const box = boxes().get(entry.cardId)
        if (!rect || !box) return []
        const isSelection = entry.id === selectionId(entry.cardId)
        return [{ ...entry, isSelection, rect: onCanvas(rect, box) }]
      }),
    ),
    /** The ends of a connection that are bound to a place which doesn't show now, and why. */
    unresolved: (connectionId: string) =>
      saved.value
        .filter((entry) => entry.id.startsWith(`${connectionId}:`) && !rectOf(entry))
        .map((entry) => ({
          ...entry,
          status:
            measured.value.get(entry.cardId)?.find(({ marker }) => marker === entry.id)?.status ??
            'hidden',
        })),
    select(cardId: string, binding: CanvasContentTarget | null, rect: CardRect | null): void {
      const next = new Map(selections.value)
      if (binding) next.set(cardId, { binding, rect })
      else if (!next.delete(cardId)) return
      selections.value = next
    },
    measure(cardId: string, resolutions: readonly AnchorResolution[]): void {
      measured.value = new Map(measured.value).set(cardId, resolutions)
    },
  }
}

export type ContentTargets = ReturnType<typeof useContentTargets>

const NONE: readonly CardAnchor[] = []

export const onCanvas = (rect: CardRect, { x, y }: CardLayout): CardLayout => ({
  ...rect,
  x: rect.x + x,
  y: rect.y + y,
})
