/** Where the others are in a shared text: their selections, and their carets with a name. */
import type { Range } from '@codemirror/state'
import { Decoration, type DecorationSet, EditorView, WidgetType } from '@codemirror/view'

export interface Participant {
  name: string
  color: string
  /** For what is selected. */
  colorLight: string
  /**
   * Both places are positions in the editor's document, since they go into decorations unchanged;
   * places in the shared text have to be converted first.
   */
  anchor: number
  head: number
}

/**
 * Holds what the caret looks like but not where it stands, so a move needs no new element.
 */
class Caret extends WidgetType {
  readonly #color: string
  readonly #name: string

  constructor({ color, name }: Participant) {
    super()
    this.#color = color
    this.#name = name
  }

  override eq(other: Caret): boolean {
    return other.#color === this.#color && other.#name === this.#name
  }

  override toDOM(): HTMLElement {
    const caret = document.createElement('span')
    caret.className = 'cm-zarvo-caret'
    caret.style.borderLeftColor = this.#color
    const name = document.createElement('span')
    name.className = 'cm-zarvo-caret-name'
    name.style.backgroundColor = this.#color
    name.textContent = this.#name
    // The line keeps its height, and breaks at no other place than without the caret.
    caret.append('\u2060', name, '\u2060')
    return caret
  }

  /**
   * The editor leaves events on the caret alone.
   */
  override ignoreEvent(): boolean {
    return true
  }
}

/**
 * Turns a selection from 8 back to 3 into a mark over 3 to 8 and a caret at 3.
 */
export function decorateParticipants(participants: readonly Participant[]): DecorationSet {
  const decorations: Range<Decoration>[] = []
  for (const participant of participants) {
    const { anchor, head, colorLight } = participant
    // CodeMirror refuses a mark of no length, so a bare caret gets none.
    if (anchor !== head) {
      const selected = Decoration.mark({ attributes: { style: `background-color: ${colorLight}` } })
      decorations.push(selected.range(Math.min(anchor, head), Math.max(anchor, head)))
    }
    // Keeps the caret on the side of what is selected: from 3 to 8 it is drawn before whatever
    // else stands at 8, from 8 to 3 after whatever stands at 3.
    const side = head > anchor ? -1 : 1
    decorations.push(Decoration.widget({ widget: new Caret(participant), side }).range(head))
  }
  // Participants come in any order, but a set needs sorted ranges; `true` has them sorted.
  return Decoration.set(decorations, true)
}

export const caretTheme = EditorView.baseTheme({
  '.cm-zarvo-caret': {
    position: 'relative',
    margin: '0 -1px',
    borderLeft: '2px solid',
    pointerEvents: 'none',
  },
  '.cm-zarvo-caret-name': {
    position: 'absolute',
    bottom: '100%',
    left: '-2px',
    zIndex: 5,
    padding: '0 4px',
    borderRadius: '3px 3px 3px 0',
    color: '#fff',
    fontFamily: 'var(--ed-font-sans)',
    fontSize: '11px',
    fontWeight: 600,
    lineHeight: 1.5,
    whiteSpace: 'nowrap',
    userSelect: 'none',
  },
})
