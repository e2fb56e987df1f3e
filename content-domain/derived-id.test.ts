import { expect, test } from 'vitest'
import { derivedId } from './derived-id.ts'

/** Saved content holds ids like these. A change here would part devices from one another. */
test.each([
  [['predicates', '8a2f0c1e-6d3b-4f7a-9c5e-1b2d3f4a5c6e'], 'f018484b-6783-47b8-b762-fb99332f8cc8'],
  [['event-note', 'ação', 'a "b"'], 'efccbb36-5e8d-4f13-b8b7-533146674c7b'],
  [['a', 'b'], '0473ef2d-c0d3-44ab-a59d-3580c1134e9d'],
  [['ab'], 'f9ca6d37-8ada-4ba7-87de-88d13d0e9126'],
])('%j always gives %s', (texts, id) => {
  expect(derivedId(...texts)).toBe(id)
})
