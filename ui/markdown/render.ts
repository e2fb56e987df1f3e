/**
 * Markdown to HTML: a whole document for reading, or block by block for editing. What comes out goes
 * into pages as markup, so HTML written in a document stays text and links are screened.
 */
import MarkdownIt, { type Env, type StateCore, type Token } from 'markdown-it'
import { commonEnds } from '@zarvo/content-domain/shared-text'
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

/** What was rendered the last time. */
interface RenderedText {
  locale: string | undefined
  lines: string[]
  blocks: MarkdownBlock[]
  /** The lines at which the parser began a block. */
  starts: number[]
}

/** How many blocks are parsed behind a change at first, to find where all goes on as before. */
const BLOCKS_BEHIND = 8
/** How many blocks that were written over are remembered. */
const MOST_FORMER = 1000

/**
 * `markdownBlocks` for a text that is being written: only what changed since the last time is parsed and
 * rendered again.
 */
export function blockRenderer(): typeof markdownBlocks {
  let rendered = new Map<string, string>()
  let renderedBefore = rendered
  let renderedFor = ''
  let last: RenderedText | undefined

  const once = (key: string, render: () => string) => {
    const html = rendered.get(key) ?? renderedBefore.get(key) ?? render()
    rendered.set(key, html)
    return html
  }

  /** Renders some lines; `isEnd` says that the text ends with them. */
  function renderLines(
    lines: readonly string[],
    tokens: Token[],
    environment: RenderEnvironment,
    isEnd: boolean,
  ): Pick<RenderedText, 'blocks' | 'starts'> {
    const blocks: MarkdownBlock[] = []
    const addLines = (end: number, html = (_line: string) => '') => {
      for (let from = blocks.at(-1)?.to ?? 0; from < end; from += 1) {
        blocks.push({ from, to: from + 1, html: html(lines[from] ?? '') })
      }
    }
    const firsts = tokens.flatMap((token, index) => (startsBlock(token) ? [index] : []))
    for (const [order, index] of firsts.entries()) {
      const { type, map } = tokens[index]!
      const [from, to] = map!
      addLines(from)
      if (type === 'paragraph_open' && to - from > 1) {
        // Each line of a paragraph opens by itself when it is edited.
        addLines(to, (line) => once(`line\n${line}`, () => paragraphLine(line, environment)))
        continue
      }
      const own = tokens.slice(index, firsts[order + 1])
      // Code that nothing closes renders differently where the text ends with it.
      const key = [type, isEnd && to === lines.length, ...lines.slice(from, to)].join('\n')
      const html = once(key, () => renderTokens(own, environment))
      blocks.push({ from, to, html, ...(type === 'table_open' && { table: true }) })
    }
    addLines(lines.length)
    return { blocks, starts: firsts.map((index) => tokens[index]!.map![0]) }
  }

  function renderAll(lines: string[], locale: string | undefined): RenderedText {
    const environment: RenderEnvironment = { locale }
    const tokens = parseBlocks(lines, environment)
    // The same block renders differently with other link definitions.
    const now = JSON.stringify([locale, environment.references])
    renderedBefore = now === renderedFor ? rendered : new Map()
    renderedFor = now
    rendered = new Map()
    const result = renderLines(lines, tokens, environment, true)
    renderedBefore = rendered
    return { locale, lines, ...result }
  }

  /**
   * Parses from the block before a change to the first one behind it that begins where one did before: what
   * a block is depends on nothing above it. Undefined where links are defined, which may be used anywhere.
   */
  function renderChange(before: RenderedText, lines: string[]): RenderedText | undefined {
    const { start, end } = commonEnds(before.lines, lines)
    if (start === lines.length && start === before.lines.length) return before
    const moved = lines.length - before.lines.length
    const changeEnd = before.lines.length - end
    const holding = before.starts.findLastIndex((line) => line <= start)
    const from = before.starts[holding - 1] ?? 0
    const behind = before.starts.findIndex((line) => line >= changeEnd)

    for (let count = BLOCKS_BEHIND; ; count *= 4) {
      const limit = behind < 0 ? undefined : before.starts[behind + count]
      const to = limit === undefined ? lines.length : limit + moved
      const part = lines.slice(from, to)
      const environment: RenderEnvironment = { locale: before.locale }
      const tokens = parseBlocks(part, environment)
      if (environment.references) return undefined
      const firsts = new Set(tokens.flatMap((token) => (startsBlock(token) ? token.map![0] : [])))
      const same =
        behind < 0
          ? undefined
          : before.starts
              .slice(behind, behind + count)
              .find((line) => firsts.has(line + moved - from))
      if (same === undefined && to < lines.length) continue

      const next = same === undefined ? lines.length : same + moved
      const kept = tokens.findIndex((token) => startsBlock(token) && token.map![0] === next - from)
      const result = renderLines(
        lines.slice(from, next),
        kept < 0 ? tokens : tokens.slice(0, kept),
        environment,
        next === lines.length,
      )
      const isBefore = (line: number) => line < from
      const isBehind = (line: number) => same !== undefined && line >= same
      const shift = (block: MarkdownBlock, by: number) =>
        by === 0 ? block : { ...block, from: block.from + by, to: block.to + by }
      return {
        locale: before.locale,
        lines,
        blocks: [
          ...before.blocks.filter((block) => isBefore(block.from)),
          ...result.blocks.map((block) => shift(block, from)),
          ...before.blocks.filter((block) => isBehind(block.from)).map((one) => shift(one, moved)),
        ],
        starts: [
          ...before.starts.filter(isBefore),
          ...result.starts.map((line) => line + from),
          ...before.starts.filter(isBehind).map((line) => line + moved),
        ],
      }
    }
  }

  return (text, locale) => {
    // The parser would count a carriage return inside a line as the end of one.
    const lines = text.replaceAll(/\r(?!\n)/g, ' ').split(/\r?\n/)
    const isAlike = renderedFor === JSON.stringify([locale, undefined])
    // What is no longer in the text is forgotten now and then.
    const isFull = last !== undefined && rendered.size > 2 * last.blocks.length + MOST_FORMER
    const changed = last && isAlike && !isFull ? renderChange(last, lines) : undefined
    last = changed ?? renderAll(lines, locale)
    return last.blocks
  }
}

function parseBlocks(lines: readonly string[], environment: RenderEnvironment): Token[] {
  const tokens: Token[] = []
  markdown.block.parse(lines.join('\n'), markdown, environment, tokens)
  return tokens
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
