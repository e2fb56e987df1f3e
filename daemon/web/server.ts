/**
 * The local web bridge: serves the interface to ordinary browsers on this computer and carries their
 * calls. Any page of any site can send requests to this address, so each has to name the address
 * itself, calls have to come from the bridge's own pages, and they have to carry the page's token. The pages in
 * turn ask for a proof that it is still the bridge that they talk to, before they say anything after a
 * lost connection: by then any program on this computer may have its port.
 */

import { createHmac, randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { isTaken, listen } from '@zarvo/basics/node/port'
import { Refusal } from '@zarvo/basics/refusal'
import {
  MAX_TERMINAL_REQUEST_BYTES,
  TERMINAL_SOCKET_PATH,
} from '@zarvo/contracts/daemon/terminal-socket'
import { ServiceCommands } from '@zarvo/service-client/service-commands'
import { WorkspaceHostClient } from '@zarvo/service-client/workspace-host-client'
import { WebSocketServer } from 'ws'
import type { Context } from '../base/context.ts'
import { MAX_BODY_BYTES, readJsonBody } from '../base/json-body.ts'
import { openState } from '../base/state.ts'
import { LOOPBACK, ownHost, USUAL_PORT } from './address.ts'
import { pageCalls } from './calls.ts'
import { commandOf } from './command-name.ts'
import { openCredentials } from './credentials.ts'
import { closed, openPageStreams } from './page-streams.ts'
import { interfacePages } from './pages.ts'
import type { BridgeIdentity } from './succession.ts'
import { serveTerminals } from './terminal-socket.ts'

export interface WebBridge extends BridgeIdentity {
  /** Resolves when all that it started has ended or left the host, and the port is free. */
  close(): Promise<void>
}

const PROOF_PATH = '/__zarvo/proof'
const MAX_PROOF_BYTES = 1024

/** How long a bridge that ends turns away whoever still asks, in milliseconds. */
const LAST_REQUESTS = 1000

/** `lastKey` is that of the bridge in whose place this one starts. */
export async function startWebBridge(
  context: Context,
  firstPort: number,
  lastKey?: string,
): Promise<WebBridge> {
  const { programs, environment, log } = context.system
  const appRoot = resolve(programs, '../..')
  const credentials = context.use(openCredentials)
  const server = createServer()
  // A browser closes what it no longer needs. If the bridge did, a call that goes out at that very
  // moment would be lost, and not every browser sends it again.
  server.keepAliveTimeout = 0
  const port = await listenFrom(server, firstPort, commandOf(environment))
  const name = ownHost(context.use(openState), port)
  const hosts = [name, LOOPBACK, 'localhost'].map((host) => `${host}:${port}`)

  // A successor at the same address goes on with the browsers of the bridge before, whose pages it
  // shuts out until they are loaded anew. Where somebody else has that address by now, they would lead
  // there.
  const isSuccessor = lastKey !== undefined && port === firstPort
  const key = isSuccessor ? lastKey : randomBytes(32).toString('hex')
  credentials.end('link', 'token')
  if (!isSuccessor) credentials.end('cookie')

  const program = { appRoot, executable: process.execPath, environment }
  const commands = new ServiceCommands(program)
  const host = new WorkspaceHostClient(program, {
    appRoot,
    parentOrigin: `http://${name}:${port}`,
    project: environment.ZARVO_PROJECT_DIR || environment.ZARVO_EXAMPLE_DIR || undefined,
  })
  const streams = openPageStreams(context, host)
  const calls = pageCalls(context, { host, commands, streams })
  const files = join(appRoot, 'client/dist/ui')
  const servePage = interfacePages(files, { port, key }, credentials, environment)
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_TERMINAL_REQUEST_BYTES })

  /** Whether a request comes from one of the bridge's own pages. */
  const isOwn = ({ headers }: IncomingMessage) =>
    hosts.includes(headers.host ?? '') && headers.origin === `http://${headers.host}`

  async function call(request: IncomingMessage, response: ServerResponse) {
    const { headers } = request
    const standing = credentials.standing('token', headers['x-zarvo-token'])
    if (standing === 'expired') response.setHeader('X-Zarvo-Auth', 'expired-token')
    if (standing !== 'good' || !isOwn(request)) return refuse(response, 403)

    const [, method = ''] = /^\/__zarvo\/(\w+)$/.exec(request.url ?? '') ?? []
    if (method === 'events') return streams.open(String(headers['x-zarvo-plugin-client']), response)
    const answer = Object.hasOwn(calls, method) && calls[method]
    if (!answer) return refuse(response, 404)
    const body = await readJsonBody(request, MAX_BODY_BYTES)
    const session = parsed(headers['x-zarvo-workspace'])
    if (!body || session === undefined) return refuse(response, 400)
    const page = String(headers['x-zarvo-plugin-client'])
    const result = await answer({ argument: body.json, size: body.bytes, session, page })
    response.writeHead(200, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' })
    response.end(JSON.stringify(result))
  }

  /** Shows that this is the bridge that a page came from, which alone knows the key as well. */
  async function prove(request: IncomingMessage, response: ServerResponse) {
    const body = isOwn(request) && (await readJsonBody(request, MAX_PROOF_BYTES))
    if (!body) return refuse(response, 403)
    const proof = createHmac('sha256', key).update(String(body.json)).digest('hex')
    response
      .writeHead(200, { 'Content-Type': 'text/plain', 'Cache-Control': 'no-store' })
      .end(proof)
  }

  async function respond(request: IncomingMessage, response: ServerResponse) {
    response.setHeader('X-Content-Type-Options', 'nosniff')
    // Whoever learns the bridge's name can lead a browser to it at a port of their own, cookie included.
    response.setHeader('Referrer-Policy', 'same-origin')
    if (!hosts.includes(request.headers.host ?? '')) return refuse(response, 403)
    if (request.method === 'GET') return servePage(request, response)
    if (request.method === 'POST' && request.url === PROOF_PATH) return prove(request, response)
    if (request.method === 'POST') return call(request, response)
    refuse(response, 405)
  }

  let isEnding = false
  const open = new Set<ServerResponse>()
  server.on('request', (request, response) => {
    open.add(response)
    response.on('close', () => open.delete(response))
    if (isEnding) return turnAway(request, response)
    respond(request, response).catch((failure: unknown) => {
      log.fault(failure)
      response.destroy()
    })
  })
  server.on('upgrade', (request, socket, head) => {
    // From here on nobody else hears that a page left in the middle.
    socket.on('error', () => socket.destroy())
    if (!isOwn(request) || request.url !== TERMINAL_SOCKET_PATH) {
      // The other side may never close its half.
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n', () => socket.destroy())
      return
    }
    sockets.handleUpgrade(request, socket, head, (opened) =>
      serveTerminals(opened, host, credentials),
    )
  })

  commands.prepare()
  return {
    port,
    key,
    async close() {
      isEnding = true
      for (const socket of sockets.clients) socket.terminate()
      await Promise.all([streams.end(), host.close(), commands.close()])
      // A browser sends a request once more that was cut off, and then to whoever has the port. Those
      // that wait for a connection follow as soon as others are answered.
      const end = performance.now() + LAST_REQUESTS
      while (open.size > 0 && performance.now() < end) {
        for (const response of open) if (!response.headersSent) refuse(response, 503)
        await Promise.all([...open].map(closed))
        await pause(0)
      }
      server.close()
      server.closeAllConnections()
    },
  }
}

/** Takes the first port that is free, from the wanted one upwards. */
async function listenFrom(server: Server, first: number, command: string): Promise<number> {
  for (let port = first; port < Math.min(first + 100, 65_536); port += 1) {
    try {
      return await listen(server, port, LOOPBACK)
    } catch (failure) {
      if (!isTaken(failure)) throw failure
    }
  }
  throw new Refusal(
    `Port ${first} is not free. Choose another one: ${command} --port ${USUAL_PORT}`,
  )
}

/** Nobody is there to prove anything any more; whatever else is asked was not done. */
function turnAway({ url }: IncomingMessage, response: ServerResponse): void {
  if (url === PROOF_PATH) response.destroy()
  else refuse(response, 503)
}

function refuse(response: ServerResponse, status: number): void {
  response.writeHead(status).end()
}

/** The value of a header that holds JSON: null without one, nothing when it is none. */
function parsed(header: string | string[] | undefined): unknown {
  try {
    return JSON.parse(String(header ?? null))
  } catch {
    return undefined
  }
}
