/*
 * Runs the join over a table of cases, each giving two changed values and the result expected of
 * them. A case is joined against the shared former value unless it brings its own. Names serve
 * only as test titles.
 */
import { expect, test } from 'vitest'
import { joined } from './three-way.ts'

/**
 * With the name left out it equals the id, so `field('a', 'A')` is entry `a` renamed.
 */
const field = (id: string, name = id) => ({ id, name })
const former = { title: 'Company', fields: [field('a'), field('b')], color: 'blue' }

test.each([
  {
    name: 'fields that both add',
    theirs: { ...former, fields: [field('a'), field('c'), field('b')] },
    ours: { ...former, fields: [field('a'), field('b'), field('d')] },
    result: { ...former, fields: [field('a'), field('c'), field('b'), field('d')] },
  },
  {
    name: 'one renames what the other moves, and removes what the other leaves',
    theirs: { title: 'Company', fields: [field('a', 'A'), field('b')] },
    ours: { ...former, title: 'Firm', fields: [field('b'), field('a')] },
    result: { title: 'Firm', fields: [field('b'), field('a', 'A')] },
  },
  {
    name: 'what both changed is as we have it',
    theirs: { ...former, title: 'Firm' },
    ours: { ...former, title: 'Business' },
    result: { ...former, title: 'Business' },
  },
  {
    name: 'an entry that they removed stays only when we changed it',
    theirs: { ...former, fields: [] },
    ours: { ...former, fields: [field('a', 'A'), field('b')] },
    result: { ...former, fields: [field('a', 'A')] },
  },
  {
    name: 'first values',
    former: undefined,
    theirs: { a: 1 },
    ours: { b: 2 },
    result: { a: 1, b: 2 },
  },
])('joins $name', ({ theirs, ours, result, ...given }) => {
  // Looks for the key, not its value: the last case sets `former` to undefined on purpose, and
  // `??` would put the shared value in its place.
  expect(joined('former' in given ? given.former : former, theirs, ours)).toEqual(result)
})
