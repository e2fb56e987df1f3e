/** The HTTP server of the cloud: reading requests, the routes' answers, and what no answer may tell. */

import type {
  IncomingHttpHeaders,
  IncomingMessage,
  RequestListener,
  ServerResponse,
} from 'node:http'
import { promisify } from 'node:util'
import { gunzip } from 'node:zlib'
import type { Log } from '@zarvo/basics/log'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import { CallRefusal } from '../base/refusal.ts'
import type { OriginCheck } from './origin-check.ts'

const unpack = promisify(gunzip)

/** Enough for a picture or a full record of preferences. */
const MAX_BODY_BYTES = 1024 * 1024

export interface Exchange {
  method: string
  url: URL
  headers: IncomingHttpHeaders
  /** The network address that the request came from. */
  sender: string
  body: string
  /** For answers that go on; they answer `streaming`. */
  response: ServerResponse
}

/** A request whose body is only read once the route knows who asks. */
export interface LargeExchange extends Omit<Exchange, 'body'> {
  /** Fails for a body of more bytes, however small they were packed. */
  read(limit: number): Promise<Buffer>
}

export type Answer =
  | { status?: number; json?: unknown }
  | { status?: number; bytes: Uint8Array; headers: Record<string, string> }
  | { status?: number; page: string; policy: string }
  | { redirect: string }
  | 'streaming'

export type Respond = (exchange: Exchange) => Answer | Promise<Answer>

/** By method and path; a path alone that ends in a slash takes all that lies below it. */
export type Routes = Record<string, Respond | LargeRoute>

export interface LargeRoute {
  large: (exchange: LargeExchange) => Promise<Answer>
}

export function requestListener(
  originCheck: OriginCheck,
  routes: Routes,
  log: Log,
): RequestListener {
  const table = new Map(Object.entries(routes))
  return (request, response) => {
    answer(request, response).catch((failure: unknown) => {
      log.fault(failure)
      response.destroy()
    })
  }

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const { method = 'GET', headers } = request
    const entry = originCheck.admit(headers)
    if (!entry) return response.writeHead(403, { connection: 'close' }).end()
    for (const [name, value] of Object.entries(entry)) response.setHeader(name, value)
    response.setHeader('cache-control', 'no-store')
    response.setHeader('x-content-type-options', 'nosniff')
    if (method === 'OPTIONS') return response.writeHead(204).end()
    const url = readAddress(request.url)
    const { pathname = '' } = url ?? {}
    const below = pathname.slice(0, pathname.indexOf('/', 1) + 1)
    const respond = table.get(`${method} ${pathname}`) ?? table.get(below) ?? notFound
    const sender = request.socket.remoteAddress ?? ''
    if (url && typeof respond === 'object') {
      const read = (limit: number) => readLarge(request, limit)
      const exchange = { method, url, headers, sender, response, read }
      return send(response, await settle(() => respond.large(exchange), log))
    }
    const body = await readBody(request, MAX_BODY_BYTES)
    if (body === undefined || !url || typeof respond === 'object') {
      return response.writeHead(400, { connection: 'close' }).end()
    }
    const exchange = { method, url, headers, sender, body: body.toString('utf8'), response }
    send(response, await settle(() => respond(exchange), log))
  }
}

function notFound(): never {
  throw new CallRefusal('There is nothing here.', 404)
}

/** The JSON that a request carries. */
export function parseBody(body: string): unknown {
  try {
    return JSON.parse(body)
  } catch {
    throw new CallRefusal('The request is no JSON.')
  }
}

/** Turns what a route throws into an answer. A fault is noted, and told in general words. */
async function settle(work: () => Answer | Promise<Answer>, log: Log): Promise<Answer> {
  try {
    return await work()
  } catch (failure) {
    if (failure instanceof SignInError) {
      return { status: statusOf(failure), json: { failure: failure.failure } }
    }
    if (failure instanceof CallRefusal) {
      const { status, message, code } = failure
      return { status, json: { message, ...(code !== undefined && { code }) } }
    }
    log.fault(failure)
    return { status: 503, json: { failure: 'unavailable' } }
  }
}

/** Says by its status whether the same request could pass later. */
function statusOf({ failure }: SignInError): number {
  if (failure === 'rate-limited') return 429
  return failure === 'unavailable' ? 503 : 400
}

function send(response: ServerResponse, answer: Answer): void {
  if (answer === 'streaming') return
  if ('redirect' in answer) {
    response.writeHead(303, { location: answer.redirect }).end()
  } else if ('page' in answer) {
    response.writeHead(answer.status ?? 200, {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy': answer.policy,
      // Forms are sent with their origin, while no other site learns of a link's secret.
      'referrer-policy': 'same-origin',
    })
    response.end(answer.page)
  } else if ('bytes' in answer) {
    response.writeHead(answer.status ?? 200, answer.headers).end(answer.bytes)
  } else if (answer.json === undefined) {
    response.writeHead(answer.status ?? 204).end()
  } else {
    response.writeHead(answer.status ?? 200, { 'content-type': 'application/json' })
    response.end(JSON.stringify(answer.json))
  }
}

/** Nothing for a path that cannot be read. */
function readAddress(path = '/'): URL | undefined {
  try {
    const url = new URL(`http://cloud${path}`)
    decodeURIComponent(url.pathname)
    return url
  } catch {
    return undefined
  }
}

/** Nothing when it is too large or its sender went away. */
async function readBody(request: IncomingMessage, limit: number): Promise<Buffer | undefined> {
  const pieces: Buffer[] = []
  let bytes = 0
  try {
    for await (const piece of request as AsyncIterable<Buffer>) {
      bytes += piece.length
      if (bytes > limit) return undefined
      pieces.push(piece)
    }
  } catch {
    return undefined
  }
  return Buffer.concat(pieces)
}

async function readLarge(request: IncomingMessage, limit: number): Promise<Buffer> {
  const sent = await readBody(request, limit)
  if (!sent) throw new CallRefusal('This is too large to be sent.', 413)
  if (request.headers['content-encoding'] !== 'gzip') return sent
  try {
    return await unpack(sent, { maxOutputLength: limit })
  } catch {
    throw new CallRefusal('This is too large to be sent.', 413)
  }
}
