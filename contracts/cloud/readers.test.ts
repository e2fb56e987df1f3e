/*
 * Checks how the readers of cloud data treat values from outside: one that fits passes its guard
 * or comes back in a single form, and a bad one gives false or undefined instead of an exception.
 * Many refused values are gathered in a list and put through `some`, so one that slips through
 * fails the test without telling which. The cases share nothing but the constant `uuid` and can
 * run in any order.
 */
import { describe, expect, it } from 'vitest'
import { challengeUrl, isChallengeToken, parseChallengeMessage } from './challenge.ts'
import { isEnrollToken, parseAgentCredentialsAnswer, parseEnrollTokenAnswer } from './enrolment.ts'
import { createId, isId, ulid } from './ids.ts'
import {
  isNotificationsOff,
  NOTIFICATION_SETTINGS,
  notificationOn,
} from './notification-settings.ts'
import { phoneOriginOf } from './phone.ts'
import { distinctIds, folderPins } from './preference-lists.ts'
import { parseStoreSearchQuery } from './search.ts'
import { parseWorkspaceName } from './workspace-names.ts'

/**
 * Has letters in lower case, because cases below turn it to upper case to get an id that must be
 * refused.
 */
const uuid = '1b4e28ba-2fa1-11d2-883f-0016d3cca427'

describe('cloud ids', () => {
  it('sort by the time they were made at', () => {
    expect(ulid(1_700_000_000_000).slice(0, 10)).toBe('01hf7yat00')
    expect(ulid(0).slice(0, 10)).toBe('0000000000')
    // The first time ends in the digits `0z` and the next millisecond carries to `10`, so the
    // order holds whatever random characters follow.
    const [earlier, later] = [ulid(1_700_000_000_031), ulid(1_700_000_000_032)]
    expect(earlier < later).toBe(true)
  })

  it('belong to one kind', () => {
    const id = createId('account')
    expect(isId('account', id)).toBe(true)
    // In turn: a damaged prefix, 27 characters, a single underscore, capitals, and an `l`, which
    // the alphabet leaves out.
    const others = [
      id.slice(1),
      `${id}0`,
      id.replace('__', '_'),
      id.toUpperCase(),
      `${id.slice(0, -1)}l`,
    ]
    expect(others.some((other) => isId('account', other))).toBe(false)
    // The guard looks for `workspace__`, so the second underscore keeps `workspace_member__` out.
    expect(isId('workspace', createId('workspace_member'))).toBe(false)
  })
})

describe('notification settings', () => {
  it('are on unless they were switched off or do not exist', () => {
    expect(notificationOn(undefined, 'mention', 'email')).toBe(true)
    // `reply:email` is no setting, so an empty list of exceptions does not turn it on.
    expect(notificationOn([], 'reply', 'email')).toBe(false)
    expect(notificationOn(['agent:alert'], 'agent', 'alert')).toBe(false)
    expect(notificationOn(['agent:alert'], 'agent', 'push')).toBe(true)
  })

  it('are switched off once each', () => {
    expect(isNotificationsOff([...NOTIFICATION_SETTINGS])).toBe(true)
    const refused = [['reply:email'], ['agent:push', 'agent:push'], 'agent:push']
    expect(refused.some(isNotificationsOff)).toBe(false)
  })
})

it('bounds the lists of preferences', () => {
  // Padding puts each id at the full 200 units while the digits in front keep them distinct, so
  // 100 of them meet both limits at once.
  const ids = (count: number) => Array.from({ length: count }, (_, id) => `${id}`.padEnd(200, 'a'))
  expect(distinctIds(ids(100))).toBe(true)
  expect([ids(101), [''], ['a'.repeat(201)], ['a', 'a']].some(distinctIds)).toBe(false)
  const pin = { environmentId: 'one', path: '/a' }
  const pins = (count: number) =>
    Array.from({ length: count }, (_, index) => ({ ...pin, path: `/${index}` }))
  expect(folderPins(pins(200))).toBe(true)
  // The null character is refused in a path because `folderPins` joins server and path with it to
  // find duplicates.
  const refused = [pins(201), [pin, pin], [{ ...pin, name: 'a' }], [{ ...pin, path: 'a\0' }]]
  expect(refused.some(folderPins)).toBe(false)
})

