/** Colours the lines of a diff like code of the file's language, and marks the words that changed. */
import { Language, LanguageSupport } from '@codemirror/language'
import type { Parser } from '@lezer/common'
import { classHighlighter, highlightCode } from '@lezer/highlight'
import { codeLanguageSupport } from '../code/index.ts'
import { setLazily } from './lazy.ts'
import type { DiffEntry, DiffToken, UnifiedDiff } from './unified.ts'

/** How much is parsed at once: enough for constructs that span lines, and quickly done. */
const PARSED_LINES = 1000
const PARSED_UNITS = 50_000
/** Longer lines were written by a program, and nobody reads them for their colours. */
const COLOURED_UNITS = 1000

/** Sets the `tokens` of every line; `language` is a key of `codeLanguageSupport`. */
export function tokenizeDiff({ hunks }: UnifiedDiff, language: string): void {
  const parser = parserOf(language)
  for (const part of hunks.flatMap(({ lines }) => [...parsedTogether(lines)])) {
    let pieces: Map<DiffEntry, Piece[]> | undefined
    for (const line of part) {
      setLazily(line, 'tokens', () => {
        pieces ??= colour(part, parser)
        return markChanges(pieces.get(line)!, line)
      })
    }
  }
}

function* parsedTogether(lines: DiffEntry[]): Generator<DiffEntry[]> {
  let part: DiffEntry[] = []
  let units = 0
  for (const line of lines) {
    if (part.length === PARSED_LINES || (units > 0 && units + line.text.length > PARSED_UNITS)) {
      yield part
      part = []
      units = 0
    }
    part.push(line)
    units += line.text.length
  }
  if (part.length > 0) yield part
}

function parserOf(language: string): Parser | undefined {
  for (const extension of codeLanguageSupport(language, undefined)) {
    if (extension instanceof LanguageSupport) return extension.language.parser
    if (extension instanceof Language) return extension.parser
  }
  return undefined
}

/** Each side is parsed as the text that it was, so that the other side's lines do not break it up. */
function colour(lines: DiffEntry[], parser: Parser | undefined): Map<DiffEntry, Piece[]> {
  const coloured = new Map<DiffEntry, Piece[]>()
  const isChanged = lines.some(({ kind }) => kind === 'delete')
  const before = isChanged ? lines.filter(({ kind }) => kind !== 'add') : []
  const after = lines.filter(({ kind }) => kind !== 'delete')
  for (const side of [before, after].filter(({ length }) => length > 0)) {
    const highlighted = highlight(side, parser)
    for (const [index, line] of side.entries()) coloured.set(line, highlighted[index] ?? [])
  }
  return coloured
}

interface Piece {
  text: string
  className: string
}

function highlight(lines: DiffEntry[], parser: Parser | undefined): Piece[][] {
  const plain = ({ text }: DiffEntry) => [{ text, className: '' }]
  if (!parser) return lines.map(plain)
  const isColoured = ({ text }: DiffEntry) => text.length <= COLOURED_UNITS
  const code = lines.map((line) => (isColoured(line) ? line.text : '')).join('\n')
  const pieces: Piece[][] = [[]]
  highlightCode(
    code,
    parser.parse(code),
    classHighlighter,
    (text, className) => pieces.at(-1)!.push({ text, className }),
    () => pieces.push([]),
  )
  return lines.map((line, place) => (isColoured(line) ? pieces[place]! : plain(line)))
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
