/** Canvas pages: their cards and the connections between them. */

import type {
  CanvasCard,
  CanvasCommand,
  CanvasConnection,
  CanvasGraph,
} from '@zarvo/contracts/daemon/content/canvas'
import { storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import type { CommandHandlers, Transaction } from '../apply/transaction.ts'
import { invalid } from '../refusal.ts'
import { placeIn } from './places.ts'

/**
 * The handlers look up a card or connection in the graph that transaction.edit returns and change
 * it right there. They refuse ids that are missing or already taken, but leave it to checkCanvases
 * whether a connection has both of its cards.
 */
export const canvasCommands: CommandHandlers<CanvasCommand['type']> = {
  'create-canvas'(transaction, { id, parentId, title, titleMentions, preset }) {
    transaction.create<'canvas'>({
      id,
      kind: 'canvas',
      ...placeIn(transaction, parentId, 'canvas'),
      ...storedTitle(title, titleMentions),
      preset,
      graph: { cards: [], connections: [] },
    })
  },

  'set-canvas-preset'(transaction, { id, preset }) {
    transaction.edit(id, 'canvas').preset = preset
  },

  'add-canvas-card'(transaction, { id, card }) {
    const { cards } = transaction.edit(id, 'canvas').graph
    // Cards are found by the first match of their id, so a second one with the same id could not
    // be reached.
    if (cards.some((other) => other.id === card.id)) throw invalid('This card is already here.')
    cards.push(card)
  },

  'layout-canvas-card'(transaction, { id, cardId, layout }) {
    // A layout replaces the former one as a whole, unlike a presentation.
    cardOf(transaction.edit(id, 'canvas').graph, cardId).layout = layout
  },

  'present-canvas-card'(transaction, { id, cardId, presentation }) {
    // Merged field by field: setting fontSize leaves an earlier compact as it was.
    Object.assign(cardOf(transaction.edit(id, 'canvas').graph, cardId), presentation)
  },

  'remove-canvas-card'(transaction, { id, cardId }) {
    const { graph } = transaction.edit(id, 'canvas')
    // Looked up first, so that an unknown id is refused instead of passing without effect.
    const removed = cardOf(graph, cardId)
    graph.cards = graph.cards.filter((card) => card !== removed)
    // Connections at either end of the card go with it. Left behind, they would make checkCanvases
    // refuse the whole operation.
    graph.connections = graph.connections.filter(({ from, to }) => from !== cardId && to !== cardId)
  },

  'add-canvas-connection'(transaction, { id, connection }) {
    // Whether the two cards exist is not asked here, because they may be added by a later command
    // of the same operation.
    const { connections } = transaction.edit(id, 'canvas').graph
    if (connections.some((other) => other.id === connection.id)) {
      throw invalid('This connection is already here.')
    }
    connections.push(connection)
  },

  'edit-canvas-connection'(transaction, { id, connection }) {
    const { graph } = transaction.edit(id, 'canvas')
    const former = connectionOf(graph, connection.id)
    // The new connection takes the place of the former one in the list and replaces all of it, the
    // label included.
    graph.connections = graph.connections.map((other) => (other === former ? connection : other))
  },

  'label-canvas-connection'(transaction, { id, connectionId, label }) {
    connectionOf(transaction.edit(id, 'canvas').graph, connectionId).label = label
  },

  'remove-canvas-connection'(transaction, { id, connectionId }) {
    const { graph } = transaction.edit(id, 'canvas')
    const removed = connectionOf(graph, connectionId)
    graph.connections = graph.connections.filter((other) => other !== removed)
  },
}

/** Connections may come before their cards in one operation; in the end both have to be there. */
export function checkCanvases(transaction: Transaction): void {
  // Has to run after the last command of an operation. Run between commands, it would refuse a
  // connection that is added ahead of its cards. Canvases that the operation did not touch are
  // passed over, and one without connections passes at once.
  for (const { graph } of transaction.touched('canvas')) {
    const cards = new Set(graph.cards.map(({ id }) => id))
    if (graph.connections.every(({ from, to }) => cards.has(from) && cards.has(to))) continue
    throw invalid('A connection joins two cards of this page.')
  }
}

/**
 * Answers the object in the graph itself and not a copy; layout-canvas-card and
 * present-canvas-card rely on that when they write to it.
 */
function cardOf({ cards }: CanvasGraph, cardId: string): CanvasCard {
  const card = cards.find(({ id }) => id === cardId)
  if (!card) throw invalid('This card isn’t on the page any more.')
  return card
}

/**
 * This too answers the stored object, which lets callers set its label or pick it out of the list
 * by identity.
 */
function connectionOf({ connections }: CanvasGraph, connectionId: string): CanvasConnection {
  const connection = connections.find(({ id }) => id === connectionId)
  if (!connection) throw invalid('This connection isn’t on the page any more.')
  return connection
}
