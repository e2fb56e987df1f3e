/*
 * Feeds one `Lines` pieces that break in mid-line, since unfinished text carries over from call to
 * call.
 */
import { expect, it } from 'vitest'
import { Lines } from './lines.ts'

it('puts lines together from pieces that end anywhere', () => {
  const lines = new Lines()
  expect(['on', 'e\n\ntwo\nth', 'ree', '\n'].map((piece) => lines.take(piece))).toEqual([
    [],
    ['one', '', 'two'],
    [],
    ['three'],
  ])
  lines.take('begun')
  expect(lines.pending).toBe(5)
})
