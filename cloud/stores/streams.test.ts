/*
 * Runs a cloud over HTTP and checks which lines two accounts' devices receive as one account
 * changes. Each step makes a change and then takes the next line from the stream, so the order of
 * steps is the order of events being proved. The cloud is given a fake `listen`, which lets the
 * test decide when the stores are looked at again.
 */
import { SyncController } from '@zarvo/contracts/cloud/devices'
import { openStore } from '@zarvo/content-engine'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { type Secrets, type TestCloud, testCloud } from '../test/cloud.ts'
import { addDesk, contentServices } from '../test/content.ts'

let cloud: TestCloud
afterEach(() => cloud.remove())

/** Follows a device's events and gives the next one at each call. */
async function follow(secrets: Secrets) {
  const answer = await fetch(`${cloud.origin}/sync/events`, { headers: cloud.headersOf(secrets) })
  const reader = answer.body!.pipeThrough(new TextDecoderStream()).getReader()
  let rest = ''
  return async (): Promise<unknown> => {
    // One read may bring half a line or several, so text gathers until a line break is there: from
    // 'a\nb' this call takes a and leaves b for the next.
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
  // Both streams must be open before the store is made, or its 'stores' event would go by unheard.
  const [adas, bos] = [await follow(ada), await follow(bo)]
  const { storeId } = await cloud.windowOf(ada).call(SyncController.ensurePersonalStore, undefined)
  expect(await adas()).toEqual({ type: 'stores' })

  // The local service saves in the same file and rings.
  const store = openStore(join(cloud.folder, 'stores', `${storeId}.sqlite`), contentServices)
  const { accountId } = store.identity as { accountId: string }
  addDesk(store, { accountId })
  // The store was opened with services whose `committed` does nothing, so without the bell the
  // cloud is not told of this change.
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
  // Lines come in order, so anything sent to Bo earlier would turn up here in place of his own
  // change.
  expect(await bos()).toEqual({ type: 'account' })
  await cloud.close()
  expect(await bos()).toBe('ended')
  expect(stopped).toHaveBeenCalledOnce()
})
