/*
 * Checks how places in Markdown and in diagrams are parsed, and how a quote is found again in a
 * text. Most refused inputs are a valid `quote`, `target` or `place` with a small change laid over
 * it, which ties the expected sentence to the rule that the change breaks. The search cases share
 * one text in which `beds` stands three times, so that context has something to decide.
 */
import { describe, expect, it } from 'vitest'
import {
  locateMarkdownQuote,
  markdownQuote,
  parseMarkdownTarget,
  parseMermaidPositions,
  parseMermaidTarget,
} from './mermaid.ts'

/**
 * The offsets must span the words exactly: 8 - 4 is the length of `beds`. A change to one of the
 * three needs the others to follow.
 */
const quote = { exact: 'beds', prefix: 'two ', suffix: '', start: 4, end: 8 }
const badQuote =
  'Markdown targets need a text quote (1–8000 characters), context, and valid offsets.'
const badElement = 'Invalid Markdown target element.'
const offsets = 'Mermaid node offsets require finite coordinates (±10000).'
/**
 * `y` lies right on the limit and is accepted; the refused 10,000.5 goes just past it.
 */
const place = { diagram: 'flowchart', id: 'A', x: 0, y: -10_000 }

describe('places in Markdown', () => {
  it.each([
    { kind: 'range', quote },
    { kind: 'element', quote, tag: 'li' },
    { kind: 'section', quote, tag: 'h6' },
  ])('are a $kind', (target) => {
    expect(parseMarkdownTarget(target)).toEqual(target)
  })

  // The changes leave the other rules intact. Four spaces keep the length at 4, so only blankness
  // is wrong; -4 to 0 still spans 4, so only the negative start is; a prefix of 65 is one over its
  // limit.
  it.each<[object, string]>([
    [{ kind: 'range', quote, tag: 'p' }, 'Invalid Markdown connection target.'],
    [{ kind: 'page', quote }, 'Invalid Markdown connection target.'],
    [{ kind: 'element', quote }, badElement],
    [{ kind: 'section', quote, tag: 'p' }, badElement],
    ...[
      { exact: '    ' },
      { end: 9 },
      { start: -4, end: 0 },
      { prefix: 'a'.repeat(65) },
      { suffix: undefined },
      { tag: 'p' },
    ].map((change): [object, string] => [
      { kind: 'range', quote: { ...quote, ...change } },
      badQuote,
    ]),
  ])('are refused otherwise', (target, sentence) => {
    expect(() => parseMarkdownTarget(target)).toThrow(new Error(sentence))
  })

  it('are found again by their words, and by their context when there are several', () => {
    const text = 'one bed, two beds, old beds, two beds'
    const find = (exact: string, prefix: string, suffix = '') =>
      locateMarkdownQuote(text, { ...quote, exact, prefix, suffix })
    // A single hit is returned without a look at the context, so the changed prefix does no harm.
    expect(find('one', 'changed')).toEqual([0])
    expect(find('beds', 'old ')).toEqual([23])
    // `beds` stands at 13, 23 and 33. The prefix `two ` fits the first and last, and both come
    // back; `new ` fits none, so all three do.
    expect(find('beds', 'two ')).toEqual([13, 33])
    expect(find('beds', 'new ')).toEqual([13, 23, 33])
    expect(find('', '')).toEqual([])
    // Fewer than 64 units stand before offset 33, so the prefix reaches back to the start of the
    // text.
    expect(markdownQuote(text, 33, 37)).toEqual({
      exact: 'beds',
      prefix: text.slice(0, 33),
      suffix: '',
      start: 33,
      end: 37,
    })
  })
})

describe('places in diagrams', () => {
  it('are nodes of two kinds of diagram', () => {
    const target = { kind: 'node', diagram: 'class', id: 'A' }
    expect(parseMermaidTarget(target)).toEqual(target)
    for (const change of [{ diagram: 'sequence' }, { id: ' ' }, { id: 'a\tb' }, { x: 1 }]) {
      expect(() => parseMermaidTarget({ ...target, ...change })).toThrow(
        'Mermaid connection targets require a flowchart or class node id.',
      )
    }
  })

  it.each<[unknown, string]>([
    [Array(201).fill(place), 'A Mermaid card supports at most 200 positioned nodes.'],
    [[{ ...place, x: 10_000.5 }], offsets],
    [[{ ...place, diagram: 'sequence' }], offsets],
    [[place, place], 'Mermaid node positions must have unique ids per diagram type.'],
  ])('are moved within bounds', (positions, sentence) => {
    // The same id may appear once for each kind of diagram; only the pair of both has to be
    // unique.
    expect(parseMermaidPositions([place, { ...place, diagram: 'class' }])).toHaveLength(2)
    expect(() => parseMermaidPositions(positions)).toThrow(new Error(sentence))
  })
})
