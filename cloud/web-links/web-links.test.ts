import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import {
  createServer,
  type IncomingHttpHeaders,
  type RequestListener,
  type Server,
} from 'node:http'
import { createServer as createSecureServer } from 'node:https'
import { isIP } from 'node:net'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { listen } from '@zarvo/basics/node/port'
import { validateWebLinkPreview } from '@zarvo/contracts/daemon/content/web-links'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { Previews } from './index.ts'
import { internet, type Network } from './network.ts'
import { isPublicAddress } from './public-addresses.ts'

interface Page {
  status?: number
  headers?: Record<string, string>
  body?: string | Buffer
}

const folder = temporaryFolder()
const PNG = Buffer.from('\x89PNG\r\n\x1a\n and a picture', 'latin1')
const html = { 'content-type': 'text/html; charset=utf-8' }

/** The web: what lies at each address, and the public address of each host. */
let pages: Record<string, Page>
let hosts: Record<string, string[]>
let asked: { url: string; headers: IncomingHttpHeaders }[]
let now: Date

const servers: Server[] = []
let network: Network

beforeAll(async () => {
  const file = (name: string) => join(folder, name)
  const subject = ['-subj', '/CN=safe.example', '-addext', 'subjectAltName=DNS:safe.example']
  const keys = ['-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:prime256v1', '-nodes']
  const files = ['-keyout', file('key'), '-out', file('certificate')]
  execFileSync('openssl', ['req', '-x509', ...keys, ...files, ...subject], { stdio: 'ignore' })
  const ca = readFileSync(file('certificate'), 'utf8')
  const respond =
    (scheme: string): RequestListener =>
    ({ url, headers }, response) => {
      const address = `${scheme}://${headers.host}${url}`
      asked.push({ url: address, headers })
      const { status = 200, headers: own = html, body = '' } = pages[address] ?? { status: 404 }
      response.writeHead(status, own).end(body)
    }
  const secure = createSecureServer({ key: readFileSync(file('key')), cert: ca }, respond('https'))
  servers.push(createServer(respond('http')), secure)
  const ports = await Promise.all(servers.map((server) => listen(server, 0, '127.0.0.1')))
  network = {
    async resolve(host) {
      const addresses = hosts[host]
      if (!addresses) throw new Error('No such host.')
      return addresses.map((address) => ({ address, family: isIP(address) }))
    },
    // Nobody answers at the first address, as happens to hosts with one of each kind.
    connect: (host, _addresses, port) =>
      internet.connect(
        host,
        ['::1', '127.0.0.1'].map((address) => ({ address, family: isIP(address) })),
        ports[port === 443 ? 1 : 0] ?? 0,
      ),
    ca,
  }
})
afterAll(() => {
  for (const server of servers) server.close()
})

beforeEach(() => {
  asked = []
  now = new Date('2027-01-01T09:00:00Z')
  hosts = { 'open.example': ['93.184.216.34'], 'safe.example': ['2606:2800:21f::1'] }
  pages = {}
})

const previews = () => new Previews(() => now, network)
const read = (url: string) => previews().read(url, 'ada')

test('a page’s head becomes a preview, read without anybody’s credentials', async () => {
  pages = {
    'http://open.example/a': {
      status: 302,
      headers: { location: 'https://ada:secret@safe.example/b' },
    },
    'https://safe.example/b': {
      headers: { ...html, 'content-encoding': 'gzip', 'set-cookie': 'a=b' },
      body: gzipSync(`<!doctype html><head><base href="/files/">
        <title>Plain</title><meta property="og:title" content=" Gardens &amp; \n more ">
        <meta name=description content="All about them"><meta property=og:site_name content=Safe>
        <link rel="apple-touch-icon" sizes=180x180 href=large.png>
        <link rel="shortcut icon" href="small.png"><meta property=og:image content="/wide.jpg">
        <body><meta property=og:image content="/not-in-the-head.png">`),
    },
    'https://safe.example/files/small.png': { body: PNG },
    'https://safe.example/wide.jpg': { body: Buffer.alloc(49_153, PNG) },
  }
  const preview = await read('http://open.example/a')
  expect(validateWebLinkPreview(preview)).toEqual({
    url: 'http://open.example/a',
    title: 'Gardens & more',
    description: 'All about them',
    provider: 'Safe',
    icon: `data:image/png;base64,${PNG.toString('base64')}`,
    readAt: now.toISOString(),
  })
  for (const { headers } of asked) {
    expect(headers).not.toHaveProperty('cookie')
    expect(headers).not.toHaveProperty('authorization')
  }
})

