/*
 * Checks that people writing at once end up with the same page, using headless editors bound to
 * Yjs documents of their own. An edit is committed at once, the binding writes it to that window's
 * document, and the resulting update waits in `unsent` until `exchange` hands it over. Edits made
 * in both windows before an exchange are therefore concurrent. One test plays random steps and
 * compares the outcomes, the others pin down single cases such as undo, emoji and presence.
 */
import { createHeadlessEditor } from '@lexical/headless'
import { createUndoManager } from '@lexical/yjs'
import fc from 'fast-check'
import {
  $createLineBreakNode,
  $createParagraphNode,
  $createTextNode,
  $getRoot,
  $isElementNode,
} from 'lexical'
import { expect, test, vi } from 'vitest'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { DOCUMENT_NODES } from './document-markdown.ts'
import { $createMentionNode } from './mention-node.ts'
import { bindPageEditor } from './page-binding.ts'
import { isLowSurrogate } from './shared-text.ts'

/**
 * The origin given to updates from another window. The listener in `Window` skips it, or two
 * windows would send the same update back and forth.
 */
const ELSEWHERE = 'elsewhere'

/** An editor of a page in a window of its own. */
class Window {
  readonly doc = new Doc()
  readonly editor = createHeadlessEditor({
    nodes: DOCUMENT_NODES,
    onError(error) {
      throw error
    },
  })
  /**
   * Field initializers run in order, so `doc` and `editor` have to stand above this, and the undo
   * manager, which needs the binding, below.
   */
  readonly #bound = bindPageEditor(this.editor, this.doc)
  readonly #undo = createUndoManager(this.#bound.binding, this.#bound.binding.root.getSharedType())

  /** What this window wrote and did not send yet. */
  unsent: Uint8Array[] = []

  constructor(clientId?: number) {
    // Yjs settles the order of concurrent inserts at one place by client id. Fixed ids let a
    // failing run of random steps fail the same way again.
    if (clientId !== undefined) this.doc.clientID = clientId
    // Yjs merges changes that follow one another quickly into one undo step. With 0, an `undo`
    // takes back a single edit.
    this.#undo.captureTimeout = 0
    this.doc.on('update', (update, origin) => {
      if (origin !== ELSEWHERE) this.unsent.push(update)
    })
  }

  edit(change: () => void): void {
    // Discrete updates commit synchronously, so `unsent` holds the change when `edit` returns.
    this.editor.update(change, { discrete: true })
  }

  undo(): void {
    this.#undo.undo()
  }

  hear(updates: Uint8Array[]): void {
    for (const update of updates) applyUpdate(this.doc, update, ELSEWHERE)
  }

  get text(): string {
    return this.editor.read(() => $getRoot().getTextContent())
  }

  get content(): unknown {
    return this.editor.getEditorState().toJSON()
  }
}

function exchange(one: Window, other: Window): void {
  // Each may write something itself to what it hears.
  for (let round = 0; one.unsent.length + other.unsent.length > 0; round += 1) {
    // Rounds count from 0, so 21 exchanges may pass before two windows that keep answering each
    // other fail the test.
    if (round > 20) throw new Error('The windows never come to rest.')
    // Both queues are taken and replaced before either window hears anything. A repair written
    // while hearing lands in the new array and goes out in the next round.
    const [ofOne, ofOther] = [one.unsent, other.unsent]
    one.unsent = []
    other.unsent = []
    one.hear(ofOther)
    other.hear(ofOne)
  }
}

/** The page as somebody sees it who opens it now. */
function opened({ doc }: Window): unknown {
  const window = new Window()
  window.hear([encodeStateAsUpdate(doc)])
  return window.content
}

const kinds = [
  'type',
  'delete',
  'format',
  'break',
  'mention',
  'paragraph',
  'join',
  'remove',
] as const

interface Step {
  kind: (typeof kinds)[number]
  node: number
  at: number
  length: number
}

const steps = fc.array(
  fc.record({
    kind: fc.constantFrom(...kinds),
    node: fc.nat(20),
    at: fc.nat(12),
    length: fc.nat(6),
  }),
  { minLength: 1, maxLength: 4 },
)

/** What a person does at some place of the page. */
function take(window: Window, { kind, node: wanted, at, length }: Step): void {
  window.edit(() => {
    const texts = $getRoot().getAllTextNodes()
    // The wanted number wraps around: with two texts, 5 picks the second. On a page without texts
    // the remainder is NaN and `node` undefined, so the step adds a paragraph instead.
    const node = texts[wanted % texts.length]
    if (kind === 'paragraph' || !node) {
      $getRoot().append($createParagraphNode().append($createTextNode('words 😀 here')))
      return
    }
    const block = node.getTopLevelElementOrThrow()
    const next = block.getNextSibling()
    if (kind === 'remove') block.remove()
    else if (kind === 'break') node.insertAfter($createLineBreakNode())
    else if (kind === 'mention') {
      node.insertBefore($createMentionNode({ label: 'Plan', unresolved: true }))
    } else if (kind === 'join') {
      if (!$isElementNode(next)) return
      block.append(...next.getChildren())
      next.remove()
    } else if (node.isToken()) {
      // A mention is one piece.
      if (kind === 'delete') node.remove()
      else if (kind === 'format') node.toggleFormat('bold')
      else node.insertAfter($createTextNode('after'))
    } else {
      // Carets never stand within an emoji.
      const text = node.getTextContent()
      // Moves an offset within a surrogate pair back to its start and limits it to the text's end.
      // In 'words 😀 here', 13 units long, 7 becomes 6 and 18 becomes 13.
      const whole = (offset: number) =>
        Math.min(text.length, offset - Number(isLowSurrogate(text.charCodeAt(offset))))
      const [start, end] = [whole(at), whole(at + length)]
      if (kind === 'type') node.spliceText(start, 0, '😁new')
      else if (kind === 'delete') node.spliceText(start, end - start, '')
      else node.splitText(start, end)[0]!.toggleFormat('bold')
    }
  })
}