describe('answers about enrolment', () => {
  // The part after the dot has 4 × 10 + 3 = 43 characters; one more is refused below.
  const token = `${uuid}.${'aB-_'.repeat(10)}abc`

  it('know a token by its form', () => {
    expect(isEnrollToken(token)).toBe(true)
    const refused = [
      token.toUpperCase(),
      `${token}a`,
      token.slice(1),
      `${token.slice(0, -1)}=`,
      `${token}.a`,
    ]
    expect(refused.some(isEnrollToken)).toBe(false)
  })

  it('are read whole or not at all', () => {
    const answer = { token, expiresAt: '2027-01-01T00:00:00Z' }
    expect(parseEnrollTokenAnswer({ ...answer, extra: 1 })).toStrictEqual(answer)
    expect(parseEnrollTokenAnswer({ ...answer, expiresAt: 'soon' })).toBeUndefined()
    const credential = { agent: uuid, createdAt: answer.expiresAt }
    const credentials = [credential, { ...credential, lastUsedAt: answer.expiresAt }]
    expect(parseAgentCredentialsAnswer({ credentials })).toStrictEqual({ credentials })
    // Each broken entry follows a good one, so a reader that merely dropped bad entries would fail
    // here. `lastUsedAt` may be absent, but not null.
    for (const bad of [{ lastUsedAt: null }, { agent: uuid.toUpperCase() }, { createdAt: 1 }]) {
      const broken = [credential, { ...credential, ...bad }]
      expect(parseAgentCredentialsAnswer({ credentials: broken })).toBeUndefined()
    }
  })
})

// Length counts after white space is folded: 90 spaces and 80 letters make a name of 80.
it.each([
  [' The \n garden\u00a0 team ', 'The garden team'],
  [`${' '.repeat(90)}${'a'.repeat(80)}`, 'a'.repeat(80)],
  ['a'.repeat(81), undefined],
  ['  ', undefined],
  ['a\x01b', undefined],
  ['a\x7f', undefined],
  [7, undefined],
])('names a workspace by %j', (given, name) => expect(parseWorkspaceName(given)).toBe(name))

describe('searches', () => {
  // `toStrictEqual` tells a missing key from an undefined one, so `workId` and `order` must be
  // left out when not given.
  it.each([
    [
      { text: ' plan ', kinds: 'page,page,task' },
      { text: 'plan', kinds: ['page', 'task'], limit: 50 },
    ],
    [
      { order: 'recent', kinds: 'page,file,web-link,canvas', limit: '8' },
      { text: '', kinds: ['canvas', 'file', 'page', 'web-link'], limit: 8, order: 'recent' },
    ],
    [
      { text: 'a', kinds: 'plugin:x.y/record', workId: uuid },
      { text: 'a', kinds: ['plugin:x.y/record'], limit: 50, workId: uuid },
    ],
  ])('put %j in one form', (input, query) => {
    expect(parseStoreSearchQuery(input)).toStrictEqual(query)
  })

  // The 33 equal kinds fail because they are counted before duplicates go. An empty `limit`
  // becomes 0, not the default of 50, which stands in for a missing one.
  it.each([
    { text: 'a', kinds: 'page', order: 'recent' },
    { text: 'a', kinds: 'page', order: 'oldest' },
    { text: '  ', kinds: 'page' },
    { text: 'a'.repeat(201), kinds: 'page' },
    { text: 'a\tb', kinds: 'page' },
    { text: 'a' },
    { text: 'a', kinds: Array(33).fill('page').join() },
    { text: 'a', kinds: 'canvas' },
    { text: 'a', kinds: 'Plugin:x.y/record' },
    { order: 'recent', kinds: 'plugin:x.y/record' },
    { text: 'a', kinds: 'page', workId: uuid.toUpperCase() },
    { text: 'a', kinds: 'page', limit: '0' },
    { text: 'a', kinds: 'page', limit: '51' },
    { text: 'a', kinds: 'page', limit: '' },
  ])('leave out %j', (input) => expect(parseStoreSearchQuery(input)).toBeUndefined())
})

describe('the person check', () => {
  it('is a page of the cloud', () => {
    expect(challengeUrl('https://cloud.zarvo.example/api', 'account-email & more', 'dark')).toBe(
      'https://cloud.zarvo.example/challenge?action=account-email+%26+more&theme=dark',
    )
  })

  it('hands over tokens that fit a header', () => {
    const token = '!'.repeat(2048)
    const message = { type: 'zarvo-challenge', state: 'ready', token }
    expect(parseChallengeMessage(message)).toStrictEqual(message)
    expect(['', `${token}!`, 'a b', 'é'].some(isChallengeToken)).toBe(false)
    expect(parseChallengeMessage({ ...message, token: 'a b' })).toBeUndefined()
    // A token that comes with another state than `ready` is dropped, not passed on.
    expect(parseChallengeMessage({ ...message, state: 'expired' })).toStrictEqual({
      type: 'zarvo-challenge',
      state: 'expired',
    })
    for (const other of [{ ...message, type: 'other' }, { ...message, state: 'late' }, [], null]) {
      expect(parseChallengeMessage(other)).toBeUndefined()
    }
  })
})

// Parsing lowers the case of the host and keeps its port, while path and query fall away. A bare
// `cloud.` has no domain left to put the phone's host on.
it.each([
  ['https://CLOUD.zarvo.example:8443/api?x', 'https://mobile.zarvo.example:8443'],
  ['http://cloud./', undefined],
  ['https://my.cloud.example', undefined],
  ['ftp://cloud.zarvo.example', undefined],
  ['cloud.zarvo.example', undefined],
])('finds the phone app beside %s', (cloud, origin) => expect(phoneOriginOf(cloud)).toBe(origin))