test('pages of other alphabets are read in theirs', async () => {
  const title = Buffer.from('<title>Caf\xe9</title>', 'latin1')
  pages = {
    'http://open.example/1': {
      headers: { 'content-type': 'text/html;charset=latin1' },
      body: title,
    },
    'http://open.example/2': {
      headers: { 'content-type': 'text/html' },
      body: Buffer.concat([Buffer.from('<meta charset="iso-8859-1">'), title]),
    },
  }
  for (const page of Object.keys(pages)) expect(await read(page)).toMatchObject({ title: 'Café' })
})

const toHost = (location: string): Page => ({ status: 301, headers: { location } })

test.each<[string, Page]>([
  ['nothing there', { status: 404 }],
  ['for members', { status: 403 }],
  ['no page', { headers: { 'content-type': 'application/pdf' }, body: '%PDF' }],
  ['without a word', { body: '<body>Hello' }],
  ['going round in circles', toHost('/')],
  ['leading inside', toHost('http://inside.example/')],
  ['leading to this computer', toHost('http://127.0.0.1/')],
  ['leading to this computer in another notation', toHost('http://0x7f.1/')],
  ['leading to this computer by its other address', toHost('http://[::ffff:127.0.0.1]/')],
  ['leading to another port', toHost('http://open.example:8080/')],
  ['leading to a file', toHost('file:///etc/passwd')],
])('%s: nothing public', async (_, page) => {
  // One private address among public ones is enough.
  hosts['inside.example'] = ['93.184.216.34', '192.168.0.1']
  pages = { 'http://open.example/': page, 'http://inside.example/': { body: '<title>Secret' } }
  expect(await read('http://open.example/')).toBeNull()
  expect(asked.filter(({ url }) => !url.startsWith('http://open.example/'))).toEqual([])
})

test('what cannot be read now is asked for again later', async () => {
  pages = {
    'http://open.example/busy': { status: 429 },
    'http://open.example/down': { status: 502 },
    'http://open.example/other-protocol': {
      status: 101,
      headers: { connection: 'upgrade', upgrade: 'other' },
    },
  }
  // The certificate is another host's.
  hosts['other.example'] = ['93.184.216.34']
  const addresses = [...Object.keys(pages), 'http://gone.example/', 'https://other.example/']
  for (const address of addresses)
    await expect(read(address)).rejects.toMatchObject({ status: 503 })
})

test('an account reads sixty links a minute', async () => {
  const reader = previews()
  const reads = Array.from({ length: 61 }, () => reader.read('http://open.example/', 'ada'))
  const refused = (await Promise.allSettled(reads)).filter(({ status }) => status === 'rejected')
  expect(refused).toMatchObject([{ reason: { status: 429 } }])
  expect(await reader.read('http://open.example/', 'bo')).toBeNull()
  now = new Date(now.getTime() + 60_000)
  expect(await reader.read('http://open.example/', 'ada')).toBeNull()
})

test('only addresses that hosts of the internet have are public', () => {
  const open = ['1.1.1.1', '172.32.0.1', '2606:4700:4700::1111', '64:ff9b::808:808']
  const inside = `0.0.0.0 10.1.2.3 100.64.0.1 127.0.0.1 169.254.169.254 172.31.255.255 192.0.2.1
    192.168.1.1 198.18.0.1 224.0.0.1 255.255.255.255 :: ::1 ::127.0.0.1 ::ffff:8.8.8.8 64:ff9b::a00:1
    fc00::1 fe80::1 ff02::1 2001::1 2001:db8::1 2002:7f00:1::`.split(/\s+/)
  expect(open.filter((address) => !isPublicAddress(address))).toEqual([])
  expect(inside.filter(isPublicAddress)).toEqual([])
})
