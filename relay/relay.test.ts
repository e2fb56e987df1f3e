/*
 * Runs a real relay on the loopback address, with a small HTTP server in the role of the cloud,
 * and talks to it through real sockets. Each test gets a fresh pair of them. Environments come in
 * through `connectServer`, which answers the relay's challenge; devices come in through `dial`
 * with a channel ticket. Both gather texts and close codes in `heard` and binary frames in
 * `frames`, and the tests wait until those lists have the expected content.
 */
import { once } from 'node:events'
import { createServer, get, type Server } from 'node:http'
import type { Socket } from 'node:net'
import { text } from 'node:stream/consumers'
import { listen } from '@zarvo/basics/node/port'
import { relayPath, relaySocketUrl } from '@zarvo/contracts/relay'
import { closeContent, linkMessage, readClose, readLinkMessage } from '@zarvo/contracts/relay/link'
import { readTicket, signTicket } from '@zarvo/contracts/relay/tickets'
import { relayChallenge } from '@zarvo/sync-core'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { testEnvironment as environmentId, testKey } from '../sync-core/testing.ts'
import { type Relay, startRelay } from './index.ts'

const SECRET = 'shared'
/**
 * Headers of a WebSocket handshake, for a request that is made by hand with `get`.
 */
const UPGRADE = {
  connection: 'upgrade',
  upgrade: 'websocket',
  'sec-websocket-version': '13',
  'sec-websocket-key': 'AAAAAAAAAAAAAAAAAAAAAA==',
}
/**
 * Its public half goes into the connect tickets, so an environment has to sign with this key to be
 * let in.
 */
const server = testKey(2)
let relay: Relay
let cloud: Server
/** What the cloud knows from the relay. */
let online: Map<string, boolean>

const soon = () => Date.now() + 60_000

beforeEach(async () => {
  // An environment that the cloud still believes to be connected; the relay's first report has to
  // clear it away.
  online = new Map([['gone', true]])
  cloud = createServer((request, response) => {
    void text(request).then((body) => {
      const report = readTicket('presence', JSON.parse(body).token, SECRET, Date.now())
      // A full report replaces all that was known, a later one just adds its changes. A token that
      // can't be read is answered with 403, and the relay then keeps its changes for another
      // round.
      if (report?.isAll) online.clear()
      for (const one of report?.changes ?? []) online.set(one.environmentId, one.online)
      response.writeHead(report ? 204 : 403).end()
    })
  })
  const origin = `http://127.0.0.1:${await listen(cloud, 0, '127.0.0.1')}`
  relay = await startRelay({ secret: SECRET, cloud: () => origin, host: '127.0.0.1' })
})
afterEach(async () => {
  // The relay goes first, so that its reports have a cloud to reach until it is closed.
  await relay.close()
  cloud.close()
})

interface Opened {
  socket: WebSocket
  /** What came, as texts, and the codes with which it closed. */
  heard: string[]
  frames: Buffer[]
}

/**
 * Listens from the start, before the socket is open, so that an early challenge or refusal is not
 * missed.
 */
function dial(route: 'connect' | 'channel', ticket: string): Opened {
  const address = `http://127.0.0.1:${relay.port}`
  const socket = new WebSocket(relaySocketUrl(address, route, environmentId, ticket))
  const opened: Opened = { socket, heard: [], frames: [] }
  socket.on('message', (data: Buffer, isBinary) => {
    if (isBinary) opened.frames.push(data)
    else opened.heard.push(data.toString())
  })
  // Without a reason just the code is left, such as "4404"; with one it reads "4000 not-paired".
  socket.on('close', (code, reason) => opened.heard.push(`${code} ${reason}`.trim()))
  return opened
}

const connectTicket = () =>
  signTicket('connect', { environmentId, key: server.text }, SECRET, soon())
const channelTicket = () => signTicket('channel', { environmentId, device: 'a' }, SECRET, soon())

/**
 * The first text is the challenge and is taken out of `heard`. The next one is either the word
 * that it is ready or a close code, so this also returns when the key is refused.
 */
async function connectServer(key = server): Promise<Opened> {
  const opened = dial('connect', connectTicket())
  await vi.waitFor(() => expect(opened.heard).toHaveLength(1))
  const challenge = Buffer.from(opened.heard.shift() ?? '', 'base64url')
  const signature = await key.sign(relayChallenge(environmentId, challenge))
  opened.socket.send(Buffer.from(signature).toString('base64url'))
  await vi.waitFor(() => expect(opened.heard).toHaveLength(1))
  return opened
}

/**
 * Compares the whole list, so a text too many fails as well as a missing one.
 */
const hears = ({ heard }: Opened, ...all: string[]) => vi.waitFor(() => expect(heard).toEqual(all))

test('nobody comes in with a wrong ticket, or without the key that it names', async () => {
  // No environment is connected yet, so the good ticket ends in 4404. That uses it up, and the
  // second try below gets 4401.
  const used = channelTicket()
  await hears(dial('channel', used), '4404')
  // Each of these is wrong in one way: signed with another secret, expired a millisecond ago, or
  // made out for another environment.
  const other = signTicket('channel', { environmentId, device: 'a' }, 'other', soon())
  const late = signTicket('channel', { environmentId, device: 'a' }, SECRET, Date.now() - 1)
  const elsewhere = signTicket('channel', { environmentId: 'b', device: 'a' }, SECRET, soon())
  for (const ticket of ['', used, other, late, elsewhere, connectTicket()]) {
    await hears(dial('channel', ticket), '4401')
  }
  await hears(dial('connect', channelTicket()), '4401')
  // The ticket names the key of `server`, but another key signs the challenge.
  await hears(await connectServer(testKey(3)), '4401')
})

