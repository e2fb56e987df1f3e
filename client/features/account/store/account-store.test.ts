/*
 * Tries the account store against a fake service: what it asks, which of several overlapping
 * answers it believes, what it counts as usage and when it reloads the window. A test sets
 * service.answer before the call it is meant for, and a held promise lets that answer arrive after
 * later ones. service.announce plays the news that the service sends by itself, and settled waits
 * for the reads that follow. The store and localStorage start afresh for each test.
 */
import type { AccountAnswer, SyncAttention } from '@zarvo/contracts/daemon/account'
import { useUsageStore } from '@zarvo/modules/usage'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, test, vi } from 'vitest'
import { ada, held, service, syncStatus } from '../testing/service.ts'
import { SignInError, signInFailure, useAccountStore } from './index.ts'

let store: ReturnType<typeof useAccountStore>
let events: string[]
beforeEach(() => {
  // The former store goes first, so that it no longer follows the service; before the first test
  // there is none. The usage observer is set before the account store exists, so that no event of
  // it is missed.
  store?.$dispose()
  localStorage.clear()
  service.reset()
  setActivePinia(createPinia())
  events = []
  useUsageStore().observe(({ name }) => events.push(name))
  store = useAccountStore()
})

const signedIn = { account: ada }
const pause = () => new Promise((resolve) => setTimeout(resolve))
/** What needs the cloud's client has asked for it, has it, and is done. */
const settled = () => pause().then(vi.dynamicImportSettled).then(pause)

describe('reading the account', () => {
  it('asks once for everyone, again by force, and again after a failure', async () => {
    service.answer = () => Promise.reject(new Error('The service is away.'))
    await expect(store.load()).rejects.toThrow('The service is away.')
    expect(store.loaded).toBe(false)
    service.answer = () => ({ ...signedIn, cloud: 'https://cloud.zarvo.example' })
    await Promise.all([store.load(), store.load()])
    service.answer = () => ({ account: { ...ada, name: '  Augusta  Ada ' } })
    await store.load()
    expect(store).toMatchObject({ firstName: 'Ada', loaded: true })
    await store.load({ force: true })
    expect(store).toMatchObject({
      firstName: 'Augusta',
      cloudOrigin: 'https://cloud.zarvo.example',
    })
    // One failed read, one shared by the two calls at once and one forced make 3; the plain load
    // in between asked nothing. The forced answer named no cloud, and the earlier origin stayed.
    expect(service.asked.filter((type) => type === 'status')).toHaveLength(3)
  })

  it('keeps what a command answered when an earlier read comes in late', async () => {
    const [status, sync, later] = [
      held<AccountAnswer>(),
      held<AccountAnswer>(),
      held<AccountAnswer>(),
    ]
    service.answer = () => status.promise
    const reading = store.load()
    service.answer = () => signedIn
    await store.signInService.signIn(ada.email, 'correct horse')
    // The read took the held answer when it was made, and the sign-in has overtaken it since.
    // Believing this empty answer now would sign the person out again.
    status.give({})
    await reading
    expect(store.account).toEqual(ada)

    // The profile that comes with a sync status may be the one from before.
    service.answer = () => sync.promise
    const syncing = store.loadSync()
    service.answer = () => ({ account: { ...ada, name: 'Countess' } })
    await store.updateProfile('Countess')
    // Half of this late answer counts: its profile is older than the new name, but its sync status
    // is the latest there is.
    sync.give({ ...signedIn, sync: syncStatus({ state: 'offline' }) })
    await syncing
    expect(store).toMatchObject({ firstName: 'Countess', sync: { state: 'offline' } })

    // Two reads in a row may overtake each other too.
    service.answer = () => later.promise
    const first = store.load({ force: true })
    service.answer = () => ({})
    await store.load({ force: true })
    later.give(signedIn)
    await first
    expect(store).toMatchObject({ account: undefined, sync: undefined })
  })

  it('is not held up by a command that failed meanwhile', async () => {
    const status = held<AccountAnswer>()
    service.answer = () => status.promise
    const reading = store.load()
    // A failed command brings no newer account, so it must not make the answer of the open read
    // out of date.
    service.answer = () => Promise.reject(new Error('No'))
    await expect(store.updateProfile('')).rejects.toThrow('No')
    status.give(signedIn)
    await reading
    expect(store).toMatchObject({ loaded: true, account: ada })
  })
})

test('signing in is counted once, whichever way it went, and a refusal carries its reason', async () => {
  const { signInService } = store
  service.answer = () => ({ failure: 'invalid-credentials' })
  const refusal = await signInService.signIn('a', 'b').catch((reason: unknown) => reason)
  expect(signInFailure(refusal)).toBe('invalid-credentials')
  expect(refusal).toBeInstanceOf(SignInError)
  // The reason is read from code, as the plain object shows; an Error that merely has the same
  // word as its message gives none.
  expect(signInFailure({ code: 'expired' })).toBe('expired')
  expect(signInFailure(new Error('expired'))).toBeUndefined()
  expect(await signInService.methods()).toEqual({ password: true, providers: [] })
  expect(events).toEqual([])

  service.answer = () => signedIn
  await signInService.signIn('a', 'b')
  service.answer = () => Promise.reject(new Error('Changes wait.'))
  await expect(store.signOut()).rejects.toThrow('Changes wait.')
  service.answer = () => ({})
  await store.signOut({ discardUnsent: true })

  // With noopener, window.open returns null even when the page opens, so null must not be taken
  // for a failure.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  service.answer = () => ({
    signingIn: { provider: 'google' },
    authorizationUrl: 'https://provider.example/',
  })
  await signInService.social('google')
  expect(open).toHaveBeenCalledWith('https://provider.example/', '_blank', 'noopener,noreferrer')
  expect(signInService.pending).toEqual({ provider: 'google' })
  service.answer = () => signedIn
  service.announce({ type: 'account' })
  await vi.waitFor(() => expect(store.account).toEqual(ada))
  expect(events).toEqual(['signed_in', 'signed_out', 'signed_out', 'signed_in'])
})

