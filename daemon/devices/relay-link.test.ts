/*
 * Runs a RelayLink against a local WebSocket server that plays a misbehaving relay. Each test sets
 * the server's behaviour first and then calls connect, because a link starts connecting as soon as
 * it is constructed.
 */
import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { linkMessage } from '@zarvo/contracts/relay/link'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import { Wire } from '../../tests/channels/wire.ts'
import { RelayLink } from './relay-link.ts'

let wire: Wire
let relay: WebSocketServer

beforeEach(async () => {
  wire = new Wire({})
  // Port 0 lets the system choose a free port, which address() can read only once the server
  // listens.
  relay = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(relay, 'listening')
})
afterEach(() => {
  relay.close()
  wire.remove()
})

interface Relayed {
  addresses: string[]
  hear?: () => void
}

function connect({ addresses, hear = () => undefined }: Relayed) {
  // Each request for a ticket takes the next address from the list, so a second address serves the
  // second attempt.
  const link = new RelayLink({
    key: { ...wire.environment, signEnrolment: async () => '' },
    cloud: (async () => ({ relay: addresses.shift(), ticket: '' })) as never,
    channels: wire.channels,
    changed: () => undefined,
    hear,
    expelled: () => undefined,
  })
  onTestFinished(() => link.close())
}

const address = () => `http://127.0.0.1:${(relay.address() as AddressInfo).port}`

test('neither a relay nor what is no address of one takes the service down', async () => {
  relay.on('connection', (socket) => {
    socket.on('message', () => {
      const id = 'c'.repeat(16)
      for (const kind of ['open', 'data', 'credit', 'close'] as const) {
        socket.send(linkMessage(kind, id, Buffer.from('?')))
        socket.send(linkMessage(kind, id))
      }
      socket.send(Buffer.of(9))
      socket.send('{')
    })
    // The link takes the first text as its challenge; its signed reply sets off the malformed
    // messages above.
    socket.send('challenge')
  })
  const hear = vi.fn()
  connect({ addresses: ['nowhere', address()], hear })
  await vi.waitFor(() => expect(hear).toHaveBeenCalled())
})

test('a relay that opens channels without end is left', async () => {
  const left = new Promise((resolve) => {
    relay.on('connection', (socket) => {
      // The ids differ, so it is their number that must exceed RELAY_LIMITS.channels; below it the
      // socket stays open and the test times out.
      for (let at = 0; at < 100; at += 1) {
        socket.send(linkMessage('open', String(at).padStart(16)))
      }
      socket.on('close', resolve)
    })
  })
  connect({ addresses: [address()] })
  await left
})
