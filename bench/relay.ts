// A key's way to another computer and back through the relay, against a bare socket; whether a device
// that reads nothing holds up another; and what the relay costs while many are connected and silent.
import { type ChildProcess, spawn } from 'node:child_process'
import { createPrivateKey, generateKeyPairSync, sign } from 'node:crypto'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import { listen } from '@zarvo/basics/node/port'
import { relaySocketUrl } from '@zarvo/contracts/relay'
import { signTicket } from '@zarvo/contracts/relay/tickets'
import { relayChallenge } from '@zarvo/sync-core'
import { chromiumPath } from '@zarvo/desktop-runtime/browser-process'
import { chromium } from 'playwright-core'
import { WebSocket } from 'ws'
import { connectEnvironment } from '../client/modules/relay-channel/connection.ts'
import { RelayLink } from '../daemon/devices/relay-link.ts'
import { testKey } from '../sync-core/testing.ts'
import { relayScript } from '../tests/channels/page-script.ts'
import { pressKeys } from '../tests/channels/press-keys.ts'
import { Wire } from '../tests/channels/wire.ts'
import { median } from './shared/median.ts'

/**
 * This bound and the next are quotients of two times taken on the same machine, not milliseconds:
 * 2.5 allows two and a half times what the bare socket, or the key alone, takes.
 */
const ROUND_TRIP_BOUND = 2.5
const STALLED_BOUND = 2.5
/** Of one core. */
const IDLE_BOUND = 0.1
const KEYS = 1000
const RUNS = 7
/**
 * With five devices each this makes 1,000 × 6 = 6,000 sockets, and the run fails if fewer are open
 * once all have been tried.
 */
const ENVIRONMENTS = 1000
const DEVICES = 5
const IDLE_SECONDS = 15
/** How often each socket says that it is there, in seconds. */
const HEARTBEAT = 30
const SECRET = 'shared'

/**
 * Runs through the -e option of Node. Port 0 lets the system choose a free port, and the printed
 * line is what start reads it from.
 */
const ECHO = `
const { WebSocketServer } = require('ws')
const server = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false })
server.on('connection', (socket) => socket.on('message', (data) => socket.send(data)))
server.on('listening', () => console.log('port ' + server.address().port))`

const children: ChildProcess[] = []

