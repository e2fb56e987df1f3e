/**
 * The framework's Markdown of blocks, with which a document reads back as it was written: text that
 * begins like a block stays text, for this editor and for everybody else who reads the Markdown.
 */

import {
  CHECK_LIST,
  CODE,
  type ElementTransformer,
  HEADING,
  type MultilineElementTransformer,
  QUOTE,
  type TextMatchTransformer,
  type Transformer,
  TRANSFORMERS,
} from '@lexical/markdown'
import {
  $createLineBreakNode,
  $isLineBreakNode,
  $isParagraphNode,
  LineBreakNode,
  ParagraphNode,
} from 'lexical'

/** Signs that begin a block when they stand at the start of a line, and where the backslash goes. */
const BLOCK_STARTS: [start: RegExp, plain: string][] = [
  [/^(\s*)([-+]|#{1,6})(?=\s|$)/, '$1\\$2'],
  [/^(\s*)(>)/, '$1\\$2'],
  [/^(\s*\d+)([.)])(?=\s|$)/, '$1\\$2'],
  // Rules, underlined headings and the second rows of tables.
  [/^([\s|]*)([-=:][-=|:\s]*)$/, '$1\\$2'],
]

function plainLine(line: string): string {
  const found = BLOCK_STARTS.find(([start]) => start.test(line))
  return found ? line.replace(...found) : line
}

function plainLines(markdown: string): string {
  return markdown.split('\n').map(plainLine).join('\n')
}

/** Writes the lines of a block's text so that none of them begins another block. */
function withPlainLines(block: ElementTransformer): ElementTransformer {
  return {
    ...block,
    export: (node, exportChildren, selection) =>
      block.export?.(node, (child) => plainLines(exportChildren(child)), selection) ?? null,
  }
}

const PARAGRAPH: ElementTransformer = {
  type: 'element',
  dependencies: [ParagraphNode],
  export: (node, exportChildren) => ($isParagraphNode(node) ? exportChildren(node) : null),
  // Whatever nothing else reads is a paragraph anyway.
  regExp: /(?!)/,
  replace: () => false,
}

/** Several lines in a heading, which is one line of Markdown, are written as in the cells of tables. */
const LINE_BREAK: TextMatchTransformer = {
  type: 'text-match',
  dependencies: [LineBreakNode],
  export(node) {
    const text = $isLineBreakNode(node) ? node.getPreviousSibling()?.getTextContent() : undefined
    // A backslash here would be the mark of a line break. Blanks are one too, and leave it.
    return text?.endsWith('\\') ? '  \n' : null
  },
  importRegExp: /<br ?\/?>/i,
  regExp: /(?!)/,
  replace: (text) => void text.replace($createLineBreakNode()),
}

const heading: ElementTransformer = {
  ...HEADING,
  export: (node, exportChildren, selection) =>
    HEADING.export?.(node, (child) => exportChildren(child).replace(/ *\n/g, '<br>'), selection) ??
    null,
}

/** Its empty lines often lack the blank behind the sign. */
const quote: ElementTransformer = {
  ...withPlainLines(QUOTE),
  regExp: /^>(?:\s|$)/,
  triggerOnEnter: false,
}

/** Signs that are closed in the line that they begin mark words as code, and no block. */
const code: MultilineElementTransformer = {
  ...CODE,
  handleImportAfterStartMatch(found) {
    const { lines, startLineIndex, startMatch } = found
    const rest = lines[startLineIndex]?.slice(startMatch[0].length)
    return rest?.includes('`') ? null : CODE.handleImportAfterStartMatch?.(found)
  },
}

const OWN = new Map<Transformer, Transformer>([
  [HEADING, heading],
  [QUOTE, quote],
  [CODE, code],
])

/** The framework's transformers, in their order. */
export const BLOCK_TRANSFORMERS: Transformer[] = [
  LINE_BREAK,
  ...[PARAGRAPH, CHECK_LIST, ...TRANSFORMERS].map(
    (transformer) =>
      OWN.get(transformer) ??
      (transformer.type === 'element' ? withPlainLines(transformer) : transformer),
  ),
]
