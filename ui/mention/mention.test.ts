import { expect, test } from 'vitest'
import {
  accountMentionId,
  fuzzyScore,
  mentionPeopleOptions,
  mentionResourceOptions,
  parseMentionTrigger,
  pluginPathImage,
  rankMentionOptions,
  type MentionOption,
} from './index.ts'

test.each<[string, [trigger: string, query: string, start: number] | undefined]>([
  ['[[Plan]]', ['[[', 'Plan', 0]],
  ['x [[', ['[[', '', 2]],
  ['[[[x', undefined],
  ['[[a]b', undefined],
  ['[[ ]]', undefined],
  ['[[a @b', ['[[', 'a @b', 0]],
  ['@', ['@', '', 0]],
  ['ann@', undefined],
  ['(@ann', ['@', 'ann', 1]],
  ['@ann lee', undefined],
  ['see @docs/My file', ['@', 'docs/My file', 4]],
  [`@${'a'.repeat(65)}`, undefined],
  ['#Task buy milk', undefined],
])('"%s" asks for %j', (text, expected) => {
  const found = parseMentionTrigger(text)
  expect(found && [found.trigger, found.query, found.start]).toEqual(expected)
  expect(found?.closed ?? false).toBe(text.endsWith(']]') && expected !== undefined)
})

test('"#" begins a record where that is offered, but never a number', () => {
  const parse = (text: string) => parseMentionTrigger(text, { captures: true })?.query
  expect([parse('#Task buy milk'), parse('a #é'), parse('#1')]).toEqual([
    'Task buy milk',
    'é',
    undefined,
  ])
})

test.each([
  ['', '', 0],
  ['a', '', -1],
  ['ba', 'ab', -1],
  ['ab', 'ab', 11],
  ['ab', 'a b', 9.9],
  ['ab', 'aXb', 5.9],
  ['rm', 'readMe', 9.7],
  ['rm', 'README', 5.7],
  ['a', 'bca', 0.98],
  ['ab', `${'b'.repeat(600)}ab`, 1 + 1 + 5 - 6],
])('"%s" in "%s" scores %d', (query, text, score) => {
  expect(fuzzyScore(query, text)).toBeCloseTo(score, 9)
})

const option = (label: string, more: Partial<MentionOption> = {}): MentionOption => ({
  id: label,
  label,
  href: '',
  ...more,
})
const labels = (options: MentionOption[]) => options.map(({ label }) => label)

test('the group of the best suggestion comes first, whole', () => {
  const options = [
    option('Apple', { group: 'People' }),
    option('Plan', { group: 'Notes' }),
    option('Planet', { group: 'Tasks' }),
    option('Sample list', { group: 'Notes' }),
  ]
  expect(labels(rankMentionOptions(options, 'pl'))).toEqual([
    'Plan',
    'Sample list',
    'Planet',
    'Apple',
  ])
})

test('every word must match something, and found suggestions always stay', () => {
  const options = [
    option('Elsewhere', { found: true }),
    option('Budget', { keywords: 'Plans/Q3/Budget' }),
    option('Budget draft'),
  ]
  expect(labels(rankMentionOptions(options, 'budget q3'))).toEqual(['Budget', 'Elsewhere'])
  expect(labels(rankMentionOptions(options, ' ', 1))).toEqual(['Budget', 'Elsewhere'])
})

test('content and people become suggestions', () => {
  const entry = { id: '1', title: 'Home', group: 'Notes & Files' }
  const [desk, record, plain, page] = mentionResourceOptions([
    { ...entry, kind: 'work' },
    { ...entry, kind: 'plugin:crm.deal', icon: { path: 'M0 0"><g' } },
    { ...entry, kind: 'plugin:crm.deal', detail: '', path: 'A/B' },
    { ...entry, kind: 'page', path: 'Plans/Q3/Home' },
  ])
  expect(desk).toMatchObject({ kind: 'overview', icon: 'file-text', href: 'zarvo:1' })
  expect(record).toMatchObject({ kind: 'record', image: pluginPathImage('M0 0') })
  expect(plain).toMatchObject({ icon: 'file' })
  expect(plain).not.toHaveProperty('detail')
  expect(page).toMatchObject({ detail: 'Plans/Q3', keywords: 'Plans/Q3/Home' })

  const texts = { people: 'People', others: 'Others', cannotSee: 'Hidden' }
  const people = mentionPeopleOptions(
    [
      { accountId: 'a', name: ' ', reaches: false },
      { accountId: 'b', name: 'Ana', reaches: true },
    ],
    texts,
  )
  expect(people.map(({ label, group, detail }) => [label, group, detail])).toEqual([
    ['Ana', 'People', undefined],
    ['a', 'Others', 'Hidden'],
  ])
})

test('only whole account links name a person', () => {
  const id = `account__${'0'.repeat(26)}`
  expect(accountMentionId(`zarvo:${id}`)).toBe(id)
  expect(accountMentionId(`zarvo:${id.slice(1)}`)).toBeUndefined()
  expect(accountMentionId(`zarvo:account__i${'0'.repeat(25)}`)).toBeUndefined()
  expect(accountMentionId(undefined)).toBeUndefined()
})
