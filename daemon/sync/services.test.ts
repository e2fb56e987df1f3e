/*
 * Runs two services as two computers of one person that meet in one cloud. `start` gives each
 * service three helpers: account requests go to the host that `attach` answers, content requests
 * go as JSON through the `content` command. The first service signs up and answers where its cloud
 * is, and the second gets that in its environment. A title then travels one way and back, until
 * the first device removes the second.
 */
import { randomUUID } from 'node:crypto'
import type { ContentHome, ContentResource } from '@zarvo/content-domain/resources'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import type { ContentCommand, ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import { type HostDescriptor, hostRequest } from '@zarvo/service-client/host-request'
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { buildService, type TestService, testService } from '../test/service.ts'

const services: TestService[] = []
beforeAll(buildService)
// `splice(0)` empties the list as it hands over the services, so the next test starts with none.
afterEach(() => Promise.all(services.splice(0).map((service) => service.remove())))

const person = { email: 'ada@zarvo.example', password: 'correct horse' }

function start(environment: NodeJS.ProcessEnv = {}) {
  const service = testService(environment)
  services.push(service)
  const content = async <Answer>(request: object) =>
    JSON.parse((await service.run('content', JSON.stringify(request))).output) as Answer
  return {
    async account(type: string, fields: object = {}): Promise<AccountAnswer> {
      const result = await service.attach()
      const host = (result.ok && result.value) as HostDescriptor
      return (await hostRequest(host, '/account', {
        argument: { type, ...fields },
      })) as AccountAnswer
    },
    async save(...commands: ContentCommand[]): Promise<ContentOutcome> {
      // Asked anew on each call, so no store id is remembered across a sign-in.
      const { storeId } = await content<ContentHome>({ method: 'home' })
      const operation = { operationId: randomUUID(), storeId, revisions: {}, commands }
      return content({ method: 'apply', operation })
    },
    async titleOf(resourceId: string): Promise<string> {
      const { storeId } = await content<ContentHome>({ method: 'home' })
      const reference = { storeId, resourceId }
      return (await content<ContentResource>({ method: 'read', reference })).title
    },
  }
}

test('a second computer works on what the first one keeps, in its own cloud', async () => {
  const first = start()
  const { cloud, account } = await first.account('sign-up', { ...person, locale: 'en-US' })
  expect(account).toMatchObject({ email: person.email })
  const id = randomUUID()
  await first.save({ type: 'create-work', id, title: 'Garden' })

  const second = start({ ZARVO_CLOUD_URL: cloud })
  expect(await second.account('sign-in', person)).toMatchObject({ account })
  const patience = { timeout: 20_000, interval: 200 }
  // Nothing tells the test when a round has run, so it asks every 200 ms for up to 20 seconds. A
  // read that fails because the work has not arrived counts as one more try.
  await vi.waitFor(async () => expect(await second.titleOf(id)).toBe('Garden'), patience)
  expect(await second.save({ type: 'rename', id, title: 'Orchard' })).toMatchObject({
    status: 'saved',
  })
  await vi.waitFor(async () => expect(await first.titleOf(id)).toBe('Orchard'), patience)

  const devicesOf = async (sync: object) => (await first.account('sync', { sync })).sync?.devices
  const listed = await devicesOf({ type: 'status' })
  expect(listed).toHaveLength(2)
  // With two devices listed, the one that is not `thisDevice` is the second computer.
  const { id: deviceId } = listed!.find(({ thisDevice }) => !thisDevice)!
  expect(await devicesOf({ type: 'remove-device', deviceId })).toHaveLength(1)
  // The second computer learns of its removal from its own dealings with the cloud, so this too
  // takes a while.
  await vi.waitFor(async () => {
    const { sync } = await second.account('sync', { sync: { type: 'status', devices: false } })
    expect(sync?.state).toBe('removed')
  }, patience)
})
