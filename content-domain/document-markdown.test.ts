import { createHeadlessEditor } from '@lexical/headless'
import { $convertFromMarkdownString, $convertToMarkdownString } from '@lexical/markdown'
import { validateContentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import {
  $createParagraphNode,
  $createTextNode,
  $getRoot,
  type LexicalEditor,
  type TextNode,
} from 'lexical'
import { beforeEach, expect, test } from 'vitest'
import { DOCUMENT_NODES, DOCUMENT_TRANSFORMERS } from './document-markdown.ts'
import { $createMentionNode, $isMentionNode } from './mention-node.ts'

const ITEM = 'zarvo:8a2f0c1e-6d3b-4f7a-9c5e-1b2d3f4a5c6e'
let editor: LexicalEditor

beforeEach(() => {
  editor = createHeadlessEditor({
    nodes: DOCUMENT_NODES,
    onError(error) {
      throw error
    },
  })
})

function load(markdown: string): void {
  editor.update(() => $convertFromMarkdownString(markdown, DOCUMENT_TRANSFORMERS), {
    discrete: true,
  })
  const editorState = JSON.stringify(editor.getEditorState())
  validateContentDocument({ version: 1, editorState })
  // What is saved has to come back the same.
  editor.setEditorState(editor.parseEditorState(editorState))
  expect(JSON.stringify(editor.getEditorState())).toBe(editorState)
}

function write(nodes: (() => TextNode)[]): void {
  const build = () => {
    const paragraph = $createParagraphNode().append(...nodes.map((create) => create()))
    $getRoot().append(paragraph)
  }
  editor.update(build, { discrete: true })
}

function markdown(): string {
  return editor.read(() => $convertToMarkdownString(DOCUMENT_TRANSFORMERS))
}

function mentions() {
  return editor.read(() =>
    $getRoot()
      .getAllTextNodes()
      .filter($isMentionNode)
      .map((node) => node.reference),
  )
}

test.each([
  [`See [Interview.pdf](${ITEM}).`, [{ href: ITEM, label: 'Interview.pdf' }]],
  [`[a \\[b\\] \\\\](${ITEM})`, [{ href: ITEM, label: 'a [b] \\' }]],
  [`**see [Plan](${ITEM})** now`, [{ href: ITEM, label: 'Plan' }]],
  ['[[Title]]', [{ label: 'Title', unresolved: true }]],
  [`[ ](${ITEM})`, []],
  ['[site](https://example.com)', []],
  ['# A\n\n- [x] done\n- [ ] open\n\n> quote\n\n```ts\na | b\n--- | ---\n```', []],
])('%j reads back as it is, with its mentions', (source, references) => {
  load(source)
  expect(mentions()).toEqual(references)
  const written = markdown()
  load(written)
  expect(markdown()).toBe(written)
  expect(mentions()).toEqual(references)
})

test.each([
  ['[[ Title ]]', '[[Title]]'],
  ['[[  ]]', '&#91;&#91;  &#93;&#93;'],
  [`\\[Plan](${ITEM})`, `&#91;Plan&#93;(${ITEM})`],
])('%j is written as %j', (source, written) => {
  load(source)
  expect(markdown()).toBe(written)
})

const link = `[a \\[b\\]](${ITEM})`
const written = (words: string) => () => $createTextNode(words).setFormat('bold')
const mention = () => $createMentionNode({ href: ITEM, label: 'a [b]' }).setFormat('bold')
const unresolved = (label: string) => () => $createMentionNode({ label, unresolved: true })

test.each([
  [[written('by '), mention], `**by ${link}**`],
  [[mention, written(' too')], `**${link} too**`],
  [[mention, unresolved('T')], `**${link}**[[T]]`],
  [[() => mention().setFormat('code')], link],
])('bold may begin and end with a mention', (nodes, expected) => {
  write(nodes)
  expect(markdown()).toBe(expected)
  load(expected)
  expect(markdown()).toBe(expected)
})

test('brackets in an unresolved mention never end it early', () => {
  write([unresolved('a]]b')])
  expect(markdown()).toBe('[[a] ]b]]')
})

test('tables keep their columns, alignments and what their cells hold', () => {
  load(
    [
      'Before',
      '| A | B | C |',
      '| :-- | :-: | --: |',
      `| one \\| two | a<br>b<BR/>c | [Plan](${ITEM}) |`,
      '| 1 | 2 |',
      '| 1 | 2 | 3 | 4 |',
      '',
      'After',
    ].join('\n'),
  )
  expect(markdown()).toBe(
    [
      'Before',
      '',
      '| A | B | C |',
      '| --- | :-: | --: |',
      `| one \\| two | a<br>b<br>c | [Plan](${ITEM}) |`,
      '| 1 | 2 |  |',
      '| 1 | 2 | 3 |',
      '',
      'After',
    ].join('\n'),
  )
  expect(mentions()).toEqual([{ href: ITEM, label: 'Plan' }])
})

test('rows without a fitting delimiter row are text', () => {
  load('a | b\n--- | --- | ---')
  expect(editor.read(() => $getRoot().getFirstChild()?.getType())).toBe('paragraph')
})
