/** What every card of a canvas page shares with it. */
import type {
  CanvasCard,
  CanvasContentTarget,
  CardPresentation,
} from '@zarvo/contracts/daemon/content/canvas'
import type { Ref } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'
import type { CanvasInteraction } from './canvas-interaction.ts'
import type { CanvasComments } from './use-canvas-comments.ts'
import type { ContentTargets } from './use-content-targets.ts'
import type { CardContent } from './use-card-contents.ts'

export type CardAction =
  | 'open'
  | 'comment'
  | 'point'
  | 'reset-diagram'
  | 'focus'
  | 'compact'
  | 'transparent'
  | 'smaller'
  | 'larger'
  | 'duplicate'
  | 'remove'

/** What a card's content can be asked for. */
export interface CardSurface {
  /** Lets the person choose a place in it for a connection. */
  selectConnectionPoint: () => void
  /** Puts the nodes of a diagram back where its own layout has them. */
  resetLayout: () => void
  revealTarget: (binding: CanvasContentTarget) => void
}

export interface CanvasBoard {
  navigation: ContentNavigation
  interaction: CanvasInteraction
  contentOf: (card: CanvasCard) => CardContent | undefined
  /** What to call a card: its content's title, or why there is none. */
  nameOf: (card: CanvasCard) => string
  /** The contents of some cards are still being read. */
  resolving: Readonly<Ref<boolean>>
  /** Nothing can be changed now. */
  locked: Readonly<Ref<boolean>>
  /** The same once it lasts: controls that went off with every save would flicker and lose the focus. */
  disabled: Readonly<Ref<boolean>>
  /** Cards are worked in, not arranged. */
  interact: Readonly<Ref<boolean>>
  /** Cards that are in view, or nearly. The others show no content. */
  near: Readonly<Ref<ReadonlySet<string>>>
  /** The card that the pointer or the focus is on. */
  isReached: (cardId: string) => boolean
  targets: ContentTargets
  comments: CanvasComments
  /** By card, while its content shows. */
  surfaces: Map<string, CardSurface>
  /** Moves the camera until a place on the screen lies well inside the canvas. */
  panTo: (clientX: number, clientY: number) => void
  /** The keyboard goes on to the points of the place that was chosen in a card. */
  focusSelection: (card: CanvasCard) => void
  /** A card was pressed inside its content. */
  activate: (card: CanvasCard) => void
  run: (card: CanvasCard, action: CardAction) => void
  /** Changes how a card shows. Answers false when that could not be saved. */
  present: (card: CanvasCard, presentation: CardPresentation) => Promise<boolean>
}