/** Starts a program of Node, and answers the port that it tells. */
async function start(words: string[], environment: NodeJS.ProcessEnv = {}) {
  const child = spawn(process.execPath, words, {
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  // Kept before the first wait, so that the finally block below ends the process even when a later
  // step throws.
  children.push(child)
  // Only the first piece of output is looked at, so the port must be in it; otherwise the answer
  // is NaN.
  const [text] = (await once(child.stdout, 'data')) as [Buffer]
  return { child, port: Number(/port (\d+)/.exec(String(text))?.[1]) }
}

/**
 * A function, so that each ticket gets a moment a full minute ahead of its own signing, however
 * long the run has taken.
 */
const soon = () => Date.now() + 60_000

/** What a person waits for who types: the time until each key is answered, in milliseconds. */
async function roundTrip(press: () => Promise<unknown>): Promise<number> {
  const times: number[] = []
  for (let key = 0; key < KEYS; key += 1) {
    // The next key goes out only after this one is answered, so the times never overlap.
    const started = performance.now()
    await press()
    times.push(performance.now() - started)
  }
  return median(times)
}

/** The seconds that a process has worked so far. */
function workOf({ pid }: ChildProcess): number {
  // The name of the program stands in brackets and may hold spaces, so the fields are counted from
  // behind it. There 11 and 12 are the time in user and in kernel mode, in hundredths of a second:
  // 250 and 50 make 3 seconds.
  const fields = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ')[1]?.split(' ') ?? []
  return (Number(fields[11]) + Number(fields[12])) / 100
}

/**
 * The memory that the process holds at this moment, in MB; NaN if the line is not there.
 */
function memoryOf({ pid }: ChildProcess): number {
  const [, kilobytes] = /VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8')) ?? []
  return Number(kilobytes) / 1000
}

let isFine = true
function report(what: string, value: number, bound: number, more: string) {
  console.log(`${what}: ${value.toFixed(2)}; at most ${bound} (${more})`)
  // Written as a negation so that NaN, which compares as false, fails as well.
  if (!(value <= bound)) isFine = false
}

/**
 * The near end of every request: a key comes straight back, a file is 200,000 characters long.
 */
const wire = new Wire({
  key: { act: (params) => params },
  file: { answer: async () => 'x'.repeat(200_000) },
})
/** Takes what the relay reports, and has an empty page. */
const cloud = createServer((_, response) => response.writeHead(200).end())
const cloudAddress = `http://127.0.0.1:${await listen(cloud, 0, '127.0.0.1')}`

try {
  const relay = await start(['relay/dist/main.js'], {
    ZARVO_RELAY_SECRET: SECRET,
    ZARVO_RELAY_PORT: '0',
    ZARVO_CLOUD_URL: cloudAddress,
  })
  const address = `http://127.0.0.1:${relay.port}`
  const { environmentId, publicKey } = wire.environment

  // Puts the environment of the wire on the relay. Its cloud is a function here that signs a
  // connect ticket with the same secret that the relay was started with.
  const link = new RelayLink({
    key: { ...wire.environment, signEnrolment: async () => '' },
    cloud: (async () => {
      const key = wire.environment.text
      const ticket = signTicket('connect', { environmentId, key }, SECRET, soon())
      return { relay: address, ticket }
    }) as never,
    channels: wire.channels,
    changed: () => undefined,
    hear: () => undefined,
    expelled: () => undefined,
  })
  // The devices below reach the environment over this link, so nothing is measured before it is
  // up.
  while (link.state !== 'online') await pause(10)

  const ticketFor = async () => {
    const ticket = signTicket('channel', { environmentId, device: '' }, SECRET, soon())
    return { relay: address, ticket }
  }
  /** A device with a key of its own. */
  function connect(byte: number, Socket: new (url: string) => WebSocket = WebSocket) {
    const device = testKey(byte)
    // The environment must know the fingerprint before the device connects with it.
    wire.trusted.add(device.fingerprint)
    return connectEnvironment({
      environmentId,
      environmentKey: publicKey,
      device,
      ticket: ticketFor,
      WebSocket: Socket as never,
    })
  }

  const { port } = await start(['-e', ECHO])
  const browser = await chromium.launch({ executablePath: chromiumPath() })
  const page = await browser.newPage()
  await page.exposeFunction('admit', (fingerprint: string) => void wire.trusted.add(fingerprint))
  // The page calls this by name but it runs here, so the secret does not enter the page.
  await page.exposeFunction('ticketFor', ticketFor)
  await page.goto(cloudAddress)
  // Comes after the navigation, which would throw away whatever a script had set up in the page.
  await page.evaluate(await relayScript())
  // The function is sent to the page as text and sees nothing of this module, so all that it needs
  // goes along as plain values, the key as a list of numbers.
  const pressed = await page.evaluate(pressKeys, {
    environmentId,
    environmentKey: [...publicKey],
    echo: `ws://127.0.0.1:${port}`,
    keys: KEYS,
    runs: RUNS,
  })
  await browser.close()
  const [bare, relayed] = [0, 1].map((way) => median(pressed.map((run) => run[way] ?? NaN)))
  const times = `${relayed?.toFixed(2)} ms, a bare socket ${bare?.toFixed(2)} ms`
  // Divides within each run first, so that a slow run weighs on both sides. Runs of 1 and 2, 2 and
  // 3, 4 and 12 ms give 2, 1.5 and 3, so 2, though the medians printed beside it are 2 and 3.
  const ratio = median(pressed.map(([one, other]) => other / one))
  report('a key from a page through the relay, in bare sockets', ratio, ROUND_TRIP_BOUND, times)

  const typing = connect(5)
  const press = () => typing.request('key', 'a')
  // This round is thrown away: it contains the connecting and the first, slower passes through the
  // code.
  await roundTrip(press)
  const alone = await roundTrip(press)
  // It asks for 20 MB and takes none of it.
  const stalled: WebSocket[] = []
  // The connection makes its socket itself, so a class that notes each one it makes is the way to
  // get hold of it.
  const sleeping = connect(
    6,
    class extends WebSocket {
      constructor(url: string) {
        super(url)
        stalled.push(this)
      }
    },
  )
  await sleeping.ready()
  // Nobody waits for these answers, and a rejection without a handler would end the process.
  for (let file = 0; file < 100; file += 1) sleeping.request('file').catch(() => undefined)
  await pause(20)
  // Stops the reading only now, after the connection stands and the requests had time to leave.
  // What is still to come then piles up on the way while the other device types.
  for (const socket of stalled) socket.pause()
  const beside = await roundTrip(press)
  const both = `${beside.toFixed(2)} ms, alone ${alone.toFixed(2)} ms`
  report('a key beside a device that reads nothing', beside / alone, STALLED_BOUND, both)
  sleeping.close()
  typing.close()
  link.close()

  // Read after the channels above are closed, so that the difference shows what the silent sockets
  // add.
  const before = memoryOf(relay.child)
  const { privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const { x = '', y = '' } = privateKey.export({ format: 'jwk' })
  // The public key as an uncompressed point: the byte 4, then 32 bytes each of x and y. All
  // environments share this one key and differ in their id.
  const point = [Buffer.of(4), Buffer.from(x, 'base64url'), Buffer.from(y, 'base64url')]
  const key = Buffer.concat(point).toString('base64url')
  const signer = { key: createPrivateKey(privateKey.export({ type: 'pkcs8', format: 'pem' })) }
  const sockets: WebSocket[] = []

  function open(route: 'connect' | 'channel', id: string, ticket: string) {
    const socket = new WebSocket(relaySocketUrl(address, route, id, ticket), {
      perMessageDeflate: false,
    })
    sockets.push(socket)
    return socket
  }
  async function openEnvironment() {
    const id = crypto.randomUUID()
    const ticket = signTicket('connect', { environmentId: id, key }, SECRET, soon())
    const socket = open('connect', id, ticket)
    // Listens in the same turn in which the socket is made, so the challenge cannot arrive
    // unheard.
    const [challenge] = (await once(socket, 'message')) as [Buffer]
    const signed = relayChallenge(id, Buffer.from(String(challenge), 'base64url'))
    // The signature is the bare pair of numbers, 64 bytes, instead of the DER form that Node gives
    // by default.
    socket.send(
      sign('sha256', signed, { ...signer, dsaEncoding: 'ieee-p1363' }).toString('base64url'),
    )
    // Devices follow only once the relay has replied to the signature.
    await once(socket, 'message')
    for (let device = 0; device < DEVICES; device += 1) {
      const pass = signTicket('channel', { environmentId: id, device: '' }, SECRET, soon())
      await once(open('channel', id, pass), 'open')
    }
  }
  // Twenty rounds of 50 environments, 300 sockets each, instead of 6,000 handshakes at once.
  for (let done = 0; done < ENVIRONMENTS; done += 50) {
    await Promise.all(Array.from({ length: 50 }, openEnvironment))
  }
  const connected = sockets.filter(({ readyState }) => readyState === WebSocket.OPEN).length
  const memory = `${connected} sockets, ${(memoryOf(relay.child) - before).toFixed(0)} MB`
  const work = workOf(relay.child)
  // Each says that it is there, spread over the time.
  let next = 0
  // Ten times a second 6,000 / 30 / 10 = 20 sockets speak, and next goes on where the last turn
  // stopped. Each would speak once in 30 seconds, so about half of them do within the 15 measured.
  const heartbeats = setInterval(() => {
    const count = sockets.length / HEARTBEAT / 10
    for (let sent = 0; sent < count; sent += 1) sockets[(next += 1) % sockets.length]?.send('ping')
  }, 100)
  await pause(IDLE_SECONDS * 1000)
  clearInterval(heartbeats)
  // Seconds of work by seconds on the clock: 0.9 in 15 is 0.06 of a core.
  const share = (workOf(relay.child) - work) / IDLE_SECONDS
  report('of a core while all are silent', share, IDLE_BOUND, memory)
  for (const socket of sockets) socket.terminate()
  // A relay that turned sockets away would look cheap, so a missing one fails the run.
  if (connected < ENVIRONMENTS * (1 + DEVICES)) isFine = false
} finally {
  for (const child of children) child.kill()
  cloud.close()
  wire.remove()
}
if (!isFine) process.exitCode = 1
