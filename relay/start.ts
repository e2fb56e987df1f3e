/** Takes the sockets of environments and devices, and what the cloud has to tell. */

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { text } from 'node:stream/consumers'
import { fieldsOf } from '@zarvo/basics/json'
import { consoleLog, type Log } from '@zarvo/basics/log'
import { listen, listenOnKeptPort } from '@zarvo/basics/node/port'
import { RELAY_CLOSE, RELAY_LIMITS, RELAY_ROUTES } from '@zarvo/contracts/relay'
import { readTicket, type TicketUse } from '@zarvo/contracts/relay/tickets'
import { type WebSocket, WebSocketServer } from 'ws'
import { proveKey } from './challenge.ts'
import { Environment } from './environment.ts'
import { openPresence } from './presence.ts'

export interface RelayOptions {
  /** What the cloud signs tickets with. */
  secret: string
  /** The origin of the cloud, which hears who is connected; nothing while it is away. */
  cloud: () => string | undefined
  /** Without one, a port is drawn at the first start and kept in this file. */
  port?: number
  portFile?: string
  host?: string
  now?: () => number
  log?: Log
}

export interface Relay {
  port: number
  close(): Promise<void>
}

/** A socket that said nothing for so long is dead: both sides give signs of life. */
const LONGEST_SILENCE = 3 * RELAY_LIMITS.heartbeatMs

/** The largest request of the cloud. */
const MAX_BODY = 10_000

export async function startRelay(options: RelayOptions): Promise<Relay> {
  const { secret, cloud, port = 0, portFile, host, now = Date.now, log = consoleLog } = options
  const environments = new Map<string, Environment>()
  const presence = openPresence({ secret, cloud, now, online: () => [...environments.keys()] })
  /** The tickets that were used, and until when they would be good. */
  const used = new Map<string, number>()
  const heard = new Map<WebSocket, number>()

  function take<Use extends TicketUse>(use: Use, environmentId: string, token: unknown) {
    const ticket = readTicket(use, token, secret, now())
    if (!ticket || used.has(ticket.nonce)) return undefined
    if (!('environmentId' in ticket) || ticket.environmentId !== environmentId) return undefined
    used.set(ticket.nonce, ticket.until)
    return ticket
  }

  async function connect(socket: WebSocket, environmentId: string, token: unknown) {
    const ticket = take('connect', environmentId, token)
    if (!ticket || !(await proveKey(socket, environmentId, ticket.key))) {
      return socket.close(RELAY_CLOSE.unauthorized)
    }
    environments.get(environmentId)?.end(RELAY_CLOSE.replaced)
    const environment = new Environment(socket)
    environments.set(environmentId, environment)
    presence.tell(environmentId, true)
    socket.on('close', () => {
      environment.end(RELAY_CLOSE.offline)
      if (environments.get(environmentId) !== environment) return
      environments.delete(environmentId)
      presence.tell(environmentId, false)
    })
  }

  function open(socket: WebSocket, environmentId: string, token: unknown) {
    if (!take('channel', environmentId, token)) return socket.close(RELAY_CLOSE.unauthorized)
    const environment = environments.get(environmentId)
    if (environment) environment.open(socket)
    else socket.close(RELAY_CLOSE.offline)
  }

  /** A refused upgrade would tell a page no code, so every socket is taken and then closed. */
  function welcome(socket: WebSocket, request: IncomingMessage) {
    const { route, environmentId, query } = placeOf(request)
    const token = query.get('ticket')
    heard.set(socket, now())
    const listen = () => void heard.set(socket, now())
    socket.on('message', listen).on('close', () => heard.delete(socket))
    // A broken frame is followed by the end of its socket.
    socket.on('error', () => undefined)
    if (route === 'connect') connect(socket, environmentId, token).catch(log.fault)
    else if (route === 'channel') open(socket, environmentId, token)
    else socket.close(RELAY_CLOSE.invalid)
  }

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const { route, environmentId } = placeOf(request)
    const isControl = request.method === 'POST' && route === 'control'
    if (!isControl || !(Number(request.headers['content-length']) <= MAX_BODY)) {
      return response.writeHead(404, { connection: 'close' }).end()
    }
    const control = take('control', environmentId, tokenIn(await text(request)))
    if (!control) return response.writeHead(403).end()
    const environment = environments.get(environmentId)
    if (control.news === 'revoked') environment?.end(RELAY_CLOSE.revoked)
    else environment?.tell(control.news)
    response.writeHead(204).end()
  }

  const server = createServer((request, response) => {
    answer(request, response).catch((failure: unknown) => {
      log.fault(failure)
      response.destroy()
    })
  })
  const sockets = new WebSocketServer({
    server,
    maxPayload: RELAY_LIMITS.frameBytes,
    perMessageDeflate: false,
  }).on('connection', welcome)
  // The server behind it reports what fails.
  sockets.on('error', () => undefined)
  const present = await (portFile === undefined
    ? listen(server, port, host)
    : listenOnKeptPort(server, portFile, host))

  const rounds = setInterval(() => {
    const time = now()
    for (const [nonce, until] of used) if (until < time) used.delete(nonce)
    for (const [socket, last] of heard) if (last < time - LONGEST_SILENCE) socket.terminate()
  }, RELAY_LIMITS.heartbeatMs)

  return {
    port: present,
    async close() {
      clearInterval(rounds)
      presence.close()
      for (const socket of sockets.clients) socket.terminate()
      sockets.close()
      server.closeAllConnections()
      await new Promise((resolve) => server.close(resolve))
    },
  }
}

const PLACE = /^\/environments\/([^/]+)\/(connect|channel|control)$/

/** Which route of an environment a request names; none for anything else. */
function placeOf({ url = '/' }: IncomingMessage) {
  // Anybody can ask for anything, also for what is no address.
  const [path = '', query] = url.split('?', 2)
  const [, environmentId = '', route = ''] = PLACE.exec(path) ?? []
  return {
    environmentId,
    query: new URLSearchParams(query),
    route: route as keyof typeof RELAY_ROUTES | '',
  }
}

function tokenIn(body: string): unknown {
  try {
    return fieldsOf(JSON.parse(body)).token
  } catch {
    return undefined
  }
}