test('frames pass unchanged both ways, and each end hears how the other one closes', async () => {
  const environment = await connectServer()
  const device = dial('channel', channelTicket())
  await once(device.socket, 'open')
  device.socket.send(Buffer.from('up'))
  // The relay answers a ping itself: the environment receives two frames, the opening and the
  // data, and none for the ping.
  device.socket.send('ping')
  await hears(device, 'pong')
  await vi.waitFor(() => expect(environment.frames).toHaveLength(2))
  const [open, data] = environment.frames.map((frame) => readLinkMessage(frame))
  expect([open?.kind, data?.kind, String(data?.content)]).toEqual(['open', 'data', 'up'])
  const channel = open?.channel ?? ''
  environment.socket.send(linkMessage('data', channel, Buffer.from('down')))
  await vi.waitFor(() => expect(device.frames.map(String)).toEqual(['down']))
  // The code as two bytes, high one first: 4000 is 15 × 256 + 160. The reason follows as plain
  // text.
  const refused = Buffer.concat([Buffer.of(4000 >> 8, 4000 & 0xff), Buffer.from('not-paired')])
  environment.socket.send(linkMessage('close', channel, refused))
  await hears(device, 'pong', '4000 not-paired')

  const second = dial('channel', channelTicket())
  await once(second.socket, 'open')
  second.socket.close()
  // Two frames came from the first device; the second adds its opening and its close. The
  // environment closed the first channel itself and hears no close for it.
  await vi.waitFor(() => expect(environment.frames).toHaveLength(4))
  const closed = readLinkMessage(environment.frames[3]!)
  expect([closed?.kind, readClose(closed!.content).code]).toEqual(['close', 4000])

  const third = dial('channel', channelTicket())
  await once(third.socket, 'open')
  // Drops the connection without a closing handshake; the device still learns that the environment
  // is offline.
  environment.socket.terminate()
  await hears(third, '4404')
})

test('an environment has one connection, hears the cloud’s news, and is cut off when it is removed', async () => {
  const first = await connectServer()
  // The entry "gone" has disappeared because the first report is a full one.
  await vi.waitFor(() => expect([...online]).toEqual([[environmentId, true]]))
  const second = await connectServer()
  // The newer connection of the same environment takes over, and the older one is closed as
  // replaced.
  await hears(first, '{"type":"ready"}', '4409')
  const device = dial('channel', channelTicket())
  await once(device.socket, 'open')
  async function tell(news: 'keyring' | 'revoked', secret = SECRET) {
    const token = signTicket('control', { environmentId, news }, secret, soon())
    const url = `http://127.0.0.1:${relay.port}${relayPath('control', environmentId)}`
    const response = await fetch(url, { method: 'POST', body: JSON.stringify({ token }) })
    return response.status
  }
  // News signed with another secret is refused and goes no further: the texts that `second` hears
  // below show no trace of it.
  expect(await tell('revoked', 'other')).toBe(403)
  expect(await tell('keyring')).toBe(204)
  await hears(second, '{"type":"ready"}', '{"type":"keyring"}')
  expect(await tell('revoked')).toBe(204)
  await hears(second, '{"type":"ready"}', '{"type":"keyring"}', '4403')
  // Removal is the one end whose code is passed on to devices; after others they hear 4404 and may
  // try again.
  await hears(device, '4403')
  await vi.waitFor(() => expect([...online]).toEqual([[environmentId, false]]))
})

test('so many devices come in at once, and no more', async () => {
  const environment = await connectServer()
  // Ten may come in within a second, so two of the twelve are turned away as busy.
  const devices = Array.from({ length: 12 }, () => dial('channel', channelTicket()))
  await vi.waitFor(() => expect(devices.filter(({ heard }) => heard[0] === '4429')).toHaveLength(2))
  environment.socket.close()
  // The ten that got in hear one code now that the environment has left; the two refused ones must
  // not hear a second.
  for (const device of devices) await vi.waitFor(() => expect(device.heard).toHaveLength(1))
})

test('nobody ends it for the others', async () => {
  const environment = await connectServer()
  // No address, as only a program of one's own can ask for.
  const path = '//['
  const request = get({ host: '127.0.0.1', port: relay.port, path, headers: UPGRADE })
  const [, stranger] = (await once(request, 'upgrade')) as [unknown, Socket]
  // Cuts the raw connection without a WebSocket close. The device that dials next shows that the
  // relay is still running and the environment still connected.
  stranger.destroy()
  const device = dial('channel', channelTicket())
  await vi.waitFor(() => expect(environment.frames).toHaveLength(1))
  const { channel } = readLinkMessage(environment.frames[0]!)!
  // The reason takes 400 bytes, while a WebSocket close frame has room for 123. The relay passes
  // on at most 41 characters, and the pattern below accepts a shortened reason made of whole ones.
  const close = closeContent({ code: 4000, reason: 'é'.repeat(200) })
  environment.socket.send(linkMessage('close', channel, close))
  await vi.waitFor(() => expect(device.heard).toEqual([expect.stringMatching(/^4000 é+$/)]))
})
