/*
 * Exercises sign-up, sign-in, sessions, profiles and mailed links by sending requests to a test
 * cloud and checking its answers. The first group uses the cloud's default settings, where signing
 * up opens a session at once; the second turns embedded off, so an address has to be confirmed
 * through a mailed link first. Both share the variable cloud, which is filled anew before a test
 * and removed after it, so no accounts or used-up limits carry over. Tests move the cloud's clock
 * with pass instead of waiting, and read links out of the mails it has collected.
 */
import { DAY, MINUTE } from '@zarvo/basics/time'
import { Account } from '@zarvo/contracts/cloud/account'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { type TestCloud, testCloud } from '../test/cloud.ts'

const email = 'ada@zarvo.example'
const password = 'correct horse'

let cloud: TestCloud

/**
 * Puts the status beside the fields of the answer, so that one toEqual covers both and also
 * catches a field that should not be there.
 */
const post = async (path: string, body: object) => {
  const { status, json } = await cloud.ask('POST', path, { body })
  return { status, ...json }
}
const signIn = (given: object = {}) => post('/auth/sign-in', { email, password, ...given })
const isIn = { status: 200, session: expect.any(String) }

afterEach(async () => {
  // Faults that are logged and not answered, such as a mail that fails to leave, would otherwise
  // go unnoticed by the tests.
  expect(cloud.faults).toEqual([])
  await cloud.remove()
})

