/*
 * Runs editors bound by `textCollaboration` against copies of one Yjs text and checks that editors
 * and shared text agree. `openEditors` gives each editor its own `Doc` and passes updates between
 * them synchronously, so an edit dispatched in one view has reached the other by the time the
 * dispatch returns. A property test drives this with random edits, and a fixed example covers undo
 * and line breaks.
 */
import { EditorState } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { applyTextDiff, commonEnds } from '@zarvo/content-domain/shared-text'
import fc from 'fast-check'
import { expect, onTestFinished, test } from 'vitest'
import { Awareness } from 'y-protocols/awareness'
import { applyUpdate, Doc, encodeStateAsUpdate, UndoManager } from 'yjs'
import { textCollaboration } from './text-collaboration.ts'

/**
 * Matches "\r\n" as one break before a lone "\r", so "a\r\nb\rc" becomes "a\nb\nc". A leading byte
 * order mark is dropped, as the editor does not show it.
 */
const asEditors = (text: string) => text.replace(/^\ufeff/, '').replace(/\r\n?/g, '\n')

/** Editors of one text, each with its own copy, which hear of one another at once. */
function openEditors(content: string, count = 2) {
  // The copies load one encoded state instead of inserting the content themselves: separate
  // inserts would be different items in Yjs, and merging would repeat the text.
  const first = new Doc()
  first.getText('text').insert(0, content)
  const editors = Array.from({ length: count }, () => {
    const doc = new Doc()
    applyUpdate(doc, encodeStateAsUpdate(first))
    const text = doc.getText('text')
    const awareness = new Awareness(doc)
    const undoManager = new UndoManager(text)
    const extensions = textCollaboration({ text, awareness, undoManager })
    const state = EditorState.create({ doc: asEditors(content), extensions })
    const view = new EditorView({ state, parent: document.body })
    onTestFinished(() => {
      view.destroy()
      awareness.destroy()
    })
    return { doc, text, awareness, undoManager, view }
  })
  for (const { doc } of editors) {
    doc.on('update', (update: Uint8Array, origin: unknown) => {
      // An update applied from a peer fires this event again in the receiver. Without this return
      // it would be sent back and forth.
      if (origin === 'peer') return
      for (const other of editors) if (other.doc !== doc) applyUpdate(other.doc, update, 'peer')
    })
  }
  return editors
}

/**
 * The two thumbs share their first UTF-16 unit, so putting one in place of the other changes only
 * half a character.
 */
const piece = fc.constantFrom('a', 'é', '👍', '👎', '\n', '\r\n', '\r', 'two\nlines', '')
/**
 * `who` 0 and 1 type in an editor; 2 writes straight to the second editor's shared text, as an
 * agent.
 */
const step = fc.record({ who: fc.nat(2), from: fc.nat(40), length: fc.nat(4), insert: piece })

test('editors and the shared text agree through any changes, whatever its line breaks are', async () => {
  const texts = fc
    .tuple(fc.constantFrom('', '\ufeff'), fc.array(piece, { maxLength: 12 }))
    .map(([lead, pieces]) => lead + pieces.join(''))
  await fc.assert(
    fc.asyncProperty(texts, fc.array(step, { maxLength: 25 }), async (content, steps) => {
      const [one, other] = openEditors(content)
      for (const { who, from, length, insert } of steps) {
        const editor = who === 0 ? one! : other!
        const isAgent = who === 2
        // The agent sees the raw text with its "\r" and byte order mark, while a typist sees the
        // editor's lines.
        const now = (isAgent ? editor.text : editor.view.state.doc).toString()
        // Splitting by code points keeps the splice from leaving half an emoji. The remainder is
        // taken of the length plus one so that the end can be hit: with 3 characters, 7 gives 3
        // and appends.
        const characters = Array.from(now)
        characters.splice(from % (characters.length + 1), length, insert)
        const next = characters.join('')
        const ends = commonEnds(now, next)
        // Turns the common end into an offset in each text. From "abc" to "axc" both ends are 1,
        // so `to` is 2 and "x" replaces "b".
        const [to, end] = [now.length - ends.end, next.length - ends.end]
        const changes = { from: ends.start, to, insert: next.slice(ends.start, end) }
        // An agent knows nothing of lines.
        if (isAgent) applyTextDiff(editor.text, next, 'agent')
        else editor.view.dispatch({ changes })
        // After a local edit in a text with uneven breaks, the binding repairs the editor in a
        // microtask. That was queued before this await, so it runs before the comparison.
        await Promise.resolve()
        const shared = one!.text.toString()
        expect(other!.text.toString()).toBe(shared)
        for (const { view } of [one!, other!]) {
          expect(view.state.doc.toString()).toBe(asEditors(shared))
        }
      }
    }),
  )
})

test('undo takes back what was written here, with its selection, and lines end as in the file', () => {
  const [one, other] = openEditors('one\r\ntwo.')
  // Has to be a dispatch of its own: the binding remembers the selection from the state an edit
  // starts from.
  one!.view.dispatch({ selection: { anchor: 0, head: 7 } })
  one!.view.dispatch(one!.view.state.replaceSelection('1\n2'))
  // Reaches the first text with the origin "peer", which its undo manager does not track, so the
  // "!" outlives the undo below.
  other!.view.dispatch({ changes: { from: 4, insert: '!' } })
  expect(one!.text.toString()).toBe('1\r\n2.!')
  one!.undoManager.undo()
  expect(other!.text.toString()).toBe('one\r\ntwo.!')
  const { anchor, head } = one!.view.state.selection.main
  expect([anchor, head]).toEqual([0, 7])
})
