/**
 * Writing together: shows where the others' carets are, tells them where this one is, and leaves undo
 * to the shared text, which undoes only what was written here.
 */
import {
  $getSelection,
  $isRangeSelection,
  COMMAND_PRIORITY_HIGH,
  mergeRegister,
  REDO_COMMAND,
  UNDO_COMMAND,
  type LexicalEditor,
} from 'lexical'
import {
  createAbsolutePositionFromRelativePosition,
  createRelativePositionFromJSON,
  createRelativePositionFromTypeIndex,
  relativePositionToJSON,
} from 'yjs'
import type { CodeCollaboration } from '../code/index.ts'
import { caretRect } from './caret-geometry.ts'
import { lineParts } from './line-node.ts'
import { $lines, $pointPosition, lineStart, offsetPosition, type LinePosition } from './lines.ts'

const DEFAULT_COLOR = '#30bced'

/** What another client says about itself; anything may be missing. */
interface Participant {
  /**
   * Null is what withdraw publishes, so a client that lost focus shows no caret to the others.
   */
  cursor?: { head?: unknown } | null
  user?: { name?: string; color?: string }
}

/** Answers the function that ends it. */
export function markdownCursors(
  editor: LexicalEditor,
  root: HTMLElement,
  { text, awareness, undoManager }: CodeCollaboration,
): () => void {
  const carets = document.createElement('div')
  carets.className = 'zarvo-markdown-cursors'
  root.after(carets)

  // Runs on focus and after every editor update, but only the focused editor speaks, so updates
  // that arrive while the person is elsewhere do not bring a withdrawn caret back. The offset is
  // sent as a relative position, which stays with its place in the text while others write before
  // it.
  function publish(): void {
    if (document.activeElement !== root) return
    const content = text.toString()
    const cursor = editor.getEditorState().read(() => {
      const selection = $getSelection()
      if (!$isRangeSelection(selection)) return undefined
      const position = (place: LinePosition) => {
        // The cut keeps the offset within the shared text even where the editor's place reaches
        // past its end.
        const offset = Math.min(lineStart(content, place.line) + place.column, content.length)
        return relativePositionToJSON(createRelativePositionFromTypeIndex(text, offset))
      }
      const head = position($pointPosition(selection.focus))
      const isCaret = selection.isCollapsed()
      return { anchor: isCaret ? head : position($pointPosition(selection.anchor)), head }
    })
    // Without a range selection nothing is sent, and the last published cursor stands.
    if (cursor) awareness.setLocalStateField('cursor', cursor)
  }
  const withdraw = () => awareness.setLocalStateField('cursor', null)

  // Rebuilds all carets from nothing, since an edit, a resize or a change of preview can move any
  // of them. It writes neither to the editor nor to awareness, so the listeners that call it
  // cannot set each other off in a loop.
  function draw(): void {
    carets.replaceChildren()
    // An element without client rects is not laid out, so there would be nothing to measure.
    if (!text.doc || root.getClientRects().length === 0) return
    const content = text.toString()
    const origin = carets.getBoundingClientRect()
    for (const [client, state] of awareness.getStates()) {
      const { cursor, user } = state as Participant
      if (client === awareness.clientID || !cursor?.head || !user) continue
      const head = createRelativePositionFromJSON(cursor.head)
      const place = createAbsolutePositionFromRelativePosition(head, text.doc)
      // The position may not resolve, or may lie in another shared type of the same document,
      // where its index would mean nothing here.
      if (place?.type !== text) continue
      const rect = placeRect(offsetPosition(content, place.index))
      if (rect) carets.append(caret(rect, origin, user))
    }
  }

  /** Where a place of the source shows now, be it as source or in a preview. */
  function placeRect({ line, column }: LinePosition): DOMRect | undefined {
    const elements = editor
      .getEditorState()
      .read(() => $lines().map((node) => editor.getElementByKey(node.getKey())))
    const element = elements[line]
    if (!element || element.dataset.state === 'far') return undefined
    if (element.dataset.state === 'source') return caretRect(lineParts(element).source, column)
    const first = elements.findLastIndex(
      (other, index) => index <= line && other?.dataset.state === 'preview',
    )
    const owner = elements[first]
    if (!owner) return undefined
    const sources = elements
      .slice(first, line + 1)
      .map((one) => one?.firstElementChild?.textContent)
    const before = [...sources.slice(0, -1), sources.at(-1)?.slice(0, column)].join('\n')
    const { preview } = lineParts(owner)
    return caretRect(preview, previewColumn(preview.textContent, before))
  }

  // Answering true ends the command here, so handlers of lower priority do not undo as well.
  function undo(): true {
    undoManager.undo()
    return true
  }

  function redo(): true {
    undoManager.redo()
    return true
  }

  const events = new AbortController()
  root.addEventListener('focus', publish, { signal: events.signal })
  root.addEventListener('focus', draw, { signal: events.signal })
  root.addEventListener('blur', withdraw, { signal: events.signal })
  const resizes = new ResizeObserver(draw)
  resizes.observe(root)
  awareness.on('change', draw)
  text.observe(draw)
  const unregister = mergeRegister(
    editor.registerCommand(UNDO_COMMAND, undo, COMMAND_PRIORITY_HIGH),
    editor.registerCommand(REDO_COMMAND, redo, COMMAND_PRIORITY_HIGH),
    editor.registerUpdateListener(() => {
      publish()
      draw()
    }),
  )
  draw()

  // The awareness listener goes before withdraw, whose change would otherwise draw once more
  // during the teardown.
  return () => {
    unregister()
    events.abort()
    resizes.disconnect()
    text.unobserve(draw)
    awareness.off('change', draw)
    withdraw()
    carets.remove()
  }
}

/**
 * How much of a preview's text stands before a place in its source: the source holds the same text in
 * the same order, with marks and other blanks in between.
 */
function previewColumn(shown: string, sourceBefore: string): number {
  // For "**bold** te" shown as "bold text", the stars match nothing and are passed over, "bold"
  // leads to 4, the blank to 5 and "te" to 7.
  let column = 0
  for (const character of sourceBefore) {
    const isBlank = character.trim() === ''
    let next = column
    // Blanks that only the preview has are skipped, but column moves only on a match, so a mark
    // before a blank does not push the caret over it.
    while (!isBlank && shown[next]?.trim() === '') next += 1
    // The loop goes by code points while columns count UTF-16 units, so an emoji can add two.
    if (shown.startsWith(character, next)) column = next + character.length
  }
  return column
}

function caret(
  { left, top, height }: DOMRect,
  origin: DOMRect,
  user: { name?: string; color?: string },
) {
  const element = document.createElement('span')
  const name = document.createElement('span')
  element.className = 'zarvo-markdown-caret'
  name.className = 'zarvo-markdown-caret-name'
  name.textContent = user.name ?? ''
  // Both boxes are measured against the viewport; the difference places the caret within its
  // container.
  element.style.left = `${left - origin.left}px`
  element.style.top = `${top - origin.top}px`
  element.style.height = `${height}px`
  element.style.backgroundColor = user.color ?? DEFAULT_COLOR
  name.style.backgroundColor = element.style.backgroundColor
  element.append(name)
  return element
}