describe('on the person’s own computer', () => {
  beforeEach(async () => {
    cloud = await testCloud()
  })

  test('whoever signs up is in at once, and a taken address opens with its password alone', async () => {
    // The space and capitals are deliberate: mailboxOf trims and lowercases, so the profile shows
    // the plain address and the next sign-up finds the same account.
    const made = await post('/auth/sign-up', { email: ' Ada@Zarvo.example', password })
    const profile = { userId: expect.any(String), name: '', email }
    expect(made).toEqual({ ...isIn, profile })
    expect(await post('/auth/sign-up', { email, password })).toMatchObject({
      ...isIn,
      profile: { userId: made.profile.userId },
    })
    expect(await post('/auth/sign-up', { email, password: 'another one' })).toEqual({
      status: 400,
      failure: 'invalid-credentials',
    })
  })

  test('two who take an address at the same moment do not both get it', async () => {
    const answers = await Promise.all([
      post('/auth/sign-up', { email, password }),
      post('/auth/sign-up', { email, password: 'another one' }),
    ])
    // Either request may win, so the statuses are sorted before they are compared.
    expect(answers.map(({ status }) => status).sort()).toEqual([200, 400])
  })

  // Seven characters is one short of the minimum of 8. The last two addresses would reach a second
  // mailbox if they were put into a mail as they are, one through the comma and one through an
  // added header line; the mailbox pattern allows neither commas nor white space.
  test.each([
    [{ password: '1234567' }, 'password-too-short'],
    [{ password: 'a'.repeat(129) }, 'password-too-long'],
    [{ email: 'ada' }, 'invalid-credentials'],
    [{ email: 'ada@zarvo.example,bo@zarvo.example' }, 'invalid-credentials'],
    [{ email: 'ada@zarvo.example\r\nBcc: bo@zarvo.example' }, 'invalid-credentials'],
  ])('refuses to sign up with %j', async (given, failure) => {
    const answer = await post('/auth/sign-up', { email, password, ...given })
    expect(answer).toEqual({ status: 400, failure })
  })

  test('guesses at a password run out, those at the same moment too', async () => {
    await post('/auth/sign-up', { email, password })
    const guesses = await Promise.all(
      Array.from({ length: 12 }, (_, guess) => signIn({ password: `guess ${guess}` })),
    )
    // One caller has 10 tries a minute at one address, so 2 of the 12 are refused before their
    // password counts. After that even the right password gets 429.
    expect(guesses.filter(({ failure }) => failure === 'invalid-credentials')).toHaveLength(10)
    expect(await signIn()).toEqual({ status: 429, failure: 'rate-limited' })
    // The used-up allowance belongs to the pair of caller and address. Another address from this
    // caller, or this address from another caller, still gets a proper answer.
    expect(await signIn({ email: 'bo@zarvo.example' })).toMatchObject({ status: 400 })
    const elsewhere = { 'x-forwarded-for': 'made up, 192.0.2.1' }
    const { json } = await cloud.ask('POST', '/auth/sign-in', {
      body: { email, password },
      headers: elsewhere,
    })
    expect(json).toMatchObject({ profile: { email } })
    cloud.pass(MINUTE)
    expect(await signIn()).toMatchObject(isIn)
  })

  test('a crowd at the door is turned away at once, and holds up nobody for long', async () => {
    await post('/auth/sign-up', { email, password })
    // With 50 different addresses no pair comes near its 10 tries, and the caller stays below 60 a
    // minute. The 'unavailable' answers therefore do not come from these limits, and comparing
    // sets demands that both failures occur and no other.
    const crowd = Array.from({ length: 50 }, (_, one) => signIn({ email: `${one}@zarvo.example` }))
    const failures = (await Promise.all(crowd)).map(({ failure }) => failure)
    expect(new Set(failures)).toEqual(new Set(['invalid-credentials', 'unavailable']))
    expect(await signIn()).toMatchObject(isIn)
  })

  test('a session ends when the person signs out, and neither by absence nor by a wrong clock', async () => {
    const { session } = await cloud.person(email)
    // The steps add up: the clock stands 400 days after the start, then 7,600 days before it, then
    // 22,400 days after it.
    for (const days of [400, -8000, 30_000]) {
      cloud.pass(days * DAY)
      expect(await cloud.ask('GET', '/auth/profile', { secrets: { session } })).toMatchObject({
        status: 200,
      })
    }
    await cloud.ask('POST', '/auth/sign-out', { secrets: { session } })
    await expect(cloud.windowOf({ session }).repo(Account).find()).rejects.toMatchObject({
      status: 401,
    })
  })

  test('a profile takes a name and a small picture, and nothing that only claims to be one', async () => {
    const ada = await cloud.person(email)
    const change = async (body: object) => {
      const { status, json } = await cloud.ask('PUT', '/auth/profile', { body, secrets: ada })
      return { status, ...json }
    }
    // Gives a picture of exactly the asked size: three bytes that mark a JPEG, then zeros.
    const jpeg = (bytes: number) => {
      const content = Buffer.concat([Buffer.from([0xff, 0xd8, 0xff]), Buffer.alloc(bytes - 3)])
      return `data:image/jpeg;base64,${content.toString('base64')}`
    }
    const picture = jpeg(65_536)
    expect(await change({ name: '  Ada \n Lovelace ' })).toMatchObject({ name: 'Ada Lovelace' })
    expect(await change({ picture })).toMatchObject({ name: 'Ada Lovelace', picture })
    // 65,536 and 65,537 bytes both become 87,384 base64 characters, so this pair shows that the
    // decoded size is what counts. The second picture has JPEG bytes under a WebP label, and the
    // third is no picture at all.
    const refused = [jpeg(65_537), jpeg(9).replace('jpeg', 'webp'), 'data:text/html;base64,AAAA']
    for (const wrong of refused) {
      expect(await change({ picture: wrong })).toMatchObject({ status: 400 })
    }
    // Null takes the picture away, and profileOf then leaves the property out instead of sending
    // null.
    expect(await change({ picture: null })).not.toHaveProperty('picture')
  })
})

