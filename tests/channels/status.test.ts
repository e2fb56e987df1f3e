/*
 * Checks that a channel's status is read once, kept up to date by events and read again after a
 * reconnection. The handlers share asked and phase: each answer raises the count, and the test
 * sets the phase that the next one reports.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { relayChannel } from '../../client/modules/relay-channel/index.ts'
import { Wire } from './wire.ts'

let wire: Wire
afterEach(() => wire.remove())

const update = (phase: string) => ({ phase, channel: 'stable', version: '1' })

it('reads a server’s status once for each channel, and follows it', async () => {
  let asked = 0
  let tell: (event: unknown) => void = () => undefined
  let phase = 'current'
  // The first answer says protocol 5, which is ok; later ones say 6, which makes the client
  // outdated at the end.
  const status = () => ({ protocol: asked > 1 ? 6 : 5, update: update(phase) })
  wire = new Wire({
    status: { act: () => (asked += 1) && status() },
    'status.events': {
      subscribe(_params, _device, send) {
        tell = send
        return { reply: (asked += 1) && status(), stop: () => undefined }
      },
    },
    'server.update.apply': { act: () => ({ applied: true }) },
  })
  const channel = wire.connect()
  await channel.ready()
  const heard: [unknown, boolean][] = []
  relayChannel.watchStatus(channel, (now, isFresh) => heard.push([now.update, isFresh]))
  const read = [relayChannel.compatibility(channel), relayChannel.compatibility(channel)]
  expect(await Promise.all(read)).toEqual(['ok', 'ok'])
  expect(asked).toBe(1)
  // An event of another type must not reach the listener, so heard ends with two entries.
  tell({ type: 'other' })
  tell({ type: 'update', update: update('ready') })
  await vi.waitFor(() =>
    expect(heard).toEqual([
      [update('current'), true],
      [update('ready'), false],
    ]),
  )
  expect(await relayChannel.serverUpdate(channel)).toEqual(update('ready'))

  const changed = vi.fn()
  const updates = relayChannel.createServerUpdates({ changed, compatibility: () => undefined })
  updates.watch('server', channel)
  await updates.apply('server', channel, 'instance')
  expect(updates.restartedAt('server')).toBeDefined()
  phase = 'updating'
  // Cutting the line forces a new reading. The restart stays noted while the phase is updating and
  // is forgotten once it is current.
  wire.cut()
  await vi.waitFor(() => expect(updates.update('server')).toEqual(update('updating')))
  expect(updates.restartedAt('server')).toBeDefined()
  phase = 'current'
  wire.cut()
  await vi.waitFor(() => expect(updates.restartedAt('server')).toBeUndefined())
  expect(await relayChannel.compatibility(channel)).toBe('client-outdated')
  channel.close()
  expect(await relayChannel.serverStatus(channel)).toBeUndefined()
})
