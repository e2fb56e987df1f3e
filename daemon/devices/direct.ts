/** Channels from this very computer, which need no relay. */

import { createServer } from 'node:http'
import { listen } from '@zarvo/basics/node/port'
import {
  DIRECT_CHANNEL_HOST,
  RELAY_CLOSE,
  RELAY_HEARTBEAT,
  RELAY_LIMITS,
  relayPath,
} from '@zarvo/contracts/relay'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Channels } from './channels.ts'

/** The interface in the application's window, under the runtime's names for its address. */
const INTERFACE = ['zarvo://app', 'https://app.zarvo']

/** The computer goes away, and comes back. */
const GOING_AWAY = 1001

export interface DirectChannels {
  port: number
  close(): void
}

export async function openDirectChannels(
  channels: Channels,
  environmentId: string,
): Promise<DirectChannels> {
  const server = createServer((_, response) => response.writeHead(404).end())
  const sockets = new WebSocketServer({
    server,
    path: relayPath('channel', environmentId),
    maxPayload: RELAY_LIMITS.frameBytes,
    perMessageDeflate: false,
    // Any page that the person has open could try.
    verifyClient: ({ origin }: { origin?: string }) =>
      origin === undefined || INTERFACE.includes(origin),
  })
  sockets.on('connection', (socket) => serve(socket, channels)).on('error', () => undefined)
  return {
    port: await listen(server, 0, DIRECT_CHANNEL_HOST),
    close() {
      for (const socket of sockets.clients) socket.close(GOING_AWAY)
      sockets.close()
      server.close()
    },
  }
}

function serve(socket: WebSocket, channels: Channels): void {
  const channel = channels.open(
    {
      send: (frame) => socket.send(frame),
      close: (code, reason) => socket.close(code, reason),
    },
    true,
  )
  socket.on('error', () => undefined)
  socket.on('close', () => channel.closed())
  socket.on('message', (data: Buffer, isBinary) => {
    if (isBinary) channel.receive(data)
    else if (data.toString() === RELAY_HEARTBEAT.ping) socket.send(RELAY_HEARTBEAT.pong)
    else channel.end(RELAY_CLOSE.invalid)
  })
}
