/**
 * Reading public web addresses without any credentials. Each host is resolved first and the
 * connection made to the very addresses that were checked, so nothing can point elsewhere in between.
 */

import type { LookupAddress } from 'node:dns'
import { lookup } from 'node:dns/promises'
import { once } from 'node:events'
import { type IncomingMessage, request as httpRequest } from 'node:http'
import { connect, isIP, type Socket } from 'node:net'
import type { Readable } from 'node:stream'
import { connect as connectSecurely } from 'node:tls'
import { createBrotliDecompress, createUnzip } from 'node:zlib'
import { isPublicAddress } from './public-addresses.ts'

/** How names become addresses and addresses connections. Tests stand in for both. */
export interface Network {
  resolve(host: string): Promise<LookupAddress[]>
  /** Connects to the first of these addresses that answers. */
  connect(host: string, addresses: LookupAddress[], port: number): Socket
  /** Who vouches for hosts, when it is not the usual authorities. */
  ca?: string
}

export const internet: Network = {
  resolve: (host) => lookup(host, { all: true }),
  connect: (host, addresses, port) =>
    connect({
      host,
      port,
      autoSelectFamily: true,
      // On a slow line or a busy computer a quarter of a second, the default, gives up good addresses.
      autoSelectFamilyAttemptTimeout: 1500,
      lookup: (_host, _options, settle) => settle(null, addresses),
    }),
}

export interface WebFile {
  /** Where the last redirect led. */
  url: string
  /** The media type and what follows it, in lower case. */
  type: string
  bytes: Buffer
  /** There was more than was asked for. */
  cut: boolean
}

/** The address yields nothing public, and will not later. */
export class NothingPublic extends Error {}

/** Nobody can tell now; later somebody may. */
export class CannotTell extends Error {}

const REDIRECTS = 5
const PORTS: Record<string, number> = { 'http:': 80, 'https:': 443 }

interface Limits {
  /** Reads no further than this. */
  bytes: number
  accept: string
  signal: AbortSignal
}

/** Gets what lies at an address; fails with one of the two errors above. */
export async function readPublic(network: Network, url: string, limits: Limits): Promise<WebFile> {
  let next = new URL(url)
  for (let redirects = 0; redirects <= REDIRECTS; redirects += 1) {
    const response = await ask(network, next, limits)
    const { statusCode = 0, headers } = response
    if (statusCode >= 300 && statusCode < 400 && headers.location !== undefined) {
      response.destroy()
      if (!URL.canParse(headers.location, next.href)) throw new NothingPublic()
      next = new URL(headers.location, next)
      continue
    }
    if (statusCode < 200 || statusCode >= 300) {
      response.destroy()
      const passing = statusCode === 408 || statusCode === 429 || statusCode >= 500
      throw passing ? new CannotTell() : new NothingPublic()
    }
    const type = headers['content-type']?.toLowerCase() ?? ''
    return { url: next.href, type, ...(await readBytes(response, limits)) }
  }
  throw new NothingPublic()
}

async function ask(network: Network, url: URL, limits: Limits): Promise<IncomingMessage> {
  const port = PORTS[url.protocol]
  // The URL leaves out a scheme's own port, so any that it still names is another one.
  if (port === undefined || url.port !== '') throw new NothingPublic()
  const host = url.hostname.replace(/^\[|\]$/g, '')
  const addresses = await publicAddressesOf(network, host, limits.signal)
  const socket = network.connect(host, addresses, port)
  // Encryption begins once the socket has settled on one of the addresses: it would not survive the change.
  await once(socket, 'connect', { signal: limits.signal }).catch(() => {
    socket.destroy()
    throw new CannotTell()
  })
  const request = httpRequest(url, {
    // The scheme is only a matter of the connection, which is made here.
    protocol: 'http:',
    // A page may lead on to an address with a user name in it, and gets no sign-in for that either.
    auth: null,
    signal: limits.signal,
    headers: {
      host: url.host,
      accept: limits.accept,
      'accept-encoding': 'gzip, deflate, br',
      'user-agent': 'Mozilla/5.0 (compatible; Zarvo link preview)',
    },
    createConnection() {
      if (url.protocol === 'http:') return socket
      const servername = isIP(host) ? '' : host
      const { ca } = network
      return connectSecurely({ socket, host, servername, ca, ALPNProtocols: ['http/1.1'] })
    },
  })
  return new Promise((resolve, reject) => {
    request.on('response', resolve)
    request.on('error', () => reject(new CannotTell()))
    // A server that wants to go on in another protocol ends the request without either.
    request.on('close', () => reject(new CannotTell()))
    request.end()
  })
}

async function publicAddressesOf(
  network: Network,
  host: string,
  signal: AbortSignal,
): Promise<LookupAddress[]> {
  const family = isIP(host)
  const addresses = family
    ? [{ address: host, family }]
    : await inTime(network.resolve(host), signal).catch(() => {
        throw new CannotTell()
      })
  // A host with a private address among its own is not a public one.
  if (!addresses.every(({ address }) => isPublicAddress(address))) throw new NothingPublic()
  return addresses
}

/** Waits no longer than the signal allows, for work that does not mind it. */
function inTime<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    const late = () => reject(signal.reason)
    if (signal.aborted) late()
    signal.addEventListener('abort', late, { once: true })
    work.then(resolve, reject)
  })
}

async function readBytes(response: IncomingMessage, { bytes: most }: Limits) {
  const pieces: Buffer[] = []
  let length = 0
  try {
    for await (const piece of decoded(response)) {
      pieces.push(piece)
      length += piece.length
      if (length > most) break
    }
  } catch {
    throw new CannotTell()
  } finally {
    response.destroy()
  }
  return { bytes: Buffer.concat(pieces).subarray(0, most), cut: length > most }
}

function decoded(response: IncomingMessage): Readable {
  const encoding = response.headers['content-encoding']
  if (encoding === undefined || encoding === 'identity') return response
  const decoder = encoding === 'br' ? createBrotliDecompress() : createUnzip()
  response.on('error', (failure) => decoder.destroy(failure))
  return response.pipe(decoder)
}
