/*
 * Checks that rich documents keep their content on the way to Markdown and back, using a headless
 * Lexical editor that is new for each test. Documents enter either as Markdown through `load`,
 * which also checks that the saved state is valid and stable, or as nodes through `write`;
 * `markdown` and `mentions` then read the result. Fixed examples cover mentions, escapes and
 * tables, and a property test builds random blocks full of characters that mean something in
 * Markdown.
 */
import { createHeadlessEditor } from '@lexical/headless'
import { $convertFromMarkdownString, $convertToMarkdownString } from '@lexical/markdown'
import { validateContentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { $createListItemNode, $createListNode } from '@lexical/list'
import { $createHeadingNode, $createQuoteNode } from '@lexical/rich-text'
import {
  $createTableCellNode,
  $createTableNode,
  $createTableRowNode,
  TableCellHeaderStates,
} from '@lexical/table'
import fc from 'fast-check'
import {
  $createLineBreakNode,
  $createParagraphNode,
  $createTextNode,
  $getRoot,
  type ElementNode,
  type LexicalEditor,
  type LexicalNode,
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
    // Lexical hands errors from an update to this function, so without the throw a failed
    // conversion would not fail the test.
    onError(error) {
      throw error
    },
  })
})

function load(markdown: string): void {
  // A discrete update is committed at once; otherwise the state read on the next line could still
  // be the old one.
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
    // Nodes can only be created inside an update, which is why callers pass functions that make
    // them.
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

// A blank label puts no mention in place, and an ordinary address is left to the link transformer,
// so both expect an empty list.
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
  // The source need not come back letter for letter. What has to hold is that the first writing,
  // once read, is written the same again.
  const written = markdown()
  load(written)
  expect(markdown()).toBe(written)
  expect(mentions()).toEqual(references)
})

test('an empty line of a quote is no text', () => {
  load('> one\n>\n> two')
  expect(editor.read(() => $getRoot().getTextContent())).toBe('one\n\ntwo')
})

/**
 * Signs that can open a block, mark a format or escape something, so that text made of them goes
 * wrong if it is written without care.
 */
const SIGNS = [
  '#',
  '-',
  '+',
  '*',
  '>',
  '=',
  '2024.',
  '7)',
  '|',
  '`',
  '``',
  '```',
  '~',
  '_',
  '[ ]',
  '\\',
]
const signs = fc.constantFrom(...SIGNS, '---', '| --- |', '<b>', '&amp;', '==', 'word', 'a', 'é')
/**
 * Signs may touch or stand apart: "#", a space and "word" give text that looks like a heading,
 * while "-" and "---" can run together.
 */
const blank = fc.constantFrom('', ' ')
/**
 * Never empty after the trim, since each pair brings a sign that is not blank.
 */
const words = fc
  .array(fc.tuple(signs, blank), { minLength: 1, maxLength: 4 })
  .map((parts) => parts.flat().join('').trim())
/** Tables have no way to write a backslash before a pipe in code. */
const code = words.filter((text) => !text.includes('\\|'))
const marked = fc.oneof(
  fc.record({ words, format: fc.constantFrom('bold', 'italic', 'strikethrough') }),
  fc.record({ words: code, format: fc.constant('code') }),
)
const line = fc.record({ words, marked: fc.option(marked), rest: words })
const block = fc.record({
  kind: fc.constantFrom('paragraph', 'heading', 'quote', 'bullet', 'number', 'check', 'cell'),
  lines: fc.array(line, { minLength: 1, maxLength: 3 }),
})

type Line = typeof line extends fc.Arbitrary<infer Value> ? Value : never
type Block = typeof block extends fc.Arbitrary<infer Value> ? Value : never

/**
 * `rest` is used only when there is a marked part. It follows that part without a space, so
 * closing marks are also tried right against other text.
 */
function $lineNodes({ words, marked, rest }: Line): LexicalNode[] {
  const text = $createTextNode(marked ? `${words} ` : words)
  if (!marked) return [text]
  return [text, $createTextNode(marked.words).setFormat(marked.format), $createTextNode(rest)]
}

function $createBlock({ kind, lines }: Block): ElementNode {
  // Several lines become one block with line breaks in it, not several blocks.
  const nodes = lines.flatMap((line, index) => [
    ...(index > 0 ? [$createLineBreakNode()] : []),
    ...$lineNodes(line),
  ])
  if (kind === 'heading') return $createHeadingNode('h2').append(...nodes)
  if (kind === 'quote') return $createQuoteNode().append(...nodes)
  if (kind === 'paragraph') return $createParagraphNode().append(...nodes)
  // The three kinds left are also the names of Lexical's list types. Only a check item gets a
  // checked state, and it is true.
  if (kind !== 'cell')
    return $createListNode(kind).append(
      $createListItemNode(kind === 'check' || undefined).append(...nodes),
    )
  // The first row of a Markdown table reads back as its header, so the only row here has to be one
  // from the start.
  const cell = $createTableCellNode(TableCellHeaderStates.ROW)
  return $createTableNode().append(
    $createTableRowNode().append(cell.append($createParagraphNode().append(...nodes))),
  )
}

/** The document without what only says how its Markdown was written. */
function content(): unknown {
  const isDocument = (key: string) => key !== '$'
  // A reviver that returns undefined removes the key, so "$" disappears at every depth.
  return JSON.parse(JSON.stringify(editor.getEditorState()), (key, value) =>
    isDocument(key) ? value : undefined,
  )
}

test('whatever a document says reads back from its Markdown as it was', () => {
  const property = fc.property(fc.array(block, { minLength: 1, maxLength: 3 }), (blocks) => {
    // Lists beside one another would become one.
    const $write = () => {
      // All 200 runs share one editor, as `beforeEach` runs once for the whole test.
      $getRoot().clear()
      for (const each of blocks) {
        const after = $createParagraphNode().append($createTextNode('and'))
        $getRoot().append($createBlock(each), after)
      }
    }
    editor.update($write, { discrete: true })
    const before = content()
    // Reading replaces the whole document, so what is compared next comes from the Markdown alone.
    load(markdown())
    expect(content()).toEqual(before)
  })
  fc.assert(property, { numRuns: 200 })
})

// The label is trimmed; a blank one stays text. Brackets that are only text are written as
// entities, so that they are not taken for a mention when read again.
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

// In the third case the bold ends between two mentions that touch. In the last, code replaces
// bold, and the link is written without backticks.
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
  // The label's "]]" is written as "] ]", so the first "]]" in the result is the one that closes
  // the mention.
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
  // Left alignment is written as a plain "---". The delimiter row sets three columns: the row of
  // two cells gains an empty one, and the row of four loses its last.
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
  // Two header cells against three delimiter cells, so no table is made.
  load('a | b\n--- | --- | ---')
  expect(editor.read(() => $getRoot().getFirstChild()?.getType())).toBe('paragraph')
})
