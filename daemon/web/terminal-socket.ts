/**
 * The terminals of one page over its socket: what it sends to a terminal arrives in the order in
 * which it was sent, and what it follows ends with the socket.
 */

import { Queues } from '@zarvo/basics/queue'
import { jsonObject } from '@zarvo/basics/json'
import { isOneOf } from '@zarvo/basics/values'
import { toResult } from '@zarvo/contracts/daemon/execution-cause'
import {
  TERMINAL_SOCKET_METHODS,
  type TerminalBridgeFrame,
  type TerminalPageFrame,
} from '@zarvo/contracts/daemon/terminal-socket'
import type { TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import type { WorkspaceHost } from '@zarvo/service-client/workspace-host'
import type { WebSocket } from 'ws'
import type { Credentials } from './credentials.ts'

/** How long a socket may stay silent before it proves itself, in milliseconds. */
const CONNECT_PATIENCE = 10_000

export function serveTerminals(
  socket: WebSocket,
  { terminals }: WorkspaceHost,
  credentials: Credentials,
): void {
  const order = new Queues()
  const followed = new Map<string, TerminalSubscription>()
  let connection: (TerminalPageFrame & { type: 'connect' }) | undefined

  const send = (frame: TerminalBridgeFrame) => socket.send(JSON.stringify(frame))
  const late = setTimeout(() => socket.terminate(), CONNECT_PATIENCE)

  function connect(frame: TerminalPageFrame & { type: 'connect' }) {
    clearTimeout(late)
    const standing = credentials.standing('token', frame.token)
    if (standing === 'good') {
      connection = frame
      return send({ type: 'ready' })
    }
    const expired = standing === 'expired' && { expiredToken: true as const }
    send({ type: 'error', error: 'The local bridge does not know this page.', ...expired })
    socket.close()
  }

  async function request({ requestId, method, argument }: TerminalPageFrame & { type: 'request' }) {
    const session = connection?.workspace
    const subscription = isSubscription(argument) ? argument : { id: '', subscriptionId: '' }
    const { subscriptionId } = subscription
    const result = await order.run(subscriptionId, () =>
      toResult(async () => {
        if (method !== 'terminalSubscribe') {
          const answer = await terminals.command(method, argument, session)
          // One that could not be detached is tried again when the socket ends.
          if (method === 'terminalDetach') followed.delete(subscriptionId)
          return answer
        }
        await terminals.subscribe(argument, (event) => send({ type: 'event', event }), session)
        followed.set(subscriptionId, subscription)
        // The page may have left meanwhile, and nobody else would end it.
        if (socket.readyState !== socket.OPEN) await terminals.detach(subscription)
      }),
    )
    send({ type: 'result', requestId, result })
  }

  socket.on('message', (data, isBinary) => {
    const frame = isBinary ? undefined : pageFrame(String(data))
    if (frame?.type === 'connect' && !connection) connect(frame)
    else if (frame?.type === 'request' && connection) void request(frame)
    else socket.terminate()
  })
  socket.on('error', () => socket.terminate())
  socket.on('close', () => {
    clearTimeout(late)
    for (const subscription of followed.values()) void terminals.detach(subscription)
  })
}

/** What a page sent, or nothing when it is no frame. */
function pageFrame(text: string): TerminalPageFrame | undefined {
  let frame: unknown
  try {
    frame = JSON.parse(text)
  } catch {
    return undefined
  }
  if (!jsonObject(frame)) return undefined
  const known =
    (frame.type === 'connect' && typeof frame.token === 'string') ||
    (frame.type === 'request' &&
      Number.isSafeInteger(frame.requestId) &&
      isOneOf(TERMINAL_SOCKET_METHODS, frame.method))
  return known ? (frame as TerminalPageFrame) : undefined
}

function isSubscription(value: unknown): value is TerminalSubscription {
  return jsonObject(value) && typeof value.subscriptionId === 'string'
}
