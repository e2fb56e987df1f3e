/*
 * Pins down the relay's addresses, the reading of an environment's messages and the life of a
 * ticket with exact values, mostly at the edges of what is accepted. The tests share nothing but
 * `id` and need no network or clock, since times are passed in as numbers.
 */
import { expect, it } from 'vitest'
import { directChannelUrl, parseDirectPort, relayPath, relaySocketUrl } from './routes.ts'
import { parseEnvironmentToClient } from './messages.ts'
import { readTicket, signTicket } from './tickets.ts'

const id = '0b5f2b9e-7c1d-4a6f-9a2e-3d4c5b6a7f80'

it('builds the addresses of the relay and of an environment', () => {
  // The slash and the percent sign are escaped, so an id cannot add a segment to the path.
  expect(relayPath('channel', 'a/b%')).toBe('/environments/a%2Fb%25/channel')
  // Only the leading 'http' is swapped for 'ws', which turns https into wss. An unescaped plus in
  // the query could be read as a space.
  expect(relaySocketUrl('https://relay.example/', 'channel', id, 'a.b+c')).toBe(
    `wss://relay.example/environments/${id}/channel?ticket=a.b%2Bc`,
  )
  expect(directChannelUrl(80, id)).toBe(`ws://127.0.0.1:80/environments/${id}/channel`)
  // 0 and 65,536 lie just outside the range; 1 and 65,535 below are its ends.
  for (const port of [0, 65_536, 80.5, '8080', undefined]) {
    expect(parseDirectPort({ direct: { port } })).toBeUndefined()
  }
  expect([1, 65_535].map((port) => parseDirectPort({ direct: { port } }))).toEqual([1, 65_535])
})

it('reads of an environment’s messages what this version understands', () => {
  const read = (message: unknown) =>
    parseEnvironmentToClient(new TextEncoder().encode(JSON.stringify(message)))
  const failure = (error: unknown) => read({ type: 'reply', id: 'a', ok: false, error })
  const refused = { code: 'refused', message: 'No.' }

  expect(read({ type: 'event', id: 'a', end: 'yes', more: 1 })).toEqual({ type: 'event', id: 'a' })
  // A null value is kept because the reader asks whether the member is present, not what it holds.
  expect(read({ type: 'reply', id: 'a', ok: true, value: null })).toHaveProperty('value', null)
  // A malformed cause is dropped, and the error itself survives.
  expect(failure({ ...refused, cause: 'Not this' })).toHaveProperty('error', refused)
  expect(failure({ ...refused, message: 'm'.repeat(600) })).toHaveProperty(
    'error.message',
    'm'.repeat(500),
  )
  for (const message of [
    { type: 'event', id: 'a'.repeat(65) },
    { type: 'event', id: '' },
    { type: 'event', id: 'a.b' },
    { type: 'request', id: 'a' },
    { type: 'reply', id: 'a', ok: 1 },
    { type: 'reply', id: 'a', ok: false, error: { code: 'timeout', message: '' } },
    [],
  ]) {
    expect(read(message), JSON.stringify(message)).toBeUndefined()
  }
})

it('takes a ticket for its use, in its time, and from who shares the secret', () => {
  const ticket = signTicket('channel', { environmentId: id, device: 'd' }, 'secret', 2000)
  const [body = '', mac] = ticket.split('.')
  // Another device under the old signature, which must no longer match.
  const other = Buffer.from(body, 'base64url').toString().replace('"d"', '"e"')
  expect(readTicket('channel', ticket, 'secret', 1000)).toMatchObject({ device: 'd', until: 2000 })
  expect([
    readTicket('connect', ticket, 'secret', 1000),
    readTicket('channel', ticket, 'secret', 3000),
    readTicket('channel', ticket, 'other', 1000),
    readTicket('channel', `${Buffer.from(other).toString('base64url')}.${mac}`, 'secret', 1000),
    readTicket('channel', '', 'secret', 1000),
    readTicket('channel', undefined, 'secret', 1000),
  ]).toEqual(Array(6).fill(undefined))
})
