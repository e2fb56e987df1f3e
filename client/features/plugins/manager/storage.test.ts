/*
 * Tests DaemonPluginStorage against an in-memory service, through a bridge whose requests are
 * spied on and whose change event the test fires by hand. Service.asked records the requests that
 * got through, which shows what was answered from memory. Writing straight into service.values or
 * service.installs plays another client, which the storage learns of only through announce or
 * invalidate.
 */
import { manifestOf, pluginStorageInMemory, themeBundle } from '@zarvo/plugin-sdk/testing'
import { expect, test, vi } from 'vitest'
import { DaemonPluginStorage } from './storage.ts'

function open() {
  const service = pluginStorageInMemory()
  let announce = () => {}
  const bridge = {
    request: vi.fn(service.request),
    subscribe: vi.fn((listener: (event: { type: 'changed' }) => void) => {
      announce = () => listener({ type: 'changed' })
      return () => (announce = () => {})
    }),
  }
  const storage = new DaemonPluginStorage(bridge)
  // Wrapped, because subscribing replaces the variable later: handing out its present value would
  // give the test the empty function for good.
  return { service, bridge, storage, announce: () => announce() }
}

const idsOf = async (storage: DaemonPluginStorage) =>
  (await storage.list()).map((install) =>
    'bundle' in install ? install.bundle.manifest.id : install.id,
  )

test('a value is asked for once, until another client changes something', async () => {
  const { service, storage, announce } = open()
  const changed = vi.fn()
  const leave = storage.subscribe(changed)
  const get = () => storage.get('acme.notes', 'draft')
  // Both reads start before the first is answered, so they share one request.
  expect(await Promise.all([get(), get()])).toEqual([null, null])
  await storage.set('acme.notes', 'draft', { text: 'mine' })
  const draft = (await get()) as { text: string }
  // Readers get copies, so this must not reach the value kept in the storage.
  draft.text = 'changed by its reader'
  expect(await get()).toEqual({ text: 'mine' })
  // The reads after the write asked nothing, since set remembers what it saved.
  expect(service.asked.map(({ method }) => method)).toEqual(['get', 'set'])

  service.values.set('acme.notes draft', 'theirs')
  announce()
  expect(changed).toHaveBeenCalledOnce()
  expect(await get()).toBe('theirs')
  // With the last listener gone the storage also leaves the bridge, so the next announce reaches
  // nobody.
  leave()
  announce()
  expect(changed).toHaveBeenCalledOnce()
})

test('what another client saves meanwhile is not hidden by the window’s own write', async () => {
  const { service, bridge, storage, announce } = open()
  // The storage follows the bridge only while it has a listener; without this one the announcement
  // below would be lost.
  storage.subscribe(() => {})
  // The other client's change arrives before the write resolves. The storage then forgets the
  // value instead of remembering 'mine', and the next get asks again.
  bridge.request.mockImplementationOnce(async (request) => {
    await service.request(request)
    service.values.set('acme.notes draft', 'theirs')
    announce()
  })
  await storage.set('acme.notes', 'draft', 'mine')
  expect(await storage.get('acme.notes', 'draft')).toBe('theirs')
})

test('a failure is not kept, and holds up no later write', async () => {
  const { bridge, storage } = open()
  bridge.request.mockRejectedValueOnce(new Error('away'))
  await expect(storage.get('acme.notes', 'a')).rejects.toThrow('away')
  expect(await storage.get('acme.notes', 'a')).toBeNull()
  // The first of the two queued writes takes this failure; the second still runs and leaves 2.
  bridge.request.mockRejectedValueOnce(new Error('away'))
  const writes = [storage.set('acme.notes', 'a', 1), storage.set('acme.notes', 'a', 2)]
  await Promise.allSettled(writes)
  expect(await storage.get('acme.notes', 'a')).toBe(2)
})

test('only the application’s own plugins keep values of any size', async () => {
  const { service, storage } = open()
  const large = 'a'.repeat(262_143)
  await expect(storage.set('acme.notes', 'a', large)).rejects.toThrow('size limit')
  // The size is checked before anything is sent.
  expect(service.asked).toEqual([])
  await storage.set('acme.notes', 'a', large, true)
  expect(service.asked[0]).toMatchObject({ unbounded: true })
})

test('what another client installed in place of a plugin is read anew', async () => {
  const { service, storage } = open()
  const install = (version: string, enabled: boolean) =>
    service.installs.set('acme.notes', {
      bundle: { manifest: manifestOf({ version }), files: { 'main.js': 'a' } },
      enabled,
    })
  const read = async () => {
    // Without this, list would answer from what it read before.
    storage.invalidate()
    return (await storage.list())[0]
  }
  install('1.0.0', false)
  await read()
  install('1.0.0', true)
  expect(await read()).toMatchObject({ bundle: { manifest: { version: '1.0.0' } }, enabled: true })
  // The id is that of a bundle already checked, but the content differs, so it is checked anew and
  // fails.
  install('1.0', true)
  expect(await read()).toMatchObject({ problem: expect.stringMatching(/^Invalid plugin identity/) })
})

test('one damaged install hides no other', async () => {
  const { service, storage } = open()
  service.installs.set('acme.themes', { bundle: themeBundle(), enabled: true })
  service.installs.set('acme.old', {
    bundle: { manifest: { ...manifestOf(), id: 'acme.old', name: ' ', apiVersion: 0 }, files: {} },
    enabled: true,
  })
  // This id is not accepted as a plugin identity, so the record is logged and dropped, whereas
  // acme.old stays listed and can be removed.
  service.installs.set('', { bundle: { manifest: { id: 'nobody' } }, enabled: true })
  const log = vi.spyOn(console, 'error').mockReturnValue()
  expect(await storage.list()).toMatchObject([
    { enabled: true },
    {
      id: 'acme.old',
      name: 'acme.old',
      problem: expect.stringMatching(/^Invalid plugin identity/),
    },
  ])
  expect(log).toHaveBeenCalledOnce()
  log.mockRestore()

  await storage.put({ bundle: themeBundle('acme.more'), enabled: false })
  await storage.put({ bundle: themeBundle('acme.themes'), enabled: false })
  await storage.remove('acme.old')
  // A put drops the old entry and appends the new one, so acme.themes moves behind acme.more.
  expect(await idsOf(storage)).toEqual(['acme.more', 'acme.themes'])
  // The puts and the removal changed the list in memory, so the first read was the only one.
  expect(service.asked.filter(({ method }) => method === 'list')).toHaveLength(1)
})
