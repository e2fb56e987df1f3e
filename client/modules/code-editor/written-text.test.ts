/*
 * Checks `WrittenText` by applying the same random changes to an editor state and to the kept file
 * text. After each step the text must split into the editor's lines.
 */
import { EditorState, Text } from '@codemirror/state'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { linesOf } from './file-text.ts'
import { WrittenText } from './written-text.ts'

const piece = fc.constantFrom('a', 'bc', '\n', 'd\ne', '')
const change = fc.record({ from: fc.nat(30), length: fc.nat(5), insert: piece })
const lineBreak = fc.constantFrom('\n', '\r\n', '\r')

test('the text that is kept up reads as the editor’s lines, and its breaks stay as they are', () => {
  fc.assert(
    fc.property(
      fc.constantFrom('', '\ufeff'),
      fc.array(lineBreak, { minLength: 3, maxLength: 3 }),
      fc.array(fc.tuple(change, change), { maxLength: 12 }),
      (lead, [first, second, third], steps) => {
        // The second and third breaks touch, so "\r" followed by "\n" reads as one break and
        // leaves no empty line between.
        const file = `${lead}one${first}two${second}${third}three`
        const written = new WrittenText(file)
        let state = EditorState.create({ doc: Text.of(linesOf(file)) })
        // Uniform "\n" or "\r\n" files are compared in full; for the others only the lead and the
        // lines are.
        const isEven = first !== '\r' && first === second && second === third
        for (const pair of steps) {
          const changes = pair
            .toSorted((a, b) => a.from - b.from)
            .flatMap(({ from, length, insert }) => {
              // Both changes name places in the same document, so they are cut to its length and a
              // second that starts inside the first is dropped. After 2 to 7, one from 4 goes and
              // one from 7 stays.
              const start = Math.min(from, state.doc.length)
              return { from: start, to: Math.min(start + length, state.doc.length), insert }
            })
            .filter(({ from }, at, all) => at === 0 || from >= all[at - 1]!.to)
          const update = state.update({ changes })
          const text = written.write(update.changes, state.doc, update.newDoc)
          expect(text.startsWith(lead)).toBe(true)
          expect(linesOf(text)).toEqual(update.newDoc.toJSON())
          if (isEven) expect(text).toBe(lead + update.newDoc.toString().replaceAll('\n', first!))
          // Carrying the state on lets an error in one step show in later ones.
          state = update.state
        }
      },
    ),
  )
})
