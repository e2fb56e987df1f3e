/*
 * Compares whole documents with exact HTML, checks how text is cut into blocks, and then tries
 * random texts. The random tests take a fresh `markdownBlocks` as the reference for a renderer
 * that remembers earlier texts. That renderer is shared by both of them, so each case also starts
 * from what the cases before it left behind.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { blockRenderer, markdownBlocks, renderMarkdown } from './render.ts'

/**
 * The blank at the end belongs to the box, so an item's text follows it directly.
 */
const checkbox = (label: string, checked = false) =>
  `<input type="checkbox" disabled aria-label="${label}"${checked ? ' checked' : ''}> `

// A link with a refused address stays as its whole source, brackets included. The scheme is
// compared without regard to case, and `data:` passes only for certain picture types.
test.each([
  ['a soft line break', 'a\nb', '<p>a\nb</p>\n'],
  ['HTML as text', '<b>hi</b>', '<p>&lt;b&gt;hi&lt;/b&gt;</p>\n'],
  ['a bare address as text', 'https://a.example', '<p>https://a.example</p>\n'],
  [
    'an address in angle brackets as a link',
    '<https://a.example>',
    '<p><a href="https://a.example">https://a.example</a></p>\n',
  ],
  ['a script as text', '[a](JavaScript:alert(1))', '<p>[a](JavaScript:alert(1))</p>\n'],
  ['a file as text', '![a](file:///etc/passwd)', '<p>![a](file:///etc/passwd)</p>\n'],
  [
    'an embedded page as text',
    '[a](data:text/html;base64,eA)',
    '<p>[a](data:text/html;base64,eA)</p>\n',
  ],
  [
    'an embedded picture',
    '![a](data:image/png;base64,eA)',
    '<p><img src="data:image/png;base64,eA" alt="a"></p>\n',
  ],
])('renders %s', (_name, text, html) => {
  expect(renderMarkdown(text)).toBe(html)
})

test('shows the items of task lists with a box that cannot be pressed', () => {
  const item = (text: string, locale?: string) =>
    /<li>(.*)<\/li>/s.exec(renderMarkdown(text, false, locale))![1]
  expect(item('- [x] done')).toBe(`${checkbox('Task', true)}done`)
  expect(item('1. [ ] *open*', 'pt-BR')).toBe(`${checkbox('Tarefa')}<em>open</em>`)
  // The marker needs a blank after it. In the next case the parser trims the blank away, so that
  // one stays text too.
  expect(item('- [x]done')).toBe('[x]done')
  expect(item('- [x] ')).toBe('[x]')
  expect(item('- \\[x] a')).toBe('[x] a')
  // Only the first paragraph of an item can hold a marker; this one is the second.
  expect(item('- a\n\n  [x] b')).not.toContain('<input')
  expect(renderMarkdown('[x] a')).not.toContain('<input')
})

test('gives every run of text an element when asked to', () => {
  const target = (text: string) => `<span class="md-text-target">${text}</span>`
  // Code is not a text token, so `three` gets no element of its own.
  expect(renderMarkdown('one *two* `three`', true)).toBe(
    `<p>${target('one ')}<em>${target('two')}</em>${target(' ')}<code>three</code></p>\n`,
  )
})

test('cuts a document into blocks', () => {
  const blocks = markdownBlocks('# A\r\n\n\none\ntwo *2*\n\n| a |\n| - |\n| b |\n- x\n- y\n')
  const line = (from: number, text: string) => ({
    from,
    to: from + 1,
    html: text && `<p class="md-paragraph-line">${text}</p>`,
  })
  expect(blocks.map(({ from, to }) => [from, to])).toEqual([
    [0, 1],
    [1, 2],
    [2, 3],
    [3, 4],
    [4, 5],
    [5, 6],
    [6, 9],
    [9, 11],
    [11, 12],
  ])
  expect(blocks[0]?.html).toBe('<h1>A</h1>\n')
  expect(blocks.slice(1, 6)).toEqual([
    line(1, ''),
    line(2, ''),
    line(3, 'one'),
    line(4, 'two <em>2</em>'),
    line(5, ''),
  ])
  expect(blocks[6]).toMatchObject({
    table: true,
    html: expect.stringMatching(/^<div class="md-table-scroll"><table>.*<\/table>\s*<\/div>$/s),
  })
  // The key is left out for other blocks, not set to false.
  expect(blocks[7]).not.toHaveProperty('table')
  expect(markdownBlocks('')).toEqual([{ from: 0, to: 1, html: '' }])
})

test('resolves links by reference in every block', () => {
  const blocks = markdownBlocks('see [b]\nand [b]\n\n[b]: https://b.example')
  expect(blocks[0]?.html).toContain('<a href="https://b.example">b</a>')
  expect(blocks[3]?.html).toBe('')
})

test('holds every line once, whatever the text, and remembers nothing wrong', () => {
  // Many of these change their neighbours: `===` makes a heading of the paragraph above, and an
  // open fence takes in what follows. The lone `\r` must not count as a line end.
  const line = fc.constantFrom(
    '- a',
    '1. b',
    '2. c',
    '> d',
    '```',
    '| e | f |',
    '| - | - |',
    '===',
    '    g',
    '',
    ' ',
    '[r]: x',
    'see [r]',
    '# h',
    '* * *',
    'i\rj',
    '\t- k',
  )
  const text = fc
    .tuple(fc.array(line, { minLength: 1, maxLength: 9 }), fc.constantFrom('\n', '\r\n'))
    .map(([lines, ending]) => lines.join(ending))
  const render = blockRenderer()
  fc.assert(
    fc.property(text, (written) => {
      const blocks = markdownBlocks(written)
      const covered = blocks.flatMap(({ from, to }) =>
        Array.from({ length: to - from }, (_, offset) => from + offset),
      )
      // Comparing the full sequence catches gaps, overlaps and wrong order alike.
      expect(covered).toEqual(written.split('\n').map((_, index) => index))
      expect(render(written)).toEqual(blocks)
    }),
    { numRuns: 2000 },
  )

  // A long text in which a few lines are written over.
  // Links that are defined somewhere have the whole text rendered again.
  const unlinked = line.filter((one) => !one.startsWith('[r]'))
  // `at` may lie past the end, where `splice` appends. Nothing removed and nothing added leaves
  // the text as it was.
  const change = fc.record({
    at: fc.nat(60),
    removed: fc.nat(3),
    added: fc.array(fc.oneof({ weight: 9, arbitrary: unlinked }, line), { maxLength: 3 }),
  })
  // At least 40 lines usually give more blocks than are parsed behind a change at first, so
  // parsing can stop before the end.
  const long = fc.array(unlinked, { minLength: 40, maxLength: 60, size: 'max' })
  fc.assert(
    fc.property(long, fc.array(change, { minLength: 1, maxLength: 4 }), (lines, changes) => {
      // Changes build on each other, so a block kept wrongly in one step would show in the next.
      for (const { at, removed, added } of changes) {
        lines.splice(at, removed, ...added)
        const written = lines.join('\n')
        expect(render(written)).toEqual(markdownBlocks(written))
      }
    }),
    { numRuns: 1000 },
  )
})