describe('on a cloud for many people', () => {
  beforeEach(async () => {
    cloud = await testCloud({ embedded: false, port: 0 })
  })

  const signUp = (given: object = {}) => post('/auth/sign-up', { email, password, ...given })
  // The whole answer, with no session or profile in it. Compared with toEqual, it fails as soon as
  // the cloud gives away anything more.
  const nothing = { status: 200 }
  /** Follows the link in the latest mail. */
  const follow = async (mail = cloud.mails().at(-1)) => {
    // Takes the first link in the text and cuts off the origin, since ask wants a path. The
    // default mail is looked up at the time of the call, so it is the latest one then.
    const [link = ''] = /http\S+/.exec(mail ?? '') ?? []
    return cloud.ask('GET', link.replace(cloud.origin, ''))
  }

  test('an address is confirmed by its link before it opens anything', async () => {
    expect(await signUp({ locale: 'pt-BR' })).toEqual(nothing)
    expect(await signIn()).toEqual({ status: 400, failure: 'email-not-verified' })
    // The locale given at sign-up travels in the link, which is why the page answers in
    // Portuguese.
    expect((await follow()).text).toContain('Seu endereço está confirmado')
    expect(await signIn()).toMatchObject(isIn)
    expect(await follow()).toMatchObject({ status: 404 })
  })

  test('a session lives on while it is used', async () => {
    await signUp()
    await follow()
    const { session } = await signIn()
    const profile = () => cloud.ask('GET', '/auth/profile', { secrets: { session } })
    // The two stretches make 160 days, more than the 91 that end the session below. It survives
    // because the request after the first 80 days renews it.
    for (const days of [80, 80]) {
      cloud.pass(days * DAY)
      expect(await profile()).toMatchObject({ status: 200 })
    }
    cloud.pass(91 * DAY)
    expect(await profile()).toMatchObject({ status: 401 })
  })

  test('nobody learns whether an address has an account', async () => {
    await signUp()
    await follow()
    expect(await signUp({ password: 'another one' })).toEqual(nothing)
    expect(cloud.mails().at(-1)).toContain('You already have a Zarvo account')
    const mails = cloud.mails().length
    const other = { email: 'bo@zarvo.example' }
    for (const path of ['/auth/reset', '/auth/verify-mail']) {
      expect(await post(path, other)).toEqual(nothing)
    }
    // An unknown address and a wrong password must give the same answer, in status and in failure.
    expect(await signIn(other)).toEqual(await signIn({ password: 'another one' }))
    expect(cloud.mails()).toHaveLength(mails)
  })

  test('a password chosen for somebody else’s address opens nothing', async () => {
    await signUp({ password: 'of a stranger' })
    // Kept because follow would otherwise take the newest mail. The second sign-up has to end this
    // earlier link, or opening it would confirm the address with the stranger's password.
    const strangers = cloud.mails().at(-1)
    cloud.pass(1000)
    await signUp()
    expect(await follow(strangers)).toMatchObject({ status: 404 })
    await follow()
    expect(await signIn({ password: 'of a stranger' })).toMatchObject({ status: 400 })
    expect(await signIn()).toMatchObject(isIn)
  })

  test('a mailed link sets a new password once, within an hour, and signs out everywhere', async () => {
    await signUp()
    await follow()
    const { session } = await signIn()
    await post('/auth/reset', { email })
    // Opening the page just looks the link up; it is used when a password is set. The form carries
    // the secret on in a field, from which the next line reads it.
    const { text } = await follow()
    const token = /name="token" value="([^"]+)"/.exec(text)?.[1] ?? ''
    const send = async (next: string) => {
      const body = new URLSearchParams({ token, password: next })
      return cloud.ask('POST', '/auth/password', { body, headers: { origin: cloud.origin } })
    }
    // The password is checked before the link is touched, so after a refusal the same link still
    // works for the next try.
    expect((await send('short')).text).toContain('Use a password of at least 8 characters.')
    expect((await send('battery staple')).text).toContain('Your password is set')
    expect(await send('a third one')).toMatchObject({ status: 404 })
    expect(await signIn({ password: 'battery staple' })).toMatchObject(isIn)
    expect(await signIn()).toMatchObject({ status: 400 })
    expect(await cloud.ask('GET', '/auth/profile', { secrets: { session } })).toMatchObject({
      status: 401,
    })

    cloud.pass(MINUTE)
    await post('/auth/reset', { email })
    // Exactly the link's life of an hour. It has to expire later than now to work, so at this very
    // moment it is already over.
    cloud.pass(60 * MINUTE)
    expect(await follow()).toMatchObject({ status: 404 })
  })

  test('who asks for too many mails waits for a minute, and nobody else does', async () => {
    const reset = async (caller: string) => {
      const headers = { 'x-forwarded-for': caller }
      return (await cloud.ask('POST', '/auth/reset', { body: { email }, headers })).status
    }
    const asked: number[] = []
    for (let mail = 0; mail < 9; mail += 1) asked.push(await reset('192.0.2.1'))
    // Three mails a minute go to one address for one caller, so the other 6 of the 9 are refused.
    // Nobody has signed up here: requests are counted before the account is looked up.
    expect(asked).toEqual([200, 200, 200, ...Array(6).fill(429)])
    // The address allows 6 a minute from all callers together. The refused requests did not count
    // towards it, so this is the fourth; had they counted, all 6 would be gone.
    expect(await reset('192.0.2.2')).toBe(200)
    cloud.pass(MINUTE)
    expect(await reset('192.0.2.1')).toBe(200)
  })
})
