/*
 * Checks that writing a whole content into a shared document is repeatable and exact. Markdown is
 * turned into editor states by a headless editor, which `write` puts into a new document or over
 * an earlier one. The outcome is compared both as the writing editor tells it and as a second
 * editor reads it from the stored bytes alone.
 */
import { createHash } from 'node:crypto'
import { createHeadlessEditor } from '@lexical/headless'
import { $convertFromMarkdownString } from '@lexical/markdown'
import { DOCUMENT_NODES, DOCUMENT_TRANSFORMERS } from '@zarvo/content-domain/document-markdown'
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { applyUpdate, Doc } from 'yjs'
import { write } from './pages.ts'

const ID = '8a2f0c1e-6d3b-4f7a-9c5e-1b2d3f4a5c6e'

/**
 * These blocks and the id above feed the digest pinned below, so changing either changes it even
 * when the editor's packages stay the same.
 */
const EVERYTHING = [
  '# Plan 😀',
  `Some *text* with [a note](zarvo:${ID}) and [[An idea]]\nin two lines`,
  '- one\n    - deeper\n- two',
  '1. first\n2. second',
  '- [x] done\n- [ ] open',
  '> quoted',
  '```ts\nconst one = 1\n```',
  '| A | B |\n| --- | :-: |\n| 1 | 2 |',
  '[a site](https://example.com)',
]

function contentOf(markdown: string): string {
  const editor = createHeadlessEditor({ nodes: DOCUMENT_NODES })
  // Commits at once; otherwise the state read on the next line could still be the empty one.
  editor.update(() => $convertFromMarkdownString(markdown, DOCUMENT_TRANSFORMERS), {
    discrete: true,
  })
  return JSON.stringify(editor.getEditorState())
}

/** What a window shows that opens a shared document. */
function shownIn(state: Uint8Array): unknown {
  const editor = createHeadlessEditor({ nodes: DOCUMENT_NODES })
  const doc = new Doc()
  // Bound before the update is applied, so that the editor hears of the changes as they come in.
  bindPageEditor(editor, doc)
  applyUpdate(doc, state)
  return editor.getEditorState().toJSON()
}

/** When this fails because packages of the editor changed, raise the version in `encoding.ts`. */
test('a document of its own becomes the same shared one in every release', () => {
  const { state, content } = write(ID, undefined, contentOf(EVERYTHING.join('\n\n')))
  expect(content).toBe(contentOf(EVERYTHING.join('\n\n')))
  expect(createHash('sha256').update(state).digest('hex')).toBe(
    'df90282c8fc3453a02ed02bc67e4bd24b8f378fee13a137aa037dd3d8a185bac',
  )
})

/**
 * The two emoji share their first UTF-16 unit, so a text comparison by units could cut one in
 * half; repeated words give blocks that are nearly alike.
 */
const page = fc
  .array(
    fc.oneof(
      fc.constantFrom(...EVERYTHING),
      fc
        .array(fc.constantFrom('old', 'new', '**bold**', '😀', '😁'), {
          minLength: 1,
          maxLength: 5,
        })
        .map((words) => words.join(' ')),
    ),
    { maxLength: 6 },
  )
  .map((blocks) => contentOf(blocks.join('\n\n')))

test('any content can be written over any other', async () => {
  const property = fc.asyncProperty(page, page, async (before, after) => {
    const { state } = write(ID, undefined, before)
    // Passing the first state makes this a change of that document, through the comparison of
    // blocks, not a new one.
    const rewritten = write(ID, state, after)
    expect(JSON.parse(rewritten.content)).toEqual(JSON.parse(after))
    expect(shownIn(rewritten.state)).toEqual(JSON.parse(after))
  })
  await fc.assert(property, { numRuns: 60 })
})
