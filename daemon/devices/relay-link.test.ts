import { once } from 'node:events'
import type { AddressInfo } from 'node:net'
import { linkMessage } from '@zarvo/contracts/relay/link'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocketServer } from 'ws'
import { Wire } from '../../tests/channels/wire.ts'
import { RelayLink } from './relay-link.ts'

let wire: Wire
let relay: WebSocketServer

beforeEach(async () => {
  wire = new Wire({})
  relay = new WebSocketServer({ port: 0, host: '127.0.0.1' })
  await once(relay, 'listening')
})
afterEach(() => {
  relay.close()
  wire.remove()
})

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
    socket.send('challenge')
  })
  const addresses = ['nowhere', `http://127.0.0.1:${(relay.address() as AddressInfo).port}`]
  const hear = vi.fn()
  const link = new RelayLink({
    key: { ...wire.environment, signEnrolment: async () => '' },
    cloud: (async () => ({ relay: addresses.shift(), ticket: '' })) as never,
    channels: wire.channels,
    changed: () => undefined,
    hear,
    expelled: () => undefined,
  })
  await vi.waitFor(() => expect(hear).toHaveBeenCalled())
  link.close()
})
