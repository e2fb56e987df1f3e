/*
 * Checks that places in a rendered document can be kept as quotes and found again after the
 * document changes. Each test draws HTML into one root, makes targets from ranges or elements, and
 * resolves them against the text as it then stands. Since drawing replaces the old nodes, a target
 * can rely only on its quote and tag.
 */
import type { MarkdownTarget } from '@zarvo/contracts/daemon/mermaid'
import { renderMarkdown } from '@zarvo/ui/markdown'
import { beforeEach, expect, test } from 'vitest'
import {
  markdownElement,
  markdownElementTarget,
  markdownRangeTarget,
  markdownSection,
  markdownText,
  resolveMarkdownTarget,
} from './index.ts'

let root: HTMLElement
beforeEach(() => {
  root = document.body.appendChild(document.createElement('div'))
})

function show(html: string) {
  root.innerHTML = html
  return markdownText(root)
}

/** From the first letter of one text to the last letter of another. */
function rangeOver(first: string, last = first): Range {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  for (let node = walker.nextNode() as Text | null; node; node = walker.nextNode() as Text | null) {
    // A new range is collapsed, and `setStart` takes the end along, so the start can still be set
    // until `setEnd` opens the range.
    if (node.data.includes(first) && range.collapsed) range.setStart(node, node.data.indexOf(first))
    if (!node.data.includes(last)) continue
    range.setEnd(node, node.data.indexOf(last) + last.length)
    break
  }
  return range
}

function textOf(target: MarkdownTarget): string {
  const found = resolveMarkdownTarget(markdownText(root), target)
  // A failed search gives its status as text, so one comparison covers both outcomes.
  return found.status === 'resolved' ? found.range.toString().trim() : found.status
}

// Runs of whitespace, breaks and the gaps between blocks count as one space, inline tags add none
// ("cd"), and hidden elements give no text.
test.each([
  ['<p>a  b</p><p>c</p>', 'a b c'],
  ['<ul><li>a</li> <li>\n b\u00a0</li></ul>', 'a b'],
  ['<p>a<br>b <strong>c</strong>d</p>', 'a b cd'],
  ['<p hidden>a</p><p data-state="hidden">b</p> ', ''],
])('the text of %s is “%s”', (html, text) => expect(show(html).text).toBe(text))

test('what is selected is found again, once, wherever it has gone', () => {
  const text = show('<p>One  <em>two</em> three.</p><p>One two four.</p>')
  const target = markdownRangeTarget(text, rangeOver('One', 'two'))!
  expect(target.quote).toEqual({
    exact: 'One two',
    prefix: '',
    suffix: ' three. One two four.',
    start: 0,
    end: 7,
  })
  // The heading moves the quote from 0 to 4, and "One two" also stands at 19; the words around it
  // settle which one is meant.
  show('<h1>New</h1><div><p>One two three. One two four.</p></div>')
  expect(textOf(target)).toBe('One two')
  // Neither place is followed by " three." now, so nothing decides between them.
  show('<p>One two</p><p>One two</p>')
  expect(textOf(target)).toBe('ambiguous')
  show('<p>One</p>')
  expect(textOf(target)).toBe('not currently found')
  // The space between two paragraphs is a range, but holds no text to quote.
  expect(markdownRangeTarget(show('<p>a</p> <p>b</p>'), rangeOver(' '))).toBeNull()
})

test('an element is told from the text around it, and a section ends at the next heading like its own', () => {
  const markdown =
    '# Garden\n\n**Peas**\n\n## Beds\n\nPeas\n\n### North\n\n- Beans\n\n## Tools\n\nSpade'
  const text = show(renderMarkdown(markdown))
  // "Peas" also stands as plain text under Beds; only the `strong` tag singles this one out.
  const strong = markdownElementTarget(text, root.querySelector('strong')!)!
  const beans = markdownElement(root, rangeOver('Beans').startContainer)!
  expect(beans.tagName).toBe('LI')
  const north = markdownSection(root, beans)!
  // Beds runs past North, as "H3" sorts after "H2", and stops before Tools, the next "H2".
  const beds = markdownElementTarget(text, root.querySelector('h2')!, 'section')!
  const tools = markdownElementTarget(text, root.querySelectorAll('h2')[1]!, 'section')!
  expect([
    textOf(strong),
    north.textContent,
    textOf(beds).replace(/\s+/g, ' '),
    textOf(tools).replace(/\s+/g, ' '),
  ]).toEqual(['Peas', 'North', 'Beds Peas North Beans', 'Tools Spade'])
})
