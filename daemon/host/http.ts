/**
 * The HTTP server of the host: requests of this computer's own programs, on the loopback interface
 * and with the token that only the person's processes can read. Nothing is told to anyone else.
 */

import { createHash, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { Log } from '@zarvo/basics/log'
import { listen } from '@zarvo/basics/node/port'
import { MAX_BODY_BYTES, readJsonBody } from '../base/json-body.ts'

export interface HttpRequest {
  path: string
  /** Nothing when it was too large or no JSON. */
  body: unknown
  response: ServerResponse
  /** Aborts when the client closes the request before it is answered. */
  signal: AbortSignal
}

export interface HttpHost {
  url: string
  /** Takes no further request, and ends once those under way are answered. */
  close(): Promise<void>
}

export async function openHttpHost(
  token: string,
  respond: (request: HttpRequest) => Promise<void>,
  log: Log,
): Promise<HttpHost> {
  const allowed = credentialCheck(token)
  const open = new Set<ServerResponse>()
  const server = createServer((request, response) => {
    open.add(response)
    response.on('close', () => open.delete(response))
    // What nobody catches ends the host, with everything that runs in it.
    take(request, response).catch((failure: unknown) => {
      log.fault(failure)
      response.destroy()
    })
  })

  async function take(request: IncomingMessage, response: ServerResponse) {
    if (!allowed(request.headers.authorization)) return refuse(response, 403)
    if (request.method !== 'POST') return refuse(response, 405)
    const body = await readJsonBody(request, MAX_BODY_BYTES)
    // What was still being sent when the host began to end would hold up that end.
    if (!server.listening) return void response.destroy()
    const left = new AbortController()
    response.on('close', () => {
      if (!response.writableFinished) left.abort()
    })
    await respond({ path: request.url ?? '/', body: body?.json, response, signal: left.signal })
  }

  const port = await listen(server, 0, '127.0.0.1')
  return {
    url: `http://127.0.0.1:${port}`,
    async close() {
      server.close()
      await Promise.allSettled([...open].map((response) => once(response, 'close')))
      // What is left are connections that clients keep for requests to come.
      server.closeAllConnections()
    },
  }
}

/** Compares digests, which takes the same time whatever was sent. */
function credentialCheck(token: string) {
  const digest = (text: string) => createHash('sha256').update(text).digest()
  const expected = digest(`Bearer ${token}`)
  return (given: string | undefined) => timingSafeEqual(digest(given ?? ''), expected)
}

function refuse(response: ServerResponse, status: number) {
  response.writeHead(status).end()
}
