/*
 * Puts a client channel and an environment at the two ends of a Wire and checks what the
 * environment runs when frames are changed, lost, replayed or held back. A carry function sees a
 * frame with its direction and number and returns what is passed on in its place: an empty list
 * drops it, two entries double it. The handlers note their params in ran, so comparing ran with
 * the expected list shows gaps, repeats and wrong order at once. Later tests turn to who may
 * connect, and to signatures and keyring listings, which need no open channel.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { Keyring } from '../../daemon/devices/keyring.ts'
import { transcriptFields } from '../../sync-core/fields.ts'
import { keyringRecordSignedBy, relayChallenge, toBase64url } from '../../sync-core/index.ts'
import { testAccount, testEnvironment, testKey, testRecord } from '../../sync-core/testing.ts'
import { type Carry, Wire } from './wire.ts'

let wire: Wire
/** What the environment ran, in its order. */
let ran: unknown[]

beforeEach(() => {
  ran = []
  wire = new Wire({
    status: { act: () => ({ direct: { port: 8080 } }) },
    note: { act: (params) => ran.push(params) },
    slow: {
      // Notes the request before it pauses, so ran holds the order in which requests began. The 5
      // ms give a later note the chance to overtake, which the comparison of ran would show.
      async answer(params) {
        ran.push(params)
        await pause(5)
        return params
      },
    },
  })
})
afterEach(() => wire.remove())

/**
 * Flips the lowest bit of the last byte and keeps the length: 1, 2, 4 becomes 1, 2, 5.
 */
const flipped = (frame: Uint8Array) =>
  frame.map((byte, at) => (at === frame.length - 1 ? byte ^ 1 : byte))
const numbers = (count: number) => Array.from({ length: count }, (_, at) => at)

/** Does something to one frame of the first channel only. */
function once(change: (frame: Uint8Array) => Uint8Array[], way: 'up' | 'down'): Carry {
  // Stays set for as long as this carry is in use, so a further frame numbered 5, on a connection
  // that replaces the first, passes unchanged.
  let isDone = false
  return (frame, direction, number) => {
    if (isDone || direction !== way || number !== 5) return [frame]
    isDone = true
    return change(frame)
  }
}

/** Swaps two frames. */
function swap(way: 'up' | 'down'): Carry {
  // The first frame numbered 5 or higher is kept back and goes out behind the next one in the same
  // direction: 5 gives nothing, then 6 gives 6 and 5. Without a next frame it would never arrive,
  // so the test has to keep sending.
  let held: Uint8Array | undefined
  let isDone = false
  return (frame, direction, number) => {
    if (isDone || direction !== way || number < 5) return [frame]
    if (!held) {
      held = frame
      return []
    }
    isDone = true
    return [frame, held]
  }
}

describe('whatever the relay does to frames, each request runs once and in order', () => {
  const attempts: [string, (way: 'up' | 'down') => Carry][] = [
    ['changes one', (way) => once((frame) => [flipped(frame)], way)],
    ['cuts one short', (way) => once((frame) => [frame.slice(0, -1)], way)],
    ['lengthens one', (way) => once((frame) => [Uint8Array.of(...frame, 0)], way)],
    ['repeats one', (way) => once((frame) => [frame, frame], way)],
    ['drops one', (way) => once(() => [], way)],
    ['sends one before another', swap],
  ]
  // Six attempts in two directions make twelve cases. Each case gets a carry of its own, because
  // once and swap keep state that is used up after one run.
  const cases = attempts.flatMap(([name, carry]) =>
    (['up', 'down'] as const).map((way) => [name, way, carry(way)] as const),
  )
  it.each(cases)('%s on its way %s', async (_name, _way, carry) => {
    wire.carry = carry
    const channel = wire.connect()
    await channel.ready()
    // All 30 go out without waiting for an answer, and every third one, from 0 to 27, is slow. So
    // requests are still under way when the damaged frame comes.
    const answers = await Promise.all(
      numbers(30).map((at) => channel.request(at % 3 === 0 ? 'slow' : 'note', at)),
    )
    expect(ran).toEqual(numbers(30))
    expect(answers).toHaveLength(30)
    channel.close()
  })
})

