import type { TextMatchTransformer } from '@lexical/markdown'
import { $isTextNode, type LexicalNode, TextNode, type TextFormatType } from 'lexical'

/** The formats that Markdown writes with marks around the words. */
const MARKED: TextFormatType[] = ['bold', 'italic', 'strikethrough', 'highlight']

const SIGN = String.raw`!-/:-@[-\x60{-~`
const BEGINS_WITH_SIGN = new RegExp(`^[${SIGN}]`)
const ENDS_WITH_SIGN = new RegExp(`[${SIGN}]$`)
/** A letter, or a sign with its backslash. */
const FIRST = new RegExp(String.raw`^(?:\\(.)|([^\s${SIGN}]))`, 'u')
/** A letter, or a backslash with its own. */
const LAST = new RegExp(String.raw`(?:\\(\\)|([^\s${SIGN}]))$`, 'u')

/**
 * Keeps a format that ends with a sign right before a letter, or begins with one right behind it:
 * Markdown takes the marks of `**(a)**b` for text, unless that letter is written by its number.
 */
export const FORMAT_EDGES: TextMatchTransformer = {
  type: 'text-match',
  dependencies: [TextNode],
  export(node, _, exportFormat) {
    if (!$isTextNode(node) || !node.isSimpleText() || node.hasFormat('code')) return null
    let written = exportFormat(node, node.getTextContent())
    const [previous, next] = [node.getPreviousSibling(), node.getNextSibling()]
    // The framework leaves the marks of highlights as they are where they are text.
    const isHighlighted = [previous, node].some((text) => hasFormat(text, 'highlight'))
    if (!isHighlighted) written = written.replaceAll('==', String.raw`\=\=`)
    if (hasEdge(previous, node, ENDS_WITH_SIGN)) written = written.replace(FIRST, byNumber)
    if (hasEdge(next, node, BEGINS_WITH_SIGN)) written = written.replace(LAST, byNumber)
    // A backtick beside the marks of code would be one of them.
    return hasFormat(next, 'code') ? written.replace(/\\(`)$/, byNumber) : written
  },
  regExp: /(?!)/,
}

function hasFormat(node: LexicalNode | null, format: TextFormatType): boolean {
  return $isTextNode(node) && node.hasFormat(format)
}

/** Whether a neighbour has a sign towards a text, and marks there where the text has none itself. */
function hasEdge(neighbour: LexicalNode | null, text: TextNode, sign: RegExp): boolean {
  const hasMarks = (one: LexicalNode | null, other: LexicalNode | null) =>
    MARKED.some((format) => hasFormat(one, format) && !hasFormat(other, format))
  const isEdge = hasMarks(neighbour, text) && !hasMarks(text, neighbour)
  return isEdge && sign.test(neighbour?.getTextContent() ?? '')
}

function byNumber(_found: string, sign?: string, letter?: string): string {
  return `&#${(sign ?? letter ?? '').codePointAt(0)};`
}
