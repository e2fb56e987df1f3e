/*
 * Holds the document rules from both sides: the validator accepts well-formed states and refuses
 * others with one exact sentence, while the readers draw text, links and people even from states
 * that were never validated. Small builders make bare nodes, and `withRoot` serialises a tree into
 * the JSON string a document carries, so parsing is exercised too. Depth and node count are tried
 * on both sides of their limits.
 */
import { describe, expect, it } from 'vitest'
import {
  contentDocument,
  contentDocumentAnchors,
  contentDocumentPeople,
  contentDocumentText,
  validateContentDocument,
} from './rich-document.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const account = 'account__01hzxy0000000000000000000a'

const node = (type: string, fields: object = {}) => ({ type, version: 1, ...fields })
const text = (value: string) => node('text', { text: value })
const mention = (reference: object, label = 'x') =>
  node('zarvo-mention', { text: label, reference: { label, ...reference } })
const paragraph = (...children: unknown[]) => node('paragraph', { children })
const withRoot = (root: unknown) => ({
  version: 1 as const,
  editorState: JSON.stringify({ root }),
})
const withNodes = (...children: unknown[]) => withRoot(node('root', { children }))

/**
 * Counts levels below the root: `nested(32)` puts its text node at depth 32, the deepest allowed,
 * and `nested(33)` goes one past it.
 */
function nested(depth: number): object {
  return depth === 1 ? node('text') : node('list', { children: [nested(depth - 1)] })
}

const hierarchy = 'Document nodes need a supported type, version and bounded hierarchy.'
const reference = 'Document mentions need a Desk content, person, agent or file reference.'
const fields = 'Unsupported content fields.'

describe('rich documents', () => {
  // The root counts as a node too, so 9999 tabs reach the limit of 10,000 exactly.
  it.each([
    contentDocument(),
    withNodes(nested(32)),
    withNodes(...Array(9999).fill(node('tab'))),
    withNodes(
      mention({ href: `zarvo:${id}`, kind: 'page' }),
      mention({ href: `zarvo:${account}` }),
      mention({ href: 'zarvo:agent__z-1' }),
      mention({ href: 'file:///home/a%20b.md' }),
      mention({ unresolved: true }),
    ),
  ])('accepts what the editor writes', (document) => {
    validateContentDocument(document)
  })

  // The first failing check decides the sentence: `{}` passes the field check, then its absent
  // root fails as a node. Two texts of 600,000 characters each fit the limit for one node, but
  // their sum does not.
  it.each<[unknown, string]>([
    [{ ...contentDocument(), version: 2 }, 'A document needs version 1.'],
    [{ ...contentDocument(), title: '' }, fields],
    [{ version: 1, editorState: ' ' }, 'Content text must contain 1–4000000 characters.'],
    [{ version: 1, editorState: '{secret' }, 'A document needs a readable editor state.'],
    [{ version: 1, editorState: '[]' }, fields],
    [{ version: 1, editorState: '{}' }, hierarchy],
    [withRoot(node('root')), 'A document needs a root with children.'],
    [withRoot(node('root', { children: null })), 'Document children must be nodes.'],
    [withRoot(paragraph()), hierarchy],
    [withNodes(node('root', { children: [] })), hierarchy],
    [withNodes(node('image')), hierarchy],
    [withNodes({ ...text('a'), version: 2 }), hierarchy],
    [withNodes(nested(33)), hierarchy],
    [withNodes(...Array(10_000).fill(node('tab'))), hierarchy],
    [
      withNodes(text('a'.repeat(600_000)), text('a'.repeat(600_000))),
      'A document supports at most 1,000,000 characters.',
    ],
    [withNodes(mention({ unresolved: false })), reference],
    [withNodes(mention({ unresolved: true, kind: 'page' })), reference],
    [withNodes(mention({ href: 'zarvo:agent__1' })), reference],
    [withNodes(mention({ href: 'file:///a b' })), reference],
    [
      withNodes(mention({ unresolved: true }, 'a'.repeat(1001))),
      'Content text must contain 1–1000 characters.',
    ],
  ])('refuses another', (document, sentence) => {
    expect(() => validateContentDocument(document)).toThrow(new Error(sentence))
  })

  it('writes plain text one paragraph a line, and reads it back without empty ones', () => {
    // Splitting at line feeds gives `a\r`, an empty line and `b`. The carriage return stays in the
    // text; the empty paragraph's line feed merges with its neighbour on reading.
    const document = contentDocument('a\r\n\nb')
    expect(JSON.parse(document.editorState).root.children).toHaveLength(3)
    expect(contentDocumentText(document)).toBe('a\r\nb')
  })

  it('finds where its text links to items', () => {
    const link = (...children: unknown[]) => node('link', { url: `zarvo:${id}`, children })
    // Tidying moves the links: the first covers 6 to 15 in the raw text, then loses two leading
    // spaces and its own trailing one, ending at 4 to 12. The blank link shrinks to nothing and is
    // dropped; the person mention adds text but no item link.
    const document = withNodes(
      paragraph(text('  See '), link(text('the beds ')), text('now')),
      paragraph(link(text('   ')), node('linebreak'), node('linebreak')),
      paragraph(
        mention({ href: `zarvo:${id}` }, 'Beds'),
        mention({ href: `zarvo:${account}` }, 'A'),
      ),
    )
    const { text: plain, links } = contentDocumentAnchors(document)
    expect(plain).toBe('See the beds now\n   \nBedsA')
    expect(links.map(({ start, end }) => plain.slice(start, end))).toEqual(['the beds', 'Beds'])
  })

  it('names each mentioned person once', () => {
    const [first, second] = [account, `${account.slice(0, -1)}b`]
    const [one, two] = [first, second].map((person) => mention({ href: `zarvo:${person}` }))
    // The repeated mention keeps its first place, and the one inside the paragraph is found in
    // tree order.
    expect(contentDocumentPeople(withNodes(one, paragraph(two), one))).toEqual([first, second])
  })

  it('reads what was never checked without failing, however deep it is', () => {
    // Recursion could overflow at this depth, so the walk keeps its own stack. Each closing level
    // adds a line feed, which collapsing and trimming remove.
    const deep = '{"children":['.repeat(50_000) + '{"text":"end"}' + ']}'.repeat(50_000)
    const editorState = `{"root":${deep}}`
    expect(contentDocumentText({ version: 1, editorState })).toBe('end')
    expect(contentDocumentText({ version: 1, editorState: 'no JSON' })).toBe('')
    expect(contentDocumentPeople(undefined)).toEqual([])
  })
})