it('loses and doubles nothing, however often the line is cut', async () => {
  // Counts frames of both directions together. The cut is put off to a microtask, so the 13th,
  // 26th or 39th frame is returned by this function before the line goes.
  let carried = 0
  wire.carry = (frame) => {
    carried += 1
    // Now before a frame arrives, now after the environment has run it and before its answer.
    if (carried % 13 === 0) queueMicrotask(() => wire.cut())
    return [frame]
  }
  const channel = wire.connect()
  // As a terminal sends what is typed: a few at a time.
  const asked: Promise<unknown>[] = []
  for (const at of numbers(200)) {
    // Keeps at most four requests unanswered: number 4 is sent only after the answer to number 0,
    // number 5 after that to number 1.
    if (at >= 4) await asked[at - 4]
    asked.push(channel.request('note', at))
  }
  await Promise.all(asked)
  expect(ran).toEqual(numbers(200))
  channel.close()
})

it('is tried again when nobody answers through it', async () => {
  // Counts the frames that come down. The first is swallowed, so the channel has to give up after
  // 100 ms and open again; the count of 2 shows that one further attempt was enough.
  let welcomes = 0
  wire.carry = (frame, direction) => {
    if (direction === 'up') return [frame]
    welcomes += 1
    return welcomes > 1 ? [frame] : []
  }
  const channel = wire.connect({ timeoutMs: 100 })
  await channel.ready()
  expect(welcomes).toBe(2)
  channel.close()
})

it('gains nothing by sending an old hello and its frames again', async () => {
  const seen: Uint8Array[] = []
  wire.carry = (frame, direction) => {
    if (direction === 'up') seen.push(frame)
    return [frame]
  }
  const channel = wire.connect()
  await channel.request('note', 'once')
  const replayed = { frames: 0, closed: 0 }
  // A second connection without a device behind it: it only counts what the environment sends and
  // keeps the code it is closed with.
  const again = wire.channels.open(
    { send: () => (replayed.frames += 1), close: (code) => (replayed.closed = code) },
    false,
  )
  again.receive(seen[0]!)
  await vi.waitFor(() => expect(replayed.frames).toBe(1))
  // The old hello is still answered, with one frame. The old request after it closes the
  // connection with 4400, and ran below shows that it was not run a second time.
  again.receive(seen[1]!)
  expect(replayed).toEqual({ frames: 1, closed: 4400 })
  // The device goes on undisturbed.
  expect(wire.closed).toEqual([])
  await channel.request('note', 'more')
  expect(ran).toEqual(['once', 'more'])
  channel.close()
})

it('delivers nothing late that it held while the device came back', async () => {
  const held: Uint8Array[] = []
  wire.carry = (frame, direction, number) => {
    // Upward frames 0 and 1 pass, which is enough to get ready and run one request. Those from
    // number 2 on are kept and never answered, so the next request times out.
    if (direction === 'down' || number < 2) return [frame]
    held.push(frame)
    return []
  }
  const before = wire.connect({ timeoutMs: 500 })
  await before.ready()
  await before.request('note', 'before')
  // Kept by reference now, because the held frame has to come in through this very socket after
  // another channel of the same device has opened.
  const [old] = wire.sockets
  await expect(before.request('note', 'held')).rejects.toMatchObject({ code: 'timeout' })
  wire.carry = (frame) => [frame]
  const after = wire.connect()
  await after.request('note', 'after')
  old?.deliver(held[0]!)
  await after.request('note', 'last')
  expect(ran).toEqual(['before', 'after', 'last'])
  expect(wire.closed).toEqual(['4409'])
  after.close()
  before.close()
})

it('keeps out who is not paired, and puts out who was unpaired', async () => {
  const stranger = testKey(5)
  await expect(wire.connect({ device: stranger }).ready()).rejects.toMatchObject({
    code: 'refused',
    cause: 'not-paired',
  })
  const channel = wire.connect()
  await channel.request('note', 1)
  // The channel is already open when its key loses trust. After check the next request has to fail
  // and must not run, so ran stays at 1.
  wire.trusted.clear()
  wire.channels.check()
  await expect(channel.request('note', 2)).rejects.toMatchObject({ cause: 'not-paired' })
  expect(ran).toEqual([1])
})

