// @vitest-environment happy-dom
import { $createParagraphNode, $getRoot, createEditor } from 'lexical'
import { expect, test } from 'vitest'
import {
  $createMentionNode,
  isMentionHref,
  MentionNode,
  mentionNodeReference,
} from './mention-node.ts'

const ITEM = 'zarvo:8a2f0c1e-6d3b-4f7a-9c5e-1b2d3f4a5c6e'

// The upper-case case gets its scheme back in lower case, so only the letters of the id can make
// it fail.
test.each([
  [ITEM, true],
  ['zarvo:account__0123456789abcdefghjkmnpqrs', true],
  ['zarvo:agent__zarvo', true],
  ['file:///home/a%20b/c.txt', true],
  [ITEM.toUpperCase().replace('ZARVO', 'zarvo'), false],
  [ITEM.replace('-4f7a-', '-5f7a-'), false],
  ['file:///a b', false],
  [`${ITEM}\n`, false],
  ['https://example.com', false],
  [undefined, false],
])('%j can be mentioned: %s', (href, expected) => {
  expect(isMentionHref(href)).toBe(expected)
})

// An unknown kind is dropped without an error, and `unresolved` is looked at before the href, so
// it wins and the href goes. Blanks around a label stay, and 1000 characters just fit.
test.each([
  [
    { href: ITEM, label: ' A ', kind: 'page' },
    { href: ITEM, label: ' A ', kind: 'page' },
  ],
  [
    { href: ITEM, label: 'A', kind: 'No kind' },
    { href: ITEM, label: 'A' },
  ],
  [
    { href: ITEM, label: 'A', unresolved: true },
    { label: 'A', unresolved: true },
  ],
  [
    { label: 'a'.repeat(1000), unresolved: true },
    { label: 'a'.repeat(1000), unresolved: true },
  ],
])('of %j a mention keeps what it can use', (value, reference) => {
  expect(mentionNodeReference(value)).toEqual(reference)
})

// A label of blanks or of 1001 characters fails before the href is looked at; the last two have a
// good label but neither a usable href nor `unresolved`.
test.each([
  undefined,
  { href: ITEM, label: ' ' },
  { href: ITEM, label: 'a'.repeat(1001) },
  { href: 'https://example.com', label: 'A' },
  { label: 'A' },
])('%j is no mention', (value) => {
  expect(() => mentionNodeReference(value)).toThrow('Invalid mention.')
})

test('a mention shows what it is, and is saved with its reference', () => {
  const editor = createEditor({
    nodes: [MentionNode],
    // Lexical hands errors from updates to this handler, so without the rethrow a failing update
    // would not fail the test.
    onError(error) {
      throw error
    },
  })
  // Lexical nodes can only be made inside an update, so this runs as the callback below.
  const write = () => {
    const plan = $createMentionNode({ href: ITEM, label: 'Plan', kind: 'page' })
    const idea = $createMentionNode({ label: 'Idea', unresolved: true })
    $getRoot().append($createParagraphNode().append(plan, idea))
  }
  // A discrete update is committed at once; otherwise the read that follows could still find an
  // empty root.
  editor.update(write, { discrete: true })
  const elements = editor.read(() =>
    $getRoot()
      .getAllTextNodes()
      .map((node) => node.createDOM({ namespace: '', theme: {} }).outerHTML),
  )
  expect(elements).toEqual([
    '<span class="zarvo-mention" data-mention-kind="page" title="Plan">Plan</span>',
    '<span class="zarvo-mention zarvo-mention-unresolved" title="Idea">Idea</span>',
  ])

  // The `reference` getter goes through getLatest, which needs an active editor state, hence the
  // read around the export.
  const saved = editor.read(() => $getRoot().getAllTextNodes()[0]!.exportJSON())
  expect(saved).toMatchObject({
    type: 'zarvo-mention',
    version: 1,
    text: 'Plan',
    mode: 'token',
    reference: { href: ITEM, label: 'Plan', kind: 'page' },
  })
  // Replacing by a string changes the first match only, so just the mention `Plan` gets version 2,
  // which importJSON refuses before it builds a node.
  const state = JSON.stringify(editor.getEditorState()).replace(
    '"type":"zarvo-mention","version":1',
    '"type":"zarvo-mention","version":2',
  )
  expect(() => editor.parseEditorState(state)).toThrow('Unsupported mention version.')
})
