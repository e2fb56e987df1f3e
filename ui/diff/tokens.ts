/** Colours the lines of a diff like code of the file's language, and marks the words that changed. */
import { Language, LanguageSupport } from '@codemirror/language'
import type { Parser } from '@lezer/common'
import { classHighlighter, highlightCode } from '@lezer/highlight'
import { codeLanguageSupport } from '../code/index.ts'
import { setLazily } from './lazy.ts'
import type { DiffEntry, DiffToken, UnifiedDiff } from './unified.ts'

/** How many lines are parsed at once: enough for constructs that span lines, and quickly done. */
const PARSED_LINES = 1000

/** Sets the `tokens` of every line; `language` is a key of `codeLanguageSupport`. */
export function tokenizeDiff({ hunks }: UnifiedDiff, language: string): void {
  const parser = parserOf(language)
  for (const { lines } of hunks) {
    for (let start = 0; start < lines.length; start += PARSED_LINES) {
      const part = lines.slice(start, start + PARSED_LINES)
      let tokens: Map<DiffEntry, DiffToken[]> | undefined
      for (const line of part) {
        setLazily(line, 'tokens', () => (tokens ??= tokenize(part, parser)).get(line))
      }
    }
  }
}

function parserOf(language: string): Parser | undefined {
  for (const extension of codeLanguageSupport(language, undefined)) {
    if (extension instanceof LanguageSupport) return extension.language.parser
    if (extension instanceof Language) return extension.parser
  }
  return undefined
}

/** Each side is parsed as the text that it was, so that the other side's lines do not break it up. */
function tokenize(lines: DiffEntry[], parser: Parser | undefined): Map<DiffEntry, DiffToken[]> {
  const tokens = new Map<DiffEntry, DiffToken[]>()
  const isChanged = lines.some(({ kind }) => kind === 'delete')
  const before = isChanged ? lines.filter(({ kind }) => kind !== 'add') : []
  const after = lines.filter(({ kind }) => kind !== 'delete')
  for (const side of [before, after].filter(({ length }) => length > 0)) {
    const highlighted = highlight(side, parser)
    for (const [index, line] of side.entries()) {
      tokens.set(line, markChanges(highlighted[index] ?? [], line))
    }
  }
  return tokens
}

interface Piece {
  text: string
  className: string
}

function highlight(lines: DiffEntry[], parser: Parser | undefined): Piece[][] {
  if (!parser) return lines.map(({ text }) => [{ text, className: '' }])
  const code = lines.map(({ text }) => text).join('\n')
  const pieces: Piece[][] = [[]]
  highlightCode(
    code,
    parser.parse(code),
    classHighlighter,
    (text, className) => pieces.at(-1)!.push({ text, className }),
    () => pieces.push([]),
  )
  return pieces
}

/** Cuts a line's pieces where its emphasis begins and ends. */
function markChanges(pieces: Piece[], { emphasis = [] }: DiffEntry): DiffToken[] {
  const edges = emphasis.flatMap(({ from, to }) => [from, to])
  const tokens: DiffToken[] = []
  let start = 0
  for (const { text, className } of pieces) {
    const end = start + text.length
    let from = start
    for (const to of [...edges.filter((edge) => edge > start && edge < end), end]) {
      const changed = emphasis.some((range) => range.from <= from && from < range.to)
      tokens.push({ text: text.slice(from - start, to - start), className, changed })
      from = to
    }
    start = end
  }
  return tokens
}