it('lets in who proves the secret of the screen, through the relay alone', async () => {
  const device = testKey(5)
  const secret = toBase64url(new Uint8Array(32).fill(7))
  const pair = { device, reconnect: false }
  wire.secret = secret
  const paired = wire.connect({ ...pair, pairingSecret: secret })
  await paired.request('note', 'in')
  paired.close()
  const other = toBase64url(new Uint8Array(32).fill(8))
  await expect(wire.connect({ ...pair, pairingSecret: other }).ready()).rejects.toMatchObject({
    cause: 'pairing-expired',
  })
  const relay = 'http://127.0.0.1'
  // The secret is the right one here, but the ticket names a relay on this machine itself, and the
  // attempt is refused just like one with a wrong secret.
  const direct = { ...pair, ticket: async () => ({ relay, ticket: '' }), pairingSecret: secret }
  await expect(wire.connect(direct).ready()).rejects.toMatchObject({ cause: 'pairing-expired' })
  expect(ran).toEqual(['in'])
})

it('is left for the computer’s own port, where the environment has one here', async () => {
  const direct = wire.connect({ direct: true })
  await direct.request('note', 1)
  // The status handler above offers port 8080. The channel moves there in its own time, so this
  // waits until the direct socket is the only one left.
  await vi.waitFor(() => {
    const urls = [...wire.sockets].map(({ url }) => url)
    expect(urls).toEqual([`ws://127.0.0.1:8080/environments/${testEnvironment}/channel`])
  })
  await direct.request('note', 2)
  wire.cut()
  await direct.request('note', 3)
  expect(ran).toEqual([1, 2, 3])
  direct.close()
})

it('gets no signature that counts for anything else', async () => {
  const { sign, publicKey } = wire.environment
  const body = toBase64url(new TextEncoder().encode('{}'))
  // What a thief would have signed, in the place of the random bytes of a challenge.
  const wanted = transcriptFields('record', new TextEncoder().encode(body))
  // The environment signs the challenge with the wanted bytes inside it. That signature must not
  // verify for the record, while the one made over the bytes themselves does, which shows that key
  // and body are not the reason.
  const signature = toBase64url(await sign(relayChallenge(testEnvironment, wanted)))
  expect(keyringRecordSignedBy({ body, signature }, publicKey)).toBe(false)
  const honest = toBase64url(await sign(wanted))
  expect(keyringRecordSignedBy({ body, signature: honest }, publicKey)).toBe(true)
})

describe('an older list of keys', () => {
  it('brings no key back that a signed removal took out', async () => {
    const phone = testKey(5)
    const own = { ...wire.environment, text: testKey(2).text, signEnrolment: async () => '' }
    const keyring = new Keyring(wire.context, own, testAccount)
    const records = [
      await keyring.begin('Server'),
      await testRecord(phone, testKey(2), { label: 'Phone' }),
    ]
    keyring.take({ records, removed: [], removals: [] })
    keyring.join(own.fingerprint)
    expect([...keyring.trusted.keys()]).toEqual([own.fingerprint, phone.fingerprint])
    const removal = await keyring.signRemoval([phone.fingerprint])
    keyring.take({ records, removed: [phone.fingerprint], removals: [removal!] })
    expect(keyring.trusted.has(phone.fingerprint)).toBe(false)
    // The same records as at first, with no removal listed: the keyring has to remember by itself
    // what it took out.
    keyring.take({ records, removed: [], removals: [] })
    expect(keyring.trusted.has(phone.fingerprint)).toBe(false)
    // Nor after a restart.
    expect(new Keyring(wire.context, own, testAccount).trusted.size).toBe(1)
  })

  it('leads no computer into a keyring that it has not asked for', async () => {
    const thief = testKey(5)
    const own = { ...wire.environment, text: testKey(2).text, signEnrolment: async () => '' }
    const member = { role: 'environment', environmentId: testEnvironment } as const
    const records = [await testRecord(thief, thief), await testRecord(testKey(2), thief, member)]
    const keyring = new Keyring(wire.context, own, testAccount)
    // The listing names this environment as a member, yet taking it changes nothing. Only the
    // second argument, true, lets the same listing make it one.
    keyring.take({ records, removed: [], removals: [] })
    expect(keyring.isMember).toBe(false)
    keyring.take({ records, removed: [], removals: [] }, true)
    expect(keyring.isMember).toBe(true)
  })
})
