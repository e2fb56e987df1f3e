/** Marks on whole lines of a shown source: focused, dimmed, inserted and deleted. */
import { RangeSetBuilder, type Extension, type Text } from '@codemirror/state'
import { Decoration, EditorView, type DecorationSet } from '@codemirror/view'

export interface LineMarks {
  /** Line numbers, from 1. Numbers that the text does not have mark nothing. */
  highlights: readonly number[]
  inserted: readonly number[]
  deleted: readonly number[]
  /** Dims the other lines while some are focused. */
  dim: boolean
}

export const lineMarksTheme = EditorView.baseTheme({
  '.source-focused': {
    backgroundColor: 'color-mix(in srgb, var(--ed-primary) 13%, transparent)',
  },
  '.source-dimmed': { opacity: '0.24' },
  '.source-inserted': { backgroundColor: 'var(--ed-syntax-inserted-background)' },
  '.source-deleted': { backgroundColor: 'var(--ed-syntax-deleted-background)' },
})

export function lineMarks(marks: LineMarks): Extension {
  return EditorView.decorations.compute(['doc'], ({ doc }) => decorations(doc, marks))
}

function decorations(text: Text, { highlights, inserted, deleted, dim }: LineMarks): DecorationSet {
  const focused = new Set(highlights)
  const added = new Set(inserted)
  const removed = new Set(deleted)
  const marked = new RangeSetBuilder<Decoration>()
  for (let line = 1; line <= text.lines; line += 1) {
    const names = [
      focused.has(line) && 'source-focused',
      dim && focused.size > 0 && !focused.has(line) && 'source-dimmed',
      added.has(line) && 'source-inserted',
      removed.has(line) && 'source-deleted',
    ].filter(Boolean)
    if (names.length === 0) continue
    const { from } = text.line(line)
    marked.add(from, from, Decoration.line({ class: names.join(' ') }))
  }
  return marked.finish()
}
