/** What plain text on a clipboard is really made of. */

/** The editor framework's own copy, which carries a document whole. */
const EDITOR_TYPE = 'application/x-lexical-editor'
/** A code editor's note about the text beside it. */
const CODE_EDITOR_TYPE = 'vscode-editor-data'

/**
 * The cells of a copied table, row by row: texts with tabs between them, at least two by two. Nothing
 * when the clipboard holds the table in a richer form too.
 */
export function tabSeparatedRows(data: DataTransfer): string[][] | undefined {
  if (data.getData(EDITOR_TYPE) || data.getData('text/html')) return undefined
  const text = withLineFeeds(data.getData('text/plain')).replace(/\n$/, '')
  if (!text.includes('\t')) return undefined
  const rows = parseRows(text)
  const width = rows[0]?.length ?? 0
  const isTable = rows.length > 1 && width > 1 && rows.every((cells) => cells.length === width)
  return isTable ? rows : undefined
}

/** The text when it may be Markdown that somebody wrote as such. */
export function markdownPasteText(data: DataTransfer): string | undefined {
  const text = data.getData('text/plain')
  if (data.getData(EDITOR_TYPE) || text.trim() === '') return undefined
  const codeEditorNote = data.getData(CODE_EDITOR_TYPE)
  if (codeEditorNote) return isMarkdownMode(codeEditorNote) ? text : undefined
  return data.getData('text/html') ? undefined : text
}

export function withLineFeeds(text: string): string {
  return text.replace(/\r\n?/g, '\n')
}

function isMarkdownMode(note: string): boolean {
  try {
    const value: unknown = JSON.parse(note)
    return (
      typeof value === 'object' && value !== null && 'mode' in value && value.mode === 'markdown'
    )
  } catch {
    return false
  }
}

/** A cell that begins with a quote goes on to the next single one, over tabs and lines. */
const CELL = /(?:"((?:[^"]|"")*)(?:"|$))?([^\t\n]*)([\t\n]|$)/gy

function parseRows(text: string): string[][] {
  const rows: string[][] = [[]]
  for (const [, quoted = '', rest = '', end] of text.matchAll(CELL)) {
    rows.at(-1)?.push(quoted.replaceAll('""', '"') + rest)
    if (end === '') break
    if (end === '\n') rows.push([])
  }
  return rows
}
