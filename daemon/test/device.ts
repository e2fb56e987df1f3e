/** A device of a person, with the service's account and sync in one process, beside a cloud elsewhere. */

import type { AccountAnswer, SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { operationFor } from '@zarvo/content-engine/testing'
import { vi } from 'vitest'
import { CloudPlace } from '../account/cloud-place.ts'
import { Cloud } from '../account/cloud.ts'
import { accountModule } from '../account/host-module.ts'
import { openAccount } from '../account/index.ts'
import { presentSecrets } from '../account/secrets.ts'
import { openStores } from '../stores/index.ts'
import { devicesAt } from '../sync/devices.ts'
import { openFollower, type StoreChange } from '../sync/follower.ts'
import { openSync } from '../sync/index.ts'
import { testContext } from './context.ts'

const person = { email: 'ada@zarvo.example', password: 'correct horse', locale: 'en-US' }

export type TestDevice = Awaited<ReturnType<typeof testDevice>>

/**
 * The real modules are wired together here without processes between them, and their requests to
 * the cloud pass through `reach`, so a test steers the line by changing the fields of `line`.
 * Whoever calls this has to await `remove` at the end.
 */
export async function testDevice(name: string, origin: string) {
  const context = testContext({ environment: { ZARVO_CLOUD_URL: origin } })
  const place = new CloudPlace()
  place.found(origin)
  /** `refused` counts the files that the cloud did not take while it had no room for them. */
  const line = { isCut: false, isFull: false, refused: 0 }
  // The flags are read at each request, so a test may change them while the device runs. A cut
  // line fails with a `TypeError`, as `fetch` itself does, and is looked at first: with both flags
  // set, nothing counts as refused.
  const reach: typeof fetch = async (...request) => {
    if (line.isCut) throw new TypeError('fetch failed')
    if (!line.isFull || request[1]?.method !== 'PUT') return fetch(...request)
    line.refused += 1
    return Response.json({}, { status: 507 })
  }
  // This is a function so that its holders ask at the moment of need, since nobody has signed in
  // yet when the device is made.
  const secrets = () => presentSecrets(context)
  const cloud = new Cloud(place, reach)
  const devices = devicesAt(cloud, secrets)
  const follower = openFollower(context, { cloud, secrets, devices })
  const device = { name, platform: 'linux' } as const
  // Sync puts its questions straight to the follower. Hearing of a change is not waited for, but
  // leaving is, so that its answer comes only when the follower is done.
  const sync = openSync(context, device, async (question) => {
    if (question.type === 'hear') follower.hear(question.change as StoreChange | undefined)
    else if (question.type === 'leave') await follower.leave(question.discardUnsent === true)
    else return follower.answer(question as SyncCommand)
    return {}
  })
  const environment = {
    follow: () => undefined,
    answer: () => Promise.reject(new Error()),
    signRemovalOf: () => Promise.resolve(undefined),
  }
  const begin = accountModule(context, { cloud: place, fetch: reach, device, sync, environment })
  const module = await begin({ tell: () => undefined, moved: () => undefined })

  // The handler is called directly, with a signal that is never aborted.
  async function ask(type: string, fields: object = {}): Promise<AccountAnswer> {
    const call = { client: '', argument: { type, ...fields }, signal: new AbortController().signal }
    return (await module.handlers!.account!(call)) as AccountAnswer
  }
  const store = () => context.use(openStores).personal()
  const viewer = () => context.use(openAccount).person() ?? {}

  return {
    context,
    line,
    ask,
    store,
    viewer,
    signUp: () => ask('sign-up', person),
    signIn: () => ask('sign-in', { email: person.email, password: person.password }),
    // The command lies in a field of its own, as its `type` would otherwise replace that of the
    // outer question.
    async sync(type = 'status', fields: object = {}): Promise<SyncStatus> {
      return (await ask('sync', { sync: { type, ...fields } })).sync!
    },
    /** Waits until the device says so. */
    whenIn(state: SyncStatus['state']) {
      // This is called again while it throws. When the time is up, the last error is what the test
      // sees, with the status that the device got stuck in.
      return vi.waitFor(async () => {
        const { sync } = await ask('sync', { sync: { type: 'status', devices: false } })
        if (sync?.state !== state) throw new Error(`${name} is ${JSON.stringify(sync)}`)
      })
    },
    save(...commands: ContentCommand[]) {
      // All commands make one operation. A refusal is an outcome and no exception, so without the
      // throw a test would go on as if its change were saved.
      const outcome = store().apply(operationFor(store(), commands), { viewer: viewer() })
      if (outcome.status === 'refused') throw new Error(outcome.error.message)
    },
    read(id: string) {
      const reference = { storeId: store().identity.storeId, resourceId: id }
      return store().request({ method: 'read', reference }, viewer())
    },
    async remove() {
      // The context comes last, because removing it also erases the folder that the others work
      // on.
      await follower.close()
      await module.close?.()
      context.remove()
    },
  }
}
