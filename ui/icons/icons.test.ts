/*
 * Checks icon lookup from both ends: the plain functions that turn a word, a brand or an agent
 * into a name or drawing, and the mounted components that show the result. Several cases feed
 * names that every object inherits, such as "toString", since the lookup tables are plain objects.
 * The picked-icon test supplies its own lookup under the injection key, so it decides when the
 * icon data arrive.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { nextTick, shallowRef } from 'vue'
import {
  agentIconName,
  brandIconName,
  EditorIcon,
  iconPathEntry,
  isEmojiIcon,
  PickedIcon,
  pickedIconGlyph,
  TABLER_ICONS_KEY,
  type TablerGlyph,
} from './index.ts'
import { namedIcon } from './named.ts'
import { FILLED_ICONS, OUTLINE_ICONS } from './names.ts'

const drawn = (props: InstanceType<typeof EditorIcon>['$props']) =>
  mount(EditorIcon, { props }).element

test('names that share a drawing draw the same, and unknown ones the components icon', () => {
  // The word "docs" maps to "folder" in the outline table. "toString" finds an inherited function
  // there, which is no key of the drawings map, so the lookup falls through to "components".
  expect(drawn({ name: 'docs' }).innerHTML).toBe(drawn({ name: 'folder' }).innerHTML)
  expect(drawn({ name: 'toString' }).innerHTML).toBe(drawn({ name: 'component' }).innerHTML)
})

test('every icon word has its drawing', () => {
  const words = [...Object.keys(OUTLINE_ICONS), ...Object.keys(FILLED_ICONS)]
  // Drawings are built once into maps, so comparing by identity finds each word that got the
  // fallback object. "component" stays in the list because that fallback is its own drawing.
  const missing = words.filter((word) => namedIcon(word) === namedIcon('no such icon'))
  expect(missing, 'run `npm run icons` after naming an icon').toEqual(['component'])
})

test('logos keep their colours or take the current one, and a path comes first', () => {
  expect(drawn({ name: 'claude-code' }).tagName).toBe('IMG')
  expect(drawn({ name: 'github' }).className).toContain('editor-brand-mask')
  expect(drawn({ name: 'agent-pebble' }).className).toContain('editor-brand-mask')
  expect(drawn({ name: 'github', path: 'M4 4h2' }).querySelector('path')?.getAttribute('d')).toBe(
    'M4 4h2',
  )
})

// Text is trimmed, lowercased and hyphenated before the lookup: "Cursor CLI" becomes "cursor-cli",
// an alias of "cursor".
test.each([
  [' xAI ', 'grok'],
  ['Claude', 'claude-code'],
  ['Cursor CLI', 'cursor'],
  ['', undefined],
  ['unknown tool', undefined],
  ['constructor', undefined],
])('the logo of "%s" is %s', (text, name) => {
  expect(brandIconName(text)).toBe(name)
})

test('agents behind the protocol are known by their own name', () => {
  expect(agentIconName('zarvo')).toBe('zarvo-filled')
  expect(agentIconName('acp', 'Copilot')).toBe('github-copilot')
  // The second argument counts for "acp" alone, so "Copilot" is ignored here and the unknown
  // provider gives "agent".
  expect(agentIconName('other', 'Copilot')).toBe('agent')
})

test('a picked icon holds its place, then follows the icon data', async () => {
  // Undefined stands for data still loading, null for an icon that does not exist.
  const glyph = shallowRef<TablerGlyph | null>()
  const provide = { [TABLER_ICONS_KEY]: () => glyph.value }
  const folder = mount(PickedIcon, { props: { icon: 'folder' }, global: { provide } })
  const rocket = mount(PickedIcon, { props: { icon: 'rocket' }, global: { provide } })
  expect(folder.findAll('path').length, 'a built-in drawing').toBeGreaterThan(0)
  expect(rocket.findAll('path').length).toBe(0)

  glyph.value = { filled: true, paths: [{ d: 'M1 1h9' }] }
  await nextTick()
  expect(folder.find('path').attributes('d')).toBe('M1 1h9')

  glyph.value = null
  await nextTick()
  const important = mount(PickedIcon, { props: { icon: 'label-important' } })
  expect(rocket.find('path').attributes('d'), 'no such icon').toBe(
    important.find('path').attributes('d'),
  )
})

test('a glyph holds path syntax only, and its colour travels beside it', () => {
  const lookup = () => ({ filled: false, paths: [{ d: 'M4 4"/><script>h2', opacity: '.5' }] })
  const { glyph = '', color } = pickedIconGlyph({ name: 'x', color: 'teal' }, lookup) ?? {}
  // Of "script" just s, c and t survive, being path command letters; the quote and angle brackets
  // that could end the attribute are dropped.
  expect(decodeURIComponent(glyph)).toContain('<path d="M4 4scth2" opacity=".5"/>')
  expect(color).toBe('teal')
  // Each of these emoji takes two UTF-16 units, so nine have length 18, over the limit of 16.
  expect(pickedIconGlyph({ name: '🙂'.repeat(9) }, lookup)).toBeUndefined()
})

test('marks at the start of a path say how it is drawn', () => {
  expect(iconPathEntry('~M4 4')).toEqual({ d: 'M4 4', opacity: '.5' })
  expect(iconPathEntry('!M4 4')).toEqual({ d: 'M4 4', fill: 'currentColor', stroke: 'none' })
  // The capital in "Folder" breaks the lowercase pattern for set names, so it counts as an emoji.
  expect(['folder', 'arrow-back-up', '🌿', 'Folder'].map(isEmojiIcon)).toEqual([
    false,
    false,
    true,
    true,
  ])
})
