/**
 * Two services with one cloud on the first of them, of which one or the other is killed again and again
 * while people write on both: what was acknowledged has to be on both in the end.
 */

import { randomUUID } from 'node:crypto'
import { setTimeout as pause } from 'node:timers/promises'
import type { ContentList } from '@zarvo/content-domain/answers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import type { ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import { type HostDescriptor, hostRequest } from '@zarvo/service-client/host-request'
import {
  buildService,
  hostProcesses,
  type TestService,
  testService,
} from '../daemon/test/service.ts'

/**
 * Three writers and one killer run side by side until a shared deadline. A writer puts an id into
 * the common set only after its save was answered as saved, and the killer takes the two services
 * in turn. Afterwards both are attached and listed until neither lacks an id of that set, or the
 * tries run out. The first service has to sign up before the second is made, as its answer carries
 * the cloud address that the second starts with.
 */
const SECONDS = 40
const person = { email: 'ada@zarvo.example', password: 'correct horse' }

async function account(service: TestService, type: string, fields: object = {}) {
  const result = await service.attach()
  const host = (result.ok && result.value) as HostDescriptor
  return (await hostRequest(host, '/account', { argument: { type, ...fields } })) as AccountAnswer
}

async function content<Answer>(service: TestService, request: object): Promise<Answer> {
  const { output } = await service.run('content', JSON.stringify(request))
  return JSON.parse(output) as Answer
}

await buildService()
const first = testService()
let second: TestService | undefined
try {
  const { cloud } = await account(first, 'sign-up', { ...person, locale: 'en-US' })
  second = testService({ ZARVO_CLOUD_URL: cloud })
  const services = [first, second]
  await account(second, 'sign-in', person)
  // Sets no limit: a failed run or output that is not JSON leads to another try 200 ms later.
  const homeOf = async (service: TestService) => {
    for (;;) {
      try {
        return await content<ContentHome>(service, { method: 'home' })
      } catch {
        await pause(200)
      }
    }
  }
  const { storeId } = await homeOf(second)
  const acknowledged = new Set<string>()
  const end = Date.now() + SECONDS * 1000
  let killed = 0

  const write = async (service: TestService) => {
    while (Date.now() < end) {
      const id = randomUUID()
      const commands = [{ type: 'create-work', id, title: 'Desk' }]
      const operation = { operationId: randomUUID(), storeId, revisions: {}, commands }
      // A request that a kill cuts off counts as not acknowledged, though its change may have been
      // stored all the same. That is why the check at the end looks for missing ids and ignores
      // surplus ones.
      const saved = await content<ContentOutcome>(service, { method: 'apply', operation }).catch(
        () => undefined,
      )
      if (saved?.status === 'saved') acknowledged.add(id)
    }
  }
  const kill = async () => {
    while (Date.now() < end) {
      await pause(300 + Math.random() * 1500)
      const service = services[killed % 2]!
      const { host } = hostProcesses(service.folder)
      // A pid of 0 would send the signal to the bench's own process group. SIGKILL cannot be
      // caught, so the host gets no chance to finish its work.
      if (host > 0) process.kill(host, 'SIGKILL')
      killed += 1
      void service.attach()
    }
  }
  await Promise.all([write(first), write(second), write(second), kill()])

  const missing = async (service: TestService) => {
    const list = await content<ContentList>(service, { method: 'list', storeId, parentId: null })
    const present = new Set(list.resources.map(({ id }) => id))
    return [...acknowledged].filter((id) => !present.has(id)).length
  }
  // NaN differs from 0, so the loop runs at least once.
  let lacking = [NaN]
  for (let tries = 0; tries < 60 && lacking.some((count) => count !== 0); tries += 1) {
    await pause(500)
    await Promise.all(services.map((service) => service.attach()))
    lacking = await Promise.all(services.map(missing))
  }
  console.log(
    `${acknowledged.size} changes, ${killed} processes killed; missing: ${lacking.join(', ')}`,
  )
  if (lacking.some((count) => count !== 0)) throw new Error('Acknowledged changes are missing.')
} finally {
  // Still undefined if the sign-up failed.
  await second?.remove()
  await first.remove()
}
