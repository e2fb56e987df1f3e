/**
 * Markdown to HTML: a whole document for reading, or block by block for editing. What comes out goes
 * into pages as markup, so HTML written in a document stays text and links are screened.
 */
import MarkdownIt, { type Env, type StateCore, type Token } from 'markdown-it'
import { markdownMessages } from './messages.ts'

/** A stretch of lines that is rendered as one. */
export interface MarkdownBlock {
  /** The first line, counted from 0, and the line after the last. */
  from: number
  to: number
  /** Empty for blank lines and for lines that show nothing, such as link definitions. */
  html: string
  table?: true
}

interface RenderEnvironment extends Env {
  textTargets?: boolean
  locale: string | undefined
}

/** The box that an item of a task list begins with, and the blank after it. */
const TASK_MARKER = /^\[([ xX])\] /

// The default preset: tables and strikethrough; no raw HTML, no links made of bare addresses.
const markdown = new MarkdownIt()
const { rules } = markdown.renderer
const textRule = rules.text!

rules.text = (tokens, index, options, environment, renderer) => {
  const text = textRule(tokens, index, options, environment, renderer)
  return environment?.textTargets ? `<span class="md-text-target">${text}</span>` : text
}
rules.table_open = (tokens, index, options, _environment, renderer) =>
  `<div class="md-table-scroll">${renderer.renderToken(tokens, index, options)}`
rules.table_close = (tokens, index, options, _environment, renderer) =>
  `${renderer.renderToken(tokens, index, options)}</div>`

markdown.core.ruler.after('inline', 'task-list', (state) => {
  for (const [index, token] of state.tokens.entries()) {
    // An item's first paragraph opens right after the item, and its content right after that.
    if (token.type !== 'inline' || state.tokens[index - 2]?.type !== 'list_item_open') continue
    makeTask(state, token)
  }
})

/** Puts a checkbox in place of the marker. It is for looking at: a task is done in its source. */
function makeTask(state: StateCore, { children }: Token): void {
  const first = children?.[0]
  const marker = first?.type === 'text' && TASK_MARKER.exec(first.content)
  if (!children || !marker) return
  first.content = first.content.slice(marker[0].length)
  const { locale } = state.env as RenderEnvironment
  const label = markdown.utils.escapeHtml(markdownMessages(locale).task)
  const checkbox = new state.Token('html_inline', '', 0)
  const checked = marker[1] === ' ' ? '' : ' checked'
  checkbox.content = `<input type="checkbox" disabled aria-label="${label}"${checked}> `
  children.unshift(checkbox)
}

/** With `textTargets` every run of text has an element of its own, which a pointer can reach. */
export function renderMarkdown(text: string, textTargets = false, locale?: string): string {
  return markdown.render(text, { textTargets, locale } satisfies RenderEnvironment)
}

/** The blocks of a document in order; together they hold each of its lines once. */
export function markdownBlocks(text: string, locale?: string): MarkdownBlock[] {
  return blockRenderer()(text, locale)
}

/**
 * `markdownBlocks` for a text that is being written: what it rendered the last time is not rendered
 * again.
 */
export function blockRenderer(): typeof markdownBlocks {
  let rendered = new Map<string, string>()
  let renderedFor = ''

  return (text, locale) => {
    const environment: RenderEnvironment = { locale }
    // The parser would count a carriage return inside a line as the end of one.
    const lines = text.replaceAll(/\r(?!\n)/g, ' ').split(/\r?\n/)
    const tokens: Token[] = []
    markdown.block.parse(lines.join('\n'), markdown, environment, tokens)

    // The same block renders differently with other link definitions.
    const now = JSON.stringify([locale, environment.references])
    const known = now === renderedFor ? rendered : new Map<string, string>()
    rendered = new Map()
    renderedFor = now
    const once = (key: string, render: () => string) => {
      const html = known.get(key) ?? render()
      rendered.set(key, html)
      return html
    }

    const blocks: MarkdownBlock[] = []
    const addLines = (end: number, html = (_line: string) => '') => {
      for (let from = blocks.at(-1)?.to ?? 0; from < end; from += 1) {
        blocks.push({ from, to: from + 1, html: html(lines[from] ?? '') })
      }
    }
    const starts = tokens.flatMap((token, index) => (startsBlock(token) ? [index] : []))
    for (const [order, index] of starts.entries()) {
      const { type, map } = tokens[index]!
      const [from, to] = map!
      addLines(from)
      if (type === 'paragraph_open' && to - from > 1) {
        // Each line of a paragraph opens by itself when it is edited.
        addLines(to, (line) => once(`line\n${line}`, () => paragraphLine(line, environment)))
        continue
      }
      const own = tokens.slice(index, starts[order + 1])
      // Code that nothing closes renders differently where the text ends with it.
      const key = [type, to === lines.length, ...lines.slice(from, to)].join('\n')
      const html = once(key, () => renderTokens(own, environment))
      blocks.push({ from, to, html, ...(type === 'table_open' && { table: true }) })
    }
    addLines(lines.length)
    return blocks
  }
}

function paragraphLine(line: string, environment: RenderEnvironment): string {
  return `<p class="md-paragraph-line">${markdown.renderInline(line, environment)}</p>`
}

function startsBlock({ level, map, nesting }: Token): boolean {
  return level === 0 && map !== null && nesting >= 0
}

/** The parser's steps after it has found the blocks, which is the second of them. */
const [, , ...inlineSteps] = markdown.core.ruler.getRules('')

/** Renders some blocks of which only the structure was parsed. */
function renderTokens(tokens: Token[], environment: RenderEnvironment): string {
  const state = new markdown.core.State('', markdown, environment)
  state.tokens = tokens
  for (const step of inlineSteps) step(state)
  return markdown.renderer.render(tokens, markdown.options, environment)
}
