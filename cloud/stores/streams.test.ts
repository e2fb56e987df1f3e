import { SyncController } from '@zarvo/contracts/cloud/devices'
import { openStore, type StoreServices } from '@zarvo/content-engine'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { type Secrets, type TestCloud, testCloud } from '../test/cloud.ts'

vi.setConfig({ testTimeout: 30_000 })

let cloud: TestCloud
afterEach(() => cloud.remove())

/** Follows a device's events and gives the next one at each call. */
async function follow(secrets: Secrets) {
  const answer = await fetch(`${cloud.origin}/sync/events`, { headers: cloud.headersOf(secrets) })
  const reader = answer.body!.pipeThrough(new TextDecoderStream()).getReader()
  let rest = ''
  return async (): Promise<unknown> => {
    while (!rest.includes('\n')) {
      const { value, done } = await reader.read()
      if (done) return 'ended'
      rest += value
    }
    const [line = '', ...later] = rest.split('\n')
    rest = later.join('\n')
    return JSON.parse(line)
  }
}

const services: StoreServices = {
  bytes: { put: () => undefined, get: () => undefined, has: () => false },
  clock: () => new Date(),
  declarations: () => ({ recordTypes: [], predicates: [] }),
  committed: () => undefined,
  fault: () => undefined,
}

test('a device hears what is saved elsewhere, what the person changes, and that it was removed', async () => {
  let bell = () => {}
  const stopped = vi.fn()
  cloud = await testCloud({
    listen(look) {
      bell = look
      return stopped
    },
  })
  const ada = await cloud.device(await cloud.person('ada@zarvo.example'))
  const bo = await cloud.device(await cloud.person('bo@zarvo.example'))
  const [adas, bos] = [await follow(ada), await follow(bo)]
  const { storeId } = await cloud.windowOf(ada).call(SyncController.ensurePersonalStore, undefined)
  expect(await adas()).toEqual({ type: 'stores' })

  // The local service saves in the same file and rings.
  const store = openStore(join(cloud.folder, 'stores', `${storeId}.sqlite`), services)
  const id = '7d1b2c70-54e9-4a5c-8d2e-0d7b4f1e9a11'
  const operation = {
    operationId: '7d1b2c70-54e9-4a5c-8d2e-0d7b4f1e9a12',
    storeId,
    revisions: { [id]: null },
    commands: [{ type: 'create-work', id, title: 'Garden' }],
  }
  const { accountId } = store.identity as { accountId: string }
  expect(store.apply(operation, { viewer: { accountId } })).toMatchObject({ status: 'saved' })
  bell()
  expect(await adas()).toEqual({ type: 'store', storeId, sequence: store.sequence })
  store.close()

  await cloud.ask('PUT', '/auth/profile', { body: { name: 'Ada' }, secrets: ada })
  expect(await adas()).toEqual({ type: 'account' })

  const { deviceId } = ada
  await cloud.windowOf(ada).call(SyncController.revokeDevice, undefined, { deviceId })
  expect([await adas(), await adas()]).toEqual([{ type: 'removed' }, 'ended'])

  // Nothing of it concerned the other account.
  await cloud.ask('PUT', '/auth/profile', { body: { name: 'Bo' }, secrets: bo })
  expect(await bos()).toEqual({ type: 'account' })
  await cloud.stop()
  expect(await bos()).toBe('ended')
  expect(stopped).toHaveBeenCalledOnce()
})
