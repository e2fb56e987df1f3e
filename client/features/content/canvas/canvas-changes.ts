/** What people change on a canvas, over the revision that their action began with. */
import type { CanvasResource } from '@zarvo/content-domain/resources'
import type {
  CanvasCard,
  CanvasConnection,
  CardLayout,
  CardPresentation,
} from '@zarvo/contracts/daemon/content/canvas'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { changeCard } from '@zarvo/modules/canvas-core'
import { type ContentNavigation, newContentId } from '../navigation/index.ts'
import type { ConnectionEnd, ConnectionPoint } from './use-connection-drag.ts'

/** An operation takes no more commands. Hundreds of cards change in several. */
const MOST_TOGETHER = 256
/** How far a copy lies from its card. */
const COPY_OFFSET = { x: 40, y: 40 }

/** Changes answer false when they could not be saved. */
export function canvasChanges(navigation: ContentNavigation, canvas: () => CanvasResource) {
  async function write(commands: ContentCommand[], over = canvas().revision): Promise<boolean> {
    const { id } = canvas()
    let revision = over
    for (let done = 0; done < commands.length; done += MOST_TOGETHER) {
      const part = structuredClone(commands.slice(done, done + MOST_TOGETHER))
      if (!(await navigation.apply(part, { [id]: revision }))) return false
      // What is left goes over what was saved just now.
      revision = navigation.resource(id)?.revision ?? revision
    }
    return commands.length > 0
  }

  const presenting = (card: CanvasCard, presentation: CardPresentation): ContentCommand => ({
    type: 'present-canvas-card',
    id: canvas().id,
    cardId: card.id,
    presentation,
  })

  const editConnection = (connection: CanvasConnection, over?: number) =>
    write([{ type: 'edit-canvas-connection', id: canvas().id, connection }], over)

  return {
    present: (card: CanvasCard, presentation: CardPresentation) =>
      write([presenting(card, presentation)]),

    /** Moves and resizes cards, by their ids. */
    layout: (layouts: ReadonlyMap<string, CardLayout>, over: number) =>
      write(
        [...layouts].flatMap(([cardId, layout]): ContentCommand[] => {
          const card = canvas().graph.cards.find((known) => known.id === cardId)
          if (!card) return []
          const { x, y } = layout
          return card.compact
            ? [presenting(card, { compactPosition: { x, y } })]
            : [{ type: 'layout-canvas-card', id: canvas().id, cardId, layout }]
        }),
        over,
      ),

    /** Copies show the same notes and files. Answers their ids, or none when they could not be saved. */
    async duplicate(cards: readonly CanvasCard[]): Promise<string[]> {
      const copies = cards.map((card): CanvasCard => {
        const { compactPosition, layout } = card
        const moved = compactPosition && { ...layout, ...compactPosition }
        const { x, y } = changeCard(moved ?? layout, 'move', COPY_OFFSET, 1)
        return {
          ...card,
          id: newContentId(),
          layout: changeCard(layout, 'move', COPY_OFFSET, 1),
          ...(moved && { compactPosition: { x, y } }),
        }
      })
      const isSaved = await write(
        copies.map((card) => ({ type: 'add-canvas-card', id: canvas().id, card })),
      )
      return isSaved ? copies.map(({ id }) => id) : []
    },

    remove: (cards: readonly CanvasCard[]) =>
      write(cards.map(({ id }) => ({ type: 'remove-canvas-card', id: canvas().id, cardId: id }))),

    connect(from: ConnectionPoint, to: ConnectionPoint, over: number) {
      const connection = {
        id: newContentId(),
        from: from.cardId,
        to: to.cardId,
        fromPort: from.port,
        toPort: to.port,
        ...(from.binding && { fromTarget: from.binding }),
        ...(to.binding && { toTarget: to.binding }),
        label: '',
      }
      return write([{ type: 'add-canvas-connection', id: canvas().id, connection }], over)
    },

    /** Leads one end of a connection elsewhere. */
    reconnect(
      { fromTarget, toTarget, ...free }: CanvasConnection,
      end: ConnectionEnd,
      to: ConnectionPoint,
      over: number,
    ) {
      const start = end === 'from' ? to.binding : fromTarget
      const finish = end === 'to' ? to.binding : toTarget
      const changed = {
        ...free,
        ...(end === 'from'
          ? { from: to.cardId, fromPort: to.port }
          : { to: to.cardId, toPort: to.port }),
        // What is left out is free; no store takes it as undefined.
        ...(start && { fromTarget: start }),
        ...(finish && { toTarget: finish }),
      }
      return editConnection(changed, over)
    },

    editConnection,

    labelConnection: (connectionId: string, label: string) =>
      write([{ type: 'label-canvas-connection', id: canvas().id, connectionId, label }]),

    removeConnection: (connectionId: string) =>
      write([{ type: 'remove-canvas-connection', id: canvas().id, connectionId }]),
  }
}

export type CanvasChanges = ReturnType<typeof canvasChanges>
