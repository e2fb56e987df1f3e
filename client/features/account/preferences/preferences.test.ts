/*
 * Checks the preference lists, from the plain functions that clean and order them to the store
 * that exchanges them with the cloud. The store talks to a Remult client over rows in memory,
 * behind a proxy that notes each request and then waits for `pass`, which lets a test delay or
 * fail it. The repository in `records` reaches the same rows without that proxy, so a test can
 * play another device without adding to `requests`. Before each test, local storage, rows and
 * store start afresh, and the requests of opening are forgotten.
 */
import { AccountPreferences } from '@zarvo/contracts/cloud/account'
import { cloud } from '@zarvo/modules/cloud'
import { createPinia, disposePinia, type Pinia, setActivePinia } from 'pinia'
import { type EntityDataProvider, InMemoryDataProvider, Remult } from 'remult'
import { afterAll, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { useAccountStore } from '../store/index.ts'
import { ada, held, service } from '../testing/service.ts'
import { cleanLists, completeOrder, DEFAULT_ACTIVITY_ORDER, reorder } from './lists.ts'
import { useAccountPreferencesStore } from './index.ts'

const accountId = `account__${'0'.repeat(26)}`
/**
 * `settled` waits this long twice: first so that dynamic imports can begin, then so that the work
 * that follows them can run.
 */
const pause = () => new Promise((resolve) => setTimeout(resolve, 5))
/** What needs the cloud's client has asked for it, has it, and is done. */
const settled = () => pause().then(vi.dynamicImportSettled).then(pause)

/** What reached the cloud, in order; `pass` may hold a request back or fail it. */
let requests: string[]
let pass: (request: string) => Promise<unknown>
let records: ReturnType<typeof connect>

/** A cloud in memory, in which the person has an account. */
function connect() {
  const rows = new InMemoryDataProvider()
  const client = new Remult({
    transaction: () => Promise.reject(new Error('No transactions here.')),
    getEntityDataProvider(entity) {
      const provider = rows.getEntityDataProvider(entity)
      // Whatever property is read comes back as an async function, so this stands in for methods
      // only. The request is noted before `pass` is awaited, so one that is held back or fails is
      // in the list too.
      return new Proxy(provider, {
        get:
          (_, method: keyof EntityDataProvider) =>
          async (...values: never[]) => {
            const request = `${method} ${entity.key}`
            requests.push(request)
            await pass(request)
            return (provider[method] as (...values: never[]) => unknown)(...values)
          },
      })
    },
  })
  rows.rows['accounts'] = [{ id: accountId }]
  cloud.use(client)
  return new Remult(rows).repo(AccountPreferences)
}

// Other test files of the process go to the cloud through the service again.
const clientOfWindow = cloud.cloudClient()
// The client was taken while this module loaded, before the first `beforeEach` put another in its
// place.
afterAll(() => cloud.use(clientOfWindow))

let store: ReturnType<typeof useAccountPreferencesStore>
let pinia: Pinia | undefined
/** A store that is left goes on asking when the page is seen again, also in the next test file. */
const leave = () => pinia && disposePinia(pinia)
afterAll(leave)
/**
 * Local storage and the rows are left alone, so a second call within a test acts like starting the
 * app again on the same device. The account is loaded before the preferences store is created.
 */
async function open() {
  leave()
  pinia = createPinia()
  setActivePinia(pinia)
  service.reset(() => ({ account: ada }))
  await useAccountStore().load()
  store = useAccountPreferencesStore()
}

beforeEach(async () => {
  localStorage.clear()
  requests = []
  pass = async () => undefined
  records = connect()
  await open()
  await settled()
  requests = []
})

const writes = () => requests.filter((request) => !request.startsWith('find'))

describe('the order of activities', () => {
  // Position 5 holds the meetings, which return right after the calendar at 4. 'home' comes first
  // in the default order, so nothing stands before it and it goes to the end.
  test.each([
    ['nothing saved', [], DEFAULT_ACTIVITY_ORDER],
    [
      'a missing one after its neighbour',
      DEFAULT_ACTIVITY_ORDER.toSpliced(5, 1),
      DEFAULT_ACTIVITY_ORDER,
    ],
    [
      'one without a neighbour before it last',
      DEFAULT_ACTIVITY_ORDER.slice(1),
      [...DEFAULT_ACTIVITY_ORDER.slice(1), 'home'],
    ],
  ])('completes %s', (_, saved, complete) => expect(completeOrder(saved)).toEqual(complete))

  it('leaves activities of other devices in their places', () => {
    const saved = [...DEFAULT_ACTIVITY_ORDER, 'plugin:other.device:one']
    const shown = saved.filter((id) => id !== 'home' && !id.startsWith('plugin:other'))
    const moved = ['terminals', ...shown.filter((id) => id !== 'terminals')]
    // Of the twelve places, 'home' keeps 0 and the other device's activity keeps 10. The shown
    // ones share 1 to 9 and 11, so 'terminals' takes 1 and the new one takes 11.
    const order = reorder(saved, [...moved, 'plugin:new.here:two'])
    expect([order[0], order[1], order.at(-2)]).toEqual([
      'home',
      'terminals',
      'plugin:other.device:one',
    ])
    expect(order.at(-1)).toBe('plugin:new.here:two')
  })
})

// The text of 201 units is one over the limit. The same path in another environment is a pin of
// its own.
test('lists of any origin are cleaned', () => {
  const pin = { environmentId: 'server', path: '/srv' }
  expect(
    cleanLists({
      activityOrder: ['a', 'a', '', 7, 'x'.repeat(201), 'b'],
      hiddenActivities: 'a',
      folderPins: [
        pin,
        { ...pin },
        { ...pin, path: '\0' },
        { ...pin, more: 1 },
        { ...pin, environmentId: 'other' },
      ],
      notificationsOff: ['reply:push', 'reply:push', 'reply:fax'],
    }),
  ).toEqual({
    activityOrder: ['a', 'b'],
    hiddenActivities: [],
    folderPins: [pin, { ...pin, environmentId: 'other' }],
    notificationsOff: ['reply:push'],
  })
})

test('a change shows at once, and only what changes something is sent', async () => {
  store.setActivityVisible('desks', true)
  store.setNotification('reply:push', true)
  store.unpinFolder('server', '/srv')
  expect(requests).toEqual([])

  // With 198 folders pinned, two of the next three fit below the limit of 200, so '/c' is dropped.
  const folders = Array.from({ length: 198 }, (_, index) => `/${index}`)
  store.pinFolders('server', folders)
  store.pinFolders('server', ['/a', '/b', '/c'])
  expect(store.pinsOf('server').slice(-2)).toEqual(['/a', '/b'])
  store.setActivityVisible('desks', false)
  store.setNotification('reply:push', false)
  store.reorderActivities(['terminals', 'desks'])
  const items = store.arrange(['new', 'desks', 'terminals'], (id) => id)
  expect(items).toEqual(['terminals', 'desks', 'new'])
  await store.refresh()
  expect(await records.findFirst()).toMatchObject({
    accountId,
    hiddenActivities: ['desks'],
    notificationsOff: ['reply:push'],
  })
  // The five changes above were made without waiting in between, and they arrive as a single
  // write.
  expect(writes()).toHaveLength(1)
})

test('a change that could not be sent is kept, and goes before anything is read', async () => {
  pass = () => Promise.reject(new Error('The cloud is away.'))
  store.setActivityVisible('desks', false)
  await settled()
  await records.insert({ accountId, hiddenActivities: ['terminals'] })
  pass = async () => undefined
  await open()
  expect(store.hiddenActivities).toEqual(['desks'])
  await store.refresh()
  expect(await records.findFirst()).toMatchObject({ hiddenActivities: ['desks'] })

  // Once the kept change has been sent it no longer takes precedence, so a later change from
  // elsewhere is adopted.
  await records.update(accountId, { hiddenActivities: ['terminals'] })
  await store.refresh()
  expect(store.hiddenActivities).toEqual(['terminals'])
})

test('what was read before a change does not undo it', async () => {
  const reading = held<void>()
  pass = () => reading.promise
  const refreshed = store.refresh()
  // The change has to come after the refresh has begun and before `give`, or the read would not be
  // older than it.
  store.setActivityVisible('desks', false)
  reading.give()
  await refreshed
  await settled()
  expect(store.hiddenActivities).toEqual(['desks'])
  expect(await records.findFirst()).toMatchObject({ hiddenActivities: ['desks'] })
})

test('the lists of a person who has left never reach the next one’s record', async () => {
  const next = `account__${'1'.repeat(26)}`
  const reading = held<void>()
  pass = () => reading.promise
  store.setActivityVisible('desks', false)
  service.answer = () => ({ account: { ...ada, userId: 'grace' } })
  await useAccountStore().load({ force: true })
  // This insert goes past the proxy, so `writes()` stays empty unless the store itself writes.
  await records.insert({ accountId: next })
  reading.give()
  await settled()
  expect(writes()).toEqual([])
  expect(store.hiddenActivities).toEqual([])
})
