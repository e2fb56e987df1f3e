/*
 * Checks that plugin cards are copied without foreign fields, and that one bad field refuses the
 * whole card.
 */
import { expect, it } from 'vitest'
import { parsePluginCard } from './primitives.ts'

const card = { kind: 'plugin', pluginId: 'acme.maps', renderer: 'map', file: 'docs/a.md' }

it('copies the cards of plugins', () => {
  for (const given of [card, { ...card, root: '' }, { ...card, root: 'docs' }]) {
    expect(parsePluginCard({ ...given, extra: 1 })).toStrictEqual(given)
  }
})

// `docsx/a.md` begins with `docs` but not with `docs/`, so it lies outside that root.
it.each([
  { file: 'src/.Git/x' },
  { file: 'a/../b' },
  { file: '/etc/passwd' },
  { file: 'C:/a' },
  { file: 'a\\b' },
  { file: 'docsx/a.md', root: 'docs' },
  { root: null },
  { renderer: 'Map' },
  { pluginId: 'acme' },
])('refuses a card with %j', (change) => {
  expect(() => parsePluginCard({ ...card, ...change })).toThrow('Plugin cards require valid')
})
