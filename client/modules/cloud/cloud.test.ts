/*
 * Drives the cloud object and its fetch against a mocked account on the window, so a request can
 * be checked as the command it turns into. Answers are queued before the call that uses them, one
 * for each command sent. The client and the search are module state shared by the tests, so one
 * that replaces them has to put them back.
 */
import { Account } from '@zarvo/contracts/cloud/account'
import type { AccountAnswer, AccountCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import { Remult } from 'remult'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { daemonFetch, daemonSearch } from './daemon.ts'
import { cloud } from './index.ts'

const account = vi.fn<(command: AccountCommand) => Promise<ServiceResult<AccountAnswer>>>()
beforeAll(() => void Object.assign(window, { zarvo: { account } }))
// A reset also drops queued answers that a test left unused. Without void the hook would return
// the mock, and Vitest would call that function as a cleanup.
beforeEach(() => void account.mockReset())

const answer = (value: AccountAnswer) => account.mockResolvedValueOnce({ ok: true, value })
const respond = (status: number, body = '') => answer({ response: { status, body } })

test('records and methods travel as commands of the account', async () => {
  respond(200, '[{"id":"account__01"}]')
  expect(await cloud.cloudClient().repo(Account).findFirst()).toMatchObject({ id: 'account__01' })
  respond(200, '{"data":{"preview":null}}')
  expect(await cloud.webLinkPreview('https://zarvo.example')).toBeNull()
  // The outer array must match in length too, so neither request may send a second command.
  expect(account.mock.calls).toMatchObject([
    [{ type: 'cloud', request: { method: 'GET', path: '/api/accounts?_limit=1' } }],
    [
      {
        type: 'cloud',
        request: {
          method: 'POST',
          path: '/api/web-links/preview',
          body: '{"args":[{"url":"https://zarvo.example"}]}',
        },
      },
    ],
  ])
})

test('answers without a body, missing answers and refusals stay what they are', async () => {
  // A Response of status 204 throws when given a body, even an empty string, so the empty text has
  // to become null.
  respond(204)
  expect(await daemonFetch('/api/accounts')).toMatchObject({ status: 204, body: null })
  answer({})
  expect(await daemonFetch('/api/accounts')).toMatchObject({ status: 502 })
  account.mockResolvedValueOnce({ ok: false, error: 'Sign in to Zarvo first.' })
  await expect(daemonFetch('/api/accounts')).rejects.toThrow('Sign in to Zarvo first.')
  // Forgets the three calls above, so that the last expectation speaks of the PATCH request alone.
  account.mockClear()
  await expect(daemonFetch('/api/accounts', { method: 'patch' })).rejects.toThrow(
    'Zarvo cloud does not take PATCH requests.',
  )
  expect(account).not.toHaveBeenCalled()
})

test('a search gives its page, or says that the cloud is away', async () => {
  const query = { text: 'tea', kinds: ['page'], limit: 8 }
  const sync: SyncStatus = { state: 'synced', pending: 0, pendingResources: [], attention: [] }
  answer({ sync: { ...sync, searched: { hits: [] } } })
  expect(await cloud.search('store', query)).toEqual({ hits: [] })
  expect(account).toHaveBeenCalledWith({
    type: 'sync',
    sync: { type: 'search', storeId: 'store', ...query },
  })
  // An offline search and an answer without any sync status end in the same error.
  const without: AccountAnswer[] = [{ sync: { ...sync, searched: 'offline' } }, {}]
  for (const value of without) {
    answer(value)
    await expect(cloud.search('store', query)).rejects.toThrow('Zarvo cloud is unreachable.')
  }
})

test('an application brings a client and a search of its own', async () => {
  const before = cloud.cloudClient()
  // Registered before the replacement, so the old client and search return even if an expectation
  // fails.
  onTestFinished(() => {
    cloud.use(before)
    cloud.useSearch(daemonSearch)
  })
  const own = new Remult()
  cloud.use(own)
  cloud.useSearch(async () => ({ hits: [] }))
  expect(cloud.cloudClient()).toBe(own)
  expect(await cloud.search('store', { text: '', kinds: [], limit: 1 })).toEqual({ hits: [] })
  expect(account).not.toHaveBeenCalled()
})
