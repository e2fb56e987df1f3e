/*
 * Pins what the relation commands, predicate codes and evidence quotes accept, refuse and return.
 * Faulty commands are matched by their exact sentence, since that is what tells which check
 * refused them. The evidence cases build small items in memory, join their texts through
 * relationAnchors and then locate quotes in the joined text, so the offsets they expect count from
 * its start.
 */
import { describe, expect, it } from 'vitest'
import { relationAnchors, relationEvidence } from './relation-evidence.ts'
import { isPredicateCode, parseRelationCommand, userPredicateCode } from './relations.ts'
import { contentDocument } from './rich-document.ts'

/**
 * One UUID serves as command, store and item, so subject and object name the same item; the parser
 * checks each reference by itself and does not compare them.
 */
const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const ref = { storeId: id, resourceId: id }
const quote = { exact: 'beds', prefix: '', suffix: '', start: 0, end: 4 }
const evidence = { source: ref, revision: 1, quote }
const relation = { type: 'add-relation', id, subject: ref, predicate: 'about', object: ref }
/**
 * It has no inverseLabel, so a case that must pass adds one. The faulty code and label are still
 * reported first, as USER_PREDICATE lists them before it.
 */
const predicate = { type: 'create-predicate', id, code: 'user:feeds', label: 'feeds' }

const fields = 'Unsupported relation fields.'
const userCode = 'User predicates use a user: code.'

describe('relation commands', () => {
  it.each([
    relation,
    { ...relation, evidence },
    { ...predicate, type: 'edit-predicate', inverseLabel: ' is fed by ' },
    { type: 'delete-predicate', id, code: 'user:feeds' },
  ])('pass as a copy', (command) => {
    const parsed = parseRelationCommand(command)
    // ' is fed by ' keeps its outer spaces: the trimmed text that predicateLabel returns serves
    // the check alone.
    expect(parsed).toEqual(command)
    expect(parsed).not.toBe(command)
  })

  it.each<[object, string]>([
    [{ ...relation, subject: { ...ref, versionId: id } }, fields],
    [{ ...relation, predicate: 'Feeds' }, 'Choose a registered predicate.'],
    [
      { ...relation, evidence: { ...evidence, revision: 0 } },
      'Evidence needs the source revision it quotes.',
    ],
    [{ ...predicate, code: 'about' }, userCode],
    [{ ...predicate, label: 'a\nb' }, 'Label must contain 1–80 characters.'],
    [{ ...predicate, inverseLabel: '  ' }, 'Inverse label must contain 1–80 characters.'],
    [{ type: 'delete-predicate', id, code: 'field:a' }, userCode],
    [{ type: 'link', id }, 'Unknown relation command.'],
  ])('are refused in one sentence', (command, sentence) => {
    expect(() => parseRelationCommand(command)).toThrow(new Error(sentence))
  })
})

describe('predicate codes', () => {
  it('have four forms', () => {
    const codes = ['links_to', 'user:owner_of', 'my-plugin.app/made', 'field:Ab-1']
    // In turn: a capital, a leading digit, 33 characters where 32 fit, a plugin prefix without its
    // dot, an empty field id and a trailing line break.
    const others = ['user:Owner', '1st', 'a'.repeat(33), 'plugin/made', 'field:', 'links_to\n']
    expect(codes.filter(isPredicateCode)).toEqual(codes)
    expect(others.filter(isPredicateCode)).toEqual([])
  })

  // NFKD splits é into e and an accent, which joins the hyphen in one underscore; the leading 2 is
  // cut. '12 + 3' keeps no letter and falls back to 'relation'. The cut at 28 leaves four of a
  // code word's 32 characters for a caller to add.
  it.each([
    ['Reports to', 'user:reports_to'],
    ['2nd é-mail!', 'user:nd_e_mail'],
    ['12 + 3', 'user:relation'],
    ['x'.repeat(40), `user:${'x'.repeat(28)}`],
  ])('are made of labels', (label, code) => {
    expect(userPredicateCode(label)).toBe(code)
  })
})

describe('evidence', () => {
  const person = 'zarvo:account__01hzxy0000000000000000000a'
  const item = { id, homeStoreId: id, revision: 3, title: 'Ana plants', kind: 'page' }

  it('quotes a page without its title, unless that links to an item', () => {
    const page = { ...item, document: contentDocument('Two beds.') }
    const titled = (href: string) =>
      relationAnchors({ ...page, titleMentions: [{ start: 0, label: 'Ana', href }] })
    expect(titled(person)).toEqual({ text: 'Two beds.', links: [] })
    // The title takes 10 characters and the line break one, so links in the body would shift by
    // 11, while the title's own stay at 0 to 3.
    expect(titled(`zarvo:${id}`)).toEqual({
      text: 'Ana plants\nTwo beds.',
      links: [{ targetId: id, start: 0, end: 3 }],
    })
  })

  it('reads the texts of a record by field id', () => {
    // The number is dropped and the empty text adds no blank line.
    const values = { b: 'second', c: 3, a: contentDocument('first'), d: '' }
    expect(relationAnchors({ ...item, kind: 'plugin:a.b/bed', fields: values })?.text).toBe(
      'first\nsecond',
    )
    // A page counts rich texts alone among its fields, so 'second' drops out.
    expect(relationAnchors({ ...item, fields: values })?.text).toBe('first')
  })

  it('gives the quote with its context and the revision it stands in', () => {
    const task = { ...item, kind: 'task', description: contentDocument('Two beds.') }
    // A quote may run from a task's title into its description: 'plants' starts at 4, and 10
    // characters end at 14.
    expect(relationEvidence(task, 'plants\nTwo')).toEqual({
      source: ref,
      revision: 3,
      quote: { exact: 'plants\nTwo', prefix: 'Ana ', suffix: ' beds.', start: 4, end: 14 },
    })
  })

  it.each([
    ['file', 'x', 'Evidence quotes a page, a folder, an Overview, a task or a record.'],
    [
      'task',
      'aa',
      'The quote appears more than once in "Ana plants"; quote more of the surrounding text.',
    ],
    [
      'task',
      '',
      'The quote does not appear in revision 3 of "Ana plants". Quote its text exactly.',
    ],
  ])('is refused for a %s that does not hold "%s" once', (kind, exact, sentence) => {
    // 'aa' stands in 'aaa' twice, overlapping, and that already makes the quote ambiguous.
    const description = contentDocument('aaa')
    expect(() => relationEvidence({ ...item, kind, description }, exact)).toThrow(
      new Error(sentence),
    )
  })
})