/** Two windows on one page, with a paragraph of plain and one of bold text. */
function twoWindows(): [Window, Window] {
  const windows: [Window, Window] = [new Window(1), new Window(2)]
  windows[0].edit(() => {
    const plain = $createTextNode('plain ')
    const bold = $createTextNode('bold').setFormat('bold')
    $getRoot().append($createParagraphNode().append(plain, bold))
  })
  // Both start from the same shared items with nothing left to send, so later edits really touch
  // the same text.
  exchange(...windows)
  return windows
}

const $texts = () => $getRoot().getAllTextNodes()

test('whatever two windows write at once, both end with the page that is shared', async () => {
  const rounds = fc.array(fc.tuple(steps, steps), { maxLength: 12 })
  // Each run gives the editors of the last one the moment they need to end.
  const property = fc.asyncProperty(rounds, async (taken) => {
    const [one, other] = twoWindows()
    for (const [mine, yours] of taken) {
      for (const step of mine) take(one, step)
      for (const step of yours) take(other, step)
      exchange(one, other)
      expect(other.content).toEqual(one.content)
      // Equal screens are not enough, as both could differ from the document in the same way. A
      // new window reads only what is stored.
      expect(opened(one)).toEqual(one.content)
    }
  })
  await fc.assert(property, { numRuns: 30 })
})

test('words typed into a text that another window deletes stay, and so does the text beside it', () => {
  const [one, other] = twoWindows()
  one.edit(() => $texts()[0]!.remove())
  // Offset 6 is the end of 'plain ', so the insert falls into the very run that the first window
  // deletes.
  other.edit(() => void $texts()[0]!.spliceText(6, 0, 'new '))
  exchange(one, other)
  expect([one.text, other.text]).toEqual(['new bold', 'new bold'])
})

test('an emoji that takes the place of another stays whole', () => {
  const [one, other] = twoWindows()
  // The first two emoji share their high surrogate and differ only in the low one, so a comparison
  // by units would replace half a character.
  for (const emoji of ['😀', '😁', '\u{1fa00}']) {
    one.edit(() => void $texts()[0]!.setTextContent(`a${emoji}b `))
    exchange(one, other)
    expect(other.text).toBe(`a${emoji}b bold`)
  }
})

test('undo takes back what its own window did, and leaves nothing without its format', () => {
  const [one, other] = twoWindows()
  const before = one.content
  other.edit(() => $getRoot().clear())
  other.undo()
  other.edit(() => void $texts()[0]!.toggleFormat('italic'))
  other.undo()
  expect(other.content).toEqual(before)
  other.edit(() => void $texts()[0]!.spliceText(0, 0, 'yours '))
  exchange(one, other)
  one.edit(() => void $texts()[0]!.spliceText(0, 0, 'mine '))
  exchange(one, other)
  // Only 'yours ' goes, although 'mine ' came later, because undo passes over what was heard from
  // the other window.
  other.undo()
  exchange(one, other)
  expect([one.text, other.text]).toEqual(['mine plain bold', 'mine plain bold'])
})

test('only an editor with a presence shows its selection and draws cursors', () => {
  const awareness = {
    getLocalState: vi.fn(() => null),
    getStates: vi.fn(() => new Map()),
    setLocalState: vi.fn(),
    setLocalStateField: vi.fn(),
    on: vi.fn(),
    off: vi.fn(),
  }
  const { editor, doc } = new Window()
  const { provider, unbind } = bindPageEditor(editor, doc, awareness)
  expect(provider.awareness).toBe(awareness)
  // The function registered first is kept, since `off` removes a listener only when given the same
  // one.
  const listener = awareness.on.mock.calls[0]?.[1]
  unbind()
  expect(awareness.off).toHaveBeenCalledWith('update', listener)
  expect(awareness.setLocalState).not.toHaveBeenCalled()
})

test('a change of many blocks is taken in as one, since the library nests what follows on it', () => {
  const [one, other] = [new Window(1), new Window(2)]
  one.edit(() => {
    for (let index = 0; index < 50; index += 1) {
      $getRoot().append($createParagraphNode().append($createTextNode(`line ${index}`)))
    }
  })
  exchange(one, other)
  const counts: number[] = []
  for (const { doc } of [one, other]) {
    // Yjs passes the transactions that ran in one chain. Counting starts after the page is built;
    // a transaction for each of the 50 blocks would exceed the limit of 10.
    doc.on('afterAllTransactions', (_, all: unknown[]) => void counts.push(all.length))
  }
  one.edit(() => {
    for (const block of $getRoot().getChildren()) if ($isElementNode(block)) block.setIndent(1)
  })
  exchange(one, other)
  one.undo()
  exchange(one, other)
  expect(other.content).toEqual(one.content)
  expect(Math.max(...counts)).toBeLessThan(10)
})
