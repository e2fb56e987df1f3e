/*
 * Checks the document editor from outside: what it reports to onChange, what undo reaches, how a
 * load that keeps blocks treats the page, how a shared document is filled, and which link
 * addresses pass. openDocument starts an editor, and the tests drive it through load,
 * editor.update and commands. Their updates are discrete, so each is committed before the next
 * line looks at the result. Expected states are made from Markdown by stateOf instead of being
 * written out as JSON.
 */
import { DOCUMENT_NODES } from '@zarvo/content-domain/document-markdown'
import { bindPageEditor } from '@zarvo/content-domain/page-binding'
import {
  $createParagraphNode,
  $createTextNode,
  $getRoot,
  createEditor,
  UNDO_COMMAND,
} from 'lexical'
import { expect, test, vi } from 'vitest'
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs'
import { isAllowedLinkUrl } from './links.ts'
import { openDocument } from './testing.ts'

/**
 * Opens another editor just to serialize the Markdown, so comparing with it relies on equal text
 * giving equal JSON.
 */
const stateOf = (markdown: string) => openDocument(markdown).getContent().bodyEditorState

test('only edits are reported, with the whole document', () => {
  const onChange = vi.fn()
  const { editor, load } = openDocument('', { onChange })
  onChange.mockClear()
  load({ body: '' })
  expect(editor.getRootElement()?.querySelectorAll('p')).toHaveLength(1)
  load({ body: '', bodyEditorState: stateOf('# Plan') })
  // Moving the caret marks no node dirty, so it must not count as a change.
  editor.update(() => void $getRoot().selectEnd(), { discrete: true })
  expect(onChange).not.toHaveBeenCalled()

  editor.update(() => $getRoot().selectEnd().insertText('s'), { discrete: true })
  expect(onChange).toHaveBeenCalledOnce()
  expect(onChange.mock.lastCall?.[0]).toEqual({
    body: '# Plans',
    bodyEditorState: stateOf('# Plans'),
  })
})

test('the first change after a load can be undone, and the load cannot', async () => {
  const { editor, load, getContent } = openDocument('before')
  load({ body: '', bodyEditorState: stateOf('loaded') })
  editor.update(() => void $getRoot().clear().append($createParagraphNode()), { discrete: true })
  expect(getContent().body).toBe('')
  // The first round goes back to 'loaded'; the other two find nothing more to undo and must not
  // reach 'before'. The await lets an update that was batched into a microtask commit.
  for (let times = 0; times < 3; times += 1) {
    editor.dispatchCommand(UNDO_COMMAND, undefined)
    await Promise.resolve()
  }
  expect(getContent().body).toBe('loaded')
})

test('taking in an outside change leaves the blocks alone that it left alone', () => {
  const { editor, load, getContent } = openDocument('one\n\n- two\n- three\n\nfour')
  const elements = () => [...(editor.getRootElement()?.querySelectorAll('p, li') ?? [])]
  const [one, two, , four] = elements()
  const next = stateOf('one\n\n- two\n- 3\n\nfour\n\nfive')
  load({ body: '', bodyEditorState: next }, { keep: true })
  expect(getContent().bodyEditorState).toBe(next)
  const [newOne, newTwo, newThree, newFour, newFive] = elements()
  expect([newOne, newTwo, newFour]).toEqual([one, two, four])
  expect(newThree?.textContent).toBe('3')
  expect(newFive?.textContent).toBe('five')
  // With one block wanted, the list and the paragraphs after it are removed.
  load({ body: '', bodyEditorState: stateOf('one') }, { keep: true })
  expect(getContent().body).toBe('one')
})

test('a shared document comes from its own state, and what others write is a change', () => {
  const saved = new Doc()
  const elsewhere = createEditor({ nodes: DOCUMENT_NODES })
  bindPageEditor(elsewhere, saved)
  const write = (text: string) =>
    elsewhere.update(
      () => void $getRoot().append($createParagraphNode().append($createTextNode(text))),
      { discrete: true },
    )
  write('shared')

  const onChange = vi.fn()
  const doc = new Doc()
  const collaboration = { doc, initial: encodeStateAsUpdate(saved) }
  const { load, getContent } = openDocument(undefined, { collaboration, onChange })
  load({ body: 'something else' })
  expect(getContent().body).toBe('shared')

  onChange.mockClear()
  write('more')
  // The update carries the whole saved state again; Yjs skips what `doc` already holds, so
  // 'shared' is not doubled.
  applyUpdate(doc, encodeStateAsUpdate(saved), 'peer')
  expect(onChange.mock.lastCall?.[0].body).toBe('shared\n\nmore')
})

test.each([
  ['https://example.com', true],
  ['  HTTPS://example.com', true],
  ['mailto:a@example.com', true],
  ['#part', true],
  ['ftp://example.com', false],
  ['javascript:alert(1)', false],
  ['example.com', false],
])('a link to %s is allowed: %o', (url, isAllowed) => {
  expect(isAllowedLinkUrl(url)).toBe(isAllowed)
})
