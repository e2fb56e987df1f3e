/**
 * Binds a code editor to a shared text: edits go there at once, what others write comes from there, and
 * undo takes back only what was written here. The caller owns the text, the presence and the undo.
 */
import { Annotation, type Extension, type Text as Lines, type Transaction } from '@codemirror/state'
import {
  type DecorationSet,
  EditorView,
  keymap,
  type PluginValue,
  ViewPlugin,
  type ViewUpdate,
} from '@codemirror/view'
import { isHighSurrogate, isLowSurrogate } from '@zarvo/content-domain/shared-text'
import type { CodeCollaboration } from '@zarvo/ui/code'
import {
  compareRelativePositions,
  createAbsolutePositionFromRelativePosition,
  createRelativePositionFromJSON,
  createRelativePositionFromTypeIndex,
  type RelativePosition,
  relativePositionToJSON,
  type YTextEvent,
} from 'yjs'
import { linesOf } from './file-text.ts'
import { Positions } from './positions.ts'
import { caretTheme, decorateParticipants, type Participant } from './remote-carets.ts'

/** Marks what came from the shared text, and does not go back there. */
const fromShared = Annotation.define<true>()
/** Asks for the others' carets to be drawn again, and changes nothing. */
const redraw = Annotation.define<true>()

const DEFAULT_COLOR = '#30bced'

interface SharedSelection {
  anchor: RelativePosition
  head: RelativePosition
}

/** What another client says about itself; anything may be missing. */
interface PresenceState {
  cursor?: { anchor?: unknown; head?: unknown } | null
  user?: Partial<Pick<Participant, 'name' | 'color' | 'colorLight'>>
}

type AwarenessChange = Record<'added' | 'updated' | 'removed', number[]>
interface StackEvent {
  stackItem: { meta: Map<unknown, unknown> }
  origin: unknown
}

class SharedTextBinding implements PluginValue {
  decorations: DecorationSet
  readonly #view: EditorView
  readonly #shared: CodeCollaboration
  readonly #positions: Positions
  /** The selection before the latest edit, which undoing that brings back. */
  #before: SharedSelection | undefined
  #isEnded = false

