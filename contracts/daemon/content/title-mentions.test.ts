/*
 * Pins how mentions travel with a title: parsing refuses a list whose labels do not stand at their
 * offsets, while placing moves or drops a mention whose words have shifted. Storing and retitling
 * build on placing, and so do the links, which start from placed mentions.
 */
import { describe, expect, it } from 'vitest'
import {
  parseTitleMentions,
  placeTitleMentions,
  retitle,
  standsAlone,
  storedTitle,
  type TitleMention,
  titleLinks,
} from './title-mentions.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const href = `zarvo:${id}`
const person = 'zarvo:account__01hzxy0000000000000000000a'
const at = (start: number, label: string): TitleMention => ({ start, label, href })

describe('mentions sent with a title', () => {
  it('may touch, and come back without what they do not have', () => {
    const mentions = [
      { ...at(0, 'ab'), kind: undefined },
      { ...at(2, 'c'), kind: 'page' },
    ]
    expect(parseTitleMentions(mentions, 'abc')).toEqual([
      at(0, 'ab'),
      { ...at(2, 'c'), kind: 'page' },
    ])
  })

  // Each row breaks one rule against the title 'abc'. Offset 241 fails the range check before the
  // title is consulted. In the last three, 'b' at 1 begins before 'ab' ends at 2, 'a' at 0 comes
  // after 'b', and 'a' does not stand at 1.
  it.each<[unknown, string]>([
    [Array(21).fill(at(0, 'a')), 'Title mentions need a list of at most 20.'],
    [[{ ...at(0, 'a'), url: '' }], 'A title mention has start, label, href and kind.'],
    [[at(241, 'a')], 'A title mention starts inside its title.'],
    [[at(0, ' ')], 'A title mention needs a label of 1–240 characters.'],
    [
      [{ ...at(0, 'a'), href: 'zarvo:agent__a' }],
      'A title mention names Desk content or a person.',
    ],
    [[{ ...at(0, 'a'), kind: 'A' }], 'A title mention kind is a short lowercase word.'],
    ...[[at(0, 'ab'), at(1, 'b')], [at(1, 'b'), at(0, 'a')], [at(1, 'a')]].map(
      (mentions): [unknown, string] => [
        mentions,
        'Each title mention needs its label at its place in the title, in order.',
      ],
    ),
  ])('are refused otherwise', (mentions, sentence) => {
    expect(() => parseTitleMentions(mentions, 'abc')).toThrow(new Error(sentence))
  })
})

describe('mentions in a changed title', () => {
  // In 'a - - a' the label wanted at 4 is 4 away from place 0 but 2 away from place 6. In 'x Ana'
  // the mention from 0 chooses first and takes 2, so the one that began at 2 finds nothing free.
  it.each<[string, string, TitleMention[], [number, string][]]>([
    ['moves with its words', 'Ana’s plan', [at(9, 'Ana')], [[0, 'Ana']]],
    ['is dropped inside a longer word', 'Banana', [at(9, 'ana')], []],
    ['stays at its own place even there', 'Banana', [at(3, 'ana')], [[3, 'ana']]],
    ['takes the earlier of two equally near places', 'a - a', [at(2, 'a')], [[0, 'a']]],
    ['takes the nearer place', 'a - - a', [at(4, 'a')], [[6, 'a']]],
    [
      'leaves the one place to who began earlier',
      'x Ana',
      [at(2, 'Ana'), at(0, 'Ana')],
      [[2, 'Ana']],
    ],
    ['sees overlapping places', '---', [at(9, '--')], [[1, '--']]],
  ])('%s', (_, title, mentions, expected) => {
    expect(placeTitleMentions(title, mentions).map(({ start, label }) => [start, label])).toEqual(
      expected,
    )
  })

  it('is cut off by letters and digits, not by signs', () => {
    // A cut needs a word character on both sides of an edge: 'a' before '#' is none, '1' before
    // 'a' is one.
    expect(standsAlone('a#1', 1, '#1')).toBe(true)
    expect(standsAlone('#1a', 0, '#1')).toBe(false)
  })

  it('is stored trimmed, with its mentions shifted', () => {
    // Two leading spaces go, so offset 5 becomes 3.
    expect(storedTitle('  To Ana ', [at(5, 'Ana')])).toEqual({
      title: 'To Ana',
      titleMentions: [at(3, 'Ana')],
    })
    expect(storedTitle('   ', [at(0, 'Ana')])).toEqual({ title: '' })
  })

  it('keeps old mentions unless new ones are given', () => {
    const target = { ...storedTitle('To Ana', [at(3, 'Ana')]) }
    retitle(target, 'For Ana')
    expect(target).toEqual({ title: 'For Ana', titleMentions: [at(4, 'Ana')] })
    // An empty list counts as given, unlike an omitted one, so it clears the mentions.
    retitle(target, 'For Ana', [])
    expect(target).toEqual({ title: 'For Ana' })
  })

  it('links to items, not to people', () => {
    expect(titleLinks('Ana Bo', [{ ...at(0, 'Ana'), href: person }, at(4, 'Bo')])).toEqual([
      { targetId: id, start: 4, end: 6 },
    ])
  })
})