test('the id that content knows the person by comes from the cloud, and stays for starts without it', async () => {
  const id = `account__${'0'.repeat(26)}`
  localStorage.setItem('zarvo:account-id:ada', 'account__made-up')
  const rows = { status: 200, body: JSON.stringify([{ id }]) }
  service.answer = ({ type }) => (type === 'cloud' ? { response: rows } : signedIn)
  await store.load()
  await settled()
  expect([store.accountId, localStorage.getItem('zarvo:account-id:ada')]).toEqual([id, id])

  service.answer = ({ type }) => (type === 'cloud' ? {} : signedIn)
  // A new Pinia with the same localStorage stands for another start of the app. The cloud gives no
  // rows now, so the id has to come from what the first store kept.
  setActivePinia(createPinia())
  const offline = useAccountStore()
  await offline.load()
  await settled()
  expect(offline.accountId).toBe(id)
})

describe('sync', () => {
  const item: SyncAttention = { id: 'note', commitId: '1', title: '', problem: 'invalid' }
  const devices = [{ id: 'd', name: 'Desk', platform: 'linux', thisDevice: true }]

  beforeEach(async () => {
    service.answer = () => ({ ...signedIn, sync: syncStatus({ devices }) })
    await store.load()
    await store.loadSync()
    // Requests set off by loading must be over before asked is emptied, or the tests below would
    // count them as their own.
    await settled()
    service.asked = []
  })

  it('gives what a command asked for, although a later one knows the newer status', async () => {
    const [exporting, fetching] = [held<AccountAnswer>(), held<AccountAnswer>()]
    service.answer = () => exporting.promise
    const text = store.exportAttention(item)
    service.answer = () => fetching.promise
    const file = store.fetchFile('v1')
    service.answer = () => ({ ...signedIn, sync: syncStatus({ state: 'offline', pending: 2 }) })
    await store.refreshSync()

    // Both answers are older than the refresh. Their callers still get the text and the file,
    // while store.sync keeps offline and 2 pending; the devices, which the refresh left out, stay
    // from the first read.
    exporting.give({ ...signedIn, sync: syncStatus({ exported: '{}' }) })
    fetching.give({ ...signedIn, sync: syncStatus({ fetched: { versionId: 'v1', done: true } }) })
    expect(await text).toBe('{}')
    expect(await file).toEqual({ versionId: 'v1', done: true })
    expect(store.sync).toEqual(syncStatus({ state: 'offline', pending: 2, devices }))
    // A missing export throws, while a missing file is answered with a problem.
    await expect(store.exportUnsent()).rejects.toThrow('Nothing was exported.')
    expect(await store.fetchFile('v2')).toMatchObject({ done: false, problem: 'not-syncing' })
  })

  it('reads once more for all who ask during a read, and nothing when signed out', async () => {
    // The first call starts a read, which may miss what changes after it was asked, so the other
    // five share one more: 6 calls, 2 requests.
    await Promise.all(Array.from({ length: 6 }, () => store.refreshSync()))
    await settled()
    expect(service.asked).toEqual(['sync status', 'sync status'])
    service.answer = () => ({})
    await store.signOut()
    await store.refreshSync()
    expect(service.asked).toHaveLength(3)
  })

  it('knows an item that needs attention by its change', async () => {
    const listed = (commitId: string) => () => ({
      ...signedIn,
      sync: syncStatus({ attention: [{ ...item, commitId }] }),
    })
    service.answer = listed('1')
    expect(await store.resolveAttention(item, 'retry')).toBe(false)
    // The id is still listed, but with commit 2. The change that was to be resolved, commit 1, is
    // gone, so the answer is true.
    service.answer = listed('2')
    expect(await store.resolveAttention(item, 'retry')).toBe(true)
  })

  it('follows the service, but not what is written while content is made ready', async () => {
    const write = { type: 'content' as const, storeId: 's', workIds: [] }
    service.answer = () => ({ ...signedIn, sync: syncStatus({ state: 'preparing' }) })
    service.announce(write)
    await settled()
    expect(store).toMatchObject({
      sync: { state: 'preparing', devices: undefined },
      syncing: false,
    })
    // The first write led to a read that answered preparing, so this second write is passed over.
    // The second request comes from the sync announcement after it.
    service.announce(write)
    service.announce({ type: 'sync' })
    await settled()
    expect(service.asked).toEqual(['sync status', 'sync status'])
  })

  it('reloads the window when another store takes the place of the one it shows', async () => {
    // Of these steps just the one from a to b reloads. A status without an id replaces nothing,
    // and the a after it is still compared with the earlier a.
    for (const storeId of ['a', 'a', undefined, 'a', 'b']) {
      service.answer = () => ({ ...signedIn, sync: syncStatus({ storeId }) })
      await store.loadSync()
      await settled()
    }
    expect(service.reloads).toBe(1)
  })
})
