/*
 * Renders one mention and checks which marks its element carries, given what the sources of kinds
 * and file icons answer. The table of cases goes through a helper that reduces the element to its
 * mark attributes, and compares them as a whole, so a mark too many fails as surely as a missing
 * one. The last test keeps its editor open and has the source announce a change, with no edit to
 * the text.
 */
import { expect, test } from 'vitest'
import type { MentionKindSource } from '../mention/index.ts'
import { openDocument } from './testing.ts'

const ITEM = 'zarvo:00000000-0000-4000-8000-000000000001'
/**
 * Has the prefix that a picked drawing needs and no quote or backslash, so it is accepted as it
 * is. The case that adds a quote to it is refused for that quote.
 */
const GLYPH = 'data:image/svg+xml,%3Csvg/%3E'

function marksOf(label: string, kinds: Partial<MentionKindSource> = {}, isKnownFile = false) {
  // The stub has an icon for any label, so for a label without a kind `known` alone decides:
  // 'a.pdf' shows the icon, while 'Mr.Smith', which also ends like a file name, shows none.
  const { editor } = openDocument(`[${label}](${ITEM})`, {
    mentionKinds: kinds,
    fileIcons: { get: () => ({ src: 'icon.svg', known: isKnownFile }), onChange: () => () => {} },
  })
  const mention = editor.getRootElement()?.querySelector('.zarvo-mention')
  const names = mention?.getAttributeNames().filter((name) => /^(style|data-mention-)/.test(name))
  return Object.fromEntries((names ?? []).map((name) => [name, mention?.getAttribute(name)]))
}

// A quote is treated in two ways: in a site's address it becomes %22, while a drawing that holds
// one is dropped and the mention falls back to the glyph of its kind.
test.each<[string, string, Partial<MentionKindSource>, boolean, object]>([
  ['the glyph of its kind', 'Plan', { get: () => 'page' }, false, { 'data-mention-glyph': 'page' }],
  ['nothing for a kind without one', 'Ana', { get: () => 'person' }, false, {}],
  [
    'the picked emoji before the kind',
    'Plan',
    { get: () => 'page', picked: () => ({ emoji: '🌱' }) },
    false,
    { 'data-mention-emoji': '🌱' },
  ],
  [
    'the picked drawing in its colour',
    'Plan',
    { get: () => 'page', picked: () => ({ glyph: GLYPH, color: 'teal' }) },
    false,
    {
      'data-mention-picked': '',
      style: `--mention-glyph: url("${GLYPH}"); --mention-tint: var(--ed-content-teal);`,
    },
  ],
  [
    'no drawing that could end its address',
    'Plan',
    { get: () => 'page', picked: () => ({ glyph: `${GLYPH}"); color: red` }) },
    false,
    { 'data-mention-glyph': 'page' },
  ],
  [
    'the icon of a site, with quotes kept out of the styles',
    'Site',
    { get: () => 'web-link', image: () => 'https://a.example/"x' },
    false,
    { 'data-mention-icon': '', style: '--mention-icon: url("https://a.example/%22x");' },
  ],
  [
    'the icon of a known type of file',
    'a.pdf',
    {},
    true,
    { 'data-mention-icon': '', style: '--mention-icon: url("icon.svg");' },
  ],
  ['nothing for what only looks like a file', 'Mr.Smith', {}, false, {}],
])('a mention shows %s', (_, label, kinds, isKnownFile, marks) => {
  expect(marksOf(label, kinds, isKnownFile)).toEqual(marks)
})

test('marks follow what the sources learn', () => {
  let announce = () => {}
  let kind = 'page'
  const { editor } = openDocument(`[Plan](${ITEM})`, {
    mentionKinds: {
      // Reads the variable at each call, so a later marking sees the new kind.
      get: () => kind,
      onChange(listener) {
        announce = listener
        return () => {}
      },
    },
  })
  const glyph = () =>
    editor.getRootElement()?.querySelector<HTMLElement>('.zarvo-mention')?.dataset['mentionGlyph']
  expect(glyph()).toBe('page')
  kind = 'task'
  // Changing the variable marks nothing by itself. The listener marks the mentions again at once,
  // so the next line needs no editor update before it.
  announce()
  expect(glyph()).toBe('task')
})
