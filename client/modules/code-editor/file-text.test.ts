/*
 * Makes random edits to a small document and compares the text that `WrittenText` keeps up with
 * one built afresh from the whole document.
 */
import { EditorState, Text } from '@codemirror/state'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { WrittenText } from './file-text.ts'

test('the text that is kept up is the one that would be written out', () => {
  const piece = fc.constantFrom('a', 'bc', '\n', 'd\ne', '')
  const change = fc.record({ from: fc.nat(30), length: fc.nat(5), insert: piece })
  fc.assert(
    fc.property(
      fc.constantFrom('\n', '\r\n'),
      fc.array(fc.tuple(change, change), { maxLength: 12 }),
      (lineBreak, steps) => {
        // Lives through all steps of a run, so a mistake in one write shows in those that follow.
        const written = new WrittenText()
        let state = EditorState.create({ doc: Text.of(['one', 'two', '', 'three']) })
        for (const pair of steps) {
          // Puts the two changes in order and drops the second if it starts inside the first:
          // after 2 to 6, one from 4 goes.
          const changes = pair
            .toSorted((a, b) => a.from - b.from)
            .flatMap(({ from, length, insert }) => {
              // The text starts with 14 letters, so a place such as 30 is moved to its end.
              const start = Math.min(from, state.doc.length)
              return { from: start, to: Math.min(start + length, state.doc.length), insert }
            })
            .filter(({ from }, at, all) => at === 0 || from >= all[at - 1]!.to)
          const update = state.update({ changes })
          const text = written.write(update.newDoc, update.changes, state.doc, {
            lead: '\ufeff',
            lineBreak,
          })
          expect(text).toBe(`\ufeff${update.newDoc.toString().replaceAll('\n', lineBreak)}`)
          state = update.state
        }
      },
    ),
  )
})