  constructor(view: EditorView, shared: CodeCollaboration) {
    const { text, awareness, undoManager } = shared
    this.#view = view
    this.#shared = shared
    this.#positions = new Positions(text)
    text.observe(this.#onChange)
    awareness.on('change', this.#onPresence)
    undoManager.on('stack-item-added', this.#onRemembered)
    undoManager.on('stack-item-popped', this.#onUndone)
    undoManager.addTrackedOrigin(this)
    this.decorations = this.#participants()
  }

  destroy(): void {
    this.#isEnded = true
    const { text, awareness, undoManager } = this.#shared
    text.unobserve(this.#onChange)
    awareness.off('change', this.#onPresence)
    undoManager.off('stack-item-added', this.#onRemembered)
    undoManager.off('stack-item-popped', this.#onUndone)
    undoManager.removeTrackedOrigin(this)
  }

  update(update: ViewUpdate): void {
    for (const transaction of update.transactions) {
      if (transaction.docChanged && !transaction.annotation(fromShared)) this.#write(transaction)
    }
    this.#publish(update)
    this.decorations = this.#participants()
  }

  /** Ways to undo that are no keys, such as a menu of the platform. */
  undo = (): true => {
    this.#shared.undoManager.undo()
    return true
  }

  redo = (): true => {
    this.#shared.undoManager.redo()
    return true
  }

  #write({ startState, changes }: Transaction): void {
    const { text } = this.#shared
    const { main } = startState.selection
    this.#before = this.#toShared(startState.doc, main)
    const { lineBreak } = this.#positions
    text.doc?.transact(() => {
      // The changes name places in the text as it was before the first of them.
      let shift = 0
      changes.iterChanges((changedFrom, changedTo, _from, _to, inserted) => {
        const { from, to, before, after } = wholeCharacters(startState.doc, changedFrom, changedTo)
        const start = this.#positions.toShared(startState.doc, from)
        const length = this.#positions.toShared(startState.doc, to) - start
        const written = before + inserted.sliceString(0, inserted.length, lineBreak) + after
        if (length > 0) text.delete(start + shift, length)
        if (written) text.insert(start + shift, written)
        shift += written.length - length
      })
    }, this)
  }

  readonly #onChange = ({ delta }: YTextEvent, { origin }: { origin: unknown }): void => {
    const positions = this.#positions
    if (origin === this) {
      if (positions.isEven) return
      positions.measure()
      // The editor is in the middle of the update that this is about.
      queueMicrotask(() => this.#repair())
      return
    }

    const { doc } = this.#view.state
    const changes = []
    let isEven = positions.isEven
    let index = 0
    for (const { retain = 0, delete: deleted = 0, insert } of delta) {
      const from = positions.fromShared(doc, index)
      const to = positions.fromShared(doc, index + deleted)
      if (typeof insert === 'string') {
        changes.push({ from, insert })
        isEven &&= positions.takes(insert) && positions.toShared(doc, from) === index
      }
      if (deleted > 0) {
        changes.push({ from, to })
        isEven &&= positions.toShared(doc, to) === index + deleted
        isEven &&= positions.toShared(doc, from) === index
      }
      index += retain + deleted
    }
    if (!isEven) positions.measure()
    this.#view.dispatch({ changes, annotations: fromShared.of(true) })
    if (!isEven) this.#repair()
  }

  /** A change can part a "\r" from its "\n", or bring two together, and then there are other lines. */
  #repair(): void {
    if (this.#isEnded) return
    const { doc } = this.#view.state
    const insert = linesOf(this.#shared.text.toString()).join('\n')
    if (doc.toString() === insert) return
    const changes = { from: 0, to: doc.length, insert }
    this.#view.dispatch({ changes, annotations: fromShared.of(true) })
  }

  #toShared(doc: Lines, selection: Record<keyof SharedSelection, number>): SharedSelection {
    const place = (position: number) =>
      createRelativePositionFromTypeIndex(
        this.#shared.text,
        this.#positions.toShared(doc, position),
      )
    return { anchor: place(selection.anchor), head: place(selection.head) }
  }

  /** Where a place is by now, if the text still has it. */
  #fromShared(place: RelativePosition): number | undefined {
    const { text } = this.#shared
    const found = text.doc && createAbsolutePositionFromRelativePosition(place, text.doc)
    if (found?.type !== text) return undefined
    return this.#positions.fromShared(this.#view.state.doc, found.index)
  }

  /** Tells the others where the caret is, for as long as this view has the focus. */
  #publish({ focusChanged, selectionSet, docChanged }: ViewUpdate): void {
    const { awareness } = this.#shared
    const published = (awareness.getLocalState() as PresenceState | null)?.cursor
    if (!awareness.getLocalState()) return
    if (!this.#view.hasFocus) {
      if (focusChanged && published) awareness.setLocalStateField('cursor', null)
      return
    }
    if (!focusChanged && !selectionSet && !docChanged) return
    const { doc, selection } = this.#view.state
    const { anchor, head } = this.#toShared(doc, selection.main)
    const isSame = (place: RelativePosition, other: unknown) =>
      Boolean(other) && compareRelativePositions(place, createRelativePositionFromJSON(other))
    if (isSame(anchor, published?.anchor) && isSame(head, published?.head)) return
    awareness.setLocalStateField('cursor', {
      anchor: relativePositionToJSON(anchor),
      head: relativePositionToJSON(head),
    })
  }

  #participants(): DecorationSet {
    const { awareness } = this.#shared
    const participants: Participant[] = []
    for (const [client, state] of awareness.getStates()) {
      const { cursor, user = {} } = state as PresenceState
      if (client === awareness.clientID || !cursor?.anchor || !cursor.head) continue
      const anchor = this.#fromShared(createRelativePositionFromJSON(cursor.anchor))
      const head = this.#fromShared(createRelativePositionFromJSON(cursor.head))
      if (anchor === undefined || head === undefined) continue
      const { name = '', color = DEFAULT_COLOR, colorLight = `${color}33` } = user
      participants.push({ name, color, colorLight, anchor, head })
    }
    return decorateParticipants(participants)
  }

  readonly #onPresence = ({ added, updated, removed }: AwarenessChange): void => {
    const { clientID } = this.#shared.awareness
    if ([...added, ...updated, ...removed].every((client) => client === clientID)) return
    this.#view.dispatch({ annotations: redraw.of(true) })
  }

  readonly #onRemembered = ({ stackItem, origin }: StackEvent): void => {
    // A step may take in several edits, and leads back to before the first.
    if (origin !== this || !this.#before || stackItem.meta.has(this)) return
    stackItem.meta.set(this, this.#before)
  }

  readonly #onUndone = ({ stackItem }: StackEvent): void => {
    const selection = stackItem.meta.get(this) as SharedSelection | undefined
    if (!selection) return
    const anchor = this.#fromShared(selection.anchor)
    const head = this.#fromShared(selection.head)
    if (anchor === undefined || head === undefined) return
    this.#view.dispatch({
      selection: { anchor, head },
      scrollIntoView: true,
      annotations: fromShared.of(true),
    })
  }
}

/**
 * A change may begin or end within a character of two units, as where one emoji takes the place of a
 * similar one. The shared text cannot hold half of it: the change then goes around the whole.
 */
function wholeCharacters(doc: Lines, from: number, to: number) {
  const unit = (at: number) => doc.sliceString(at, at + 1)
  const isWithin = (at: number) =>
    isHighSurrogate(unit(at - 1).charCodeAt(0)) && isLowSurrogate(unit(at).charCodeAt(0))
  const before = from > 0 && isWithin(from) ? unit(from - 1) : ''
  const after = to > 0 && isWithin(to) ? unit(to) : ''
  return { from: from - before.length, to: to + after.length, before, after }
}

/** What ties an editor to a shared text for as long as it is among the editor's extensions. */
export function textCollaboration(shared: CodeCollaboration): Extension {
  const plugin = ViewPlugin.define((view) => new SharedTextBinding(view, shared), {
    decorations: (binding) => binding.decorations,
  })
  const undo = (view: EditorView) => view.plugin(plugin)?.undo() ?? false
  const redo = (view: EditorView) => view.plugin(plugin)?.redo() ?? false
  return [
    plugin,
    caretTheme,
    keymap.of([
      { key: 'Mod-z', run: undo, preventDefault: true },
      { key: 'Mod-Shift-z', run: redo, preventDefault: true },
      { key: 'Mod-y', run: redo, preventDefault: true },
    ]),
    EditorView.domEventHandlers({
      beforeinput({ inputType }, view) {
        if (inputType === 'historyUndo') return undo(view)
        return inputType === 'historyRedo' && redo(view)
      },
    }),
  ]
}
