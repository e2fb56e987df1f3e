/*
 * Runs the declared entities and controllers on a Remult server in this process and checks what a
 * client may do through the API. Each test starts with a new server over an empty store and with
 * cleared logic slots. A window passes its REST calls to that server under its own account, while
 * inCloud works on the store directly to prepare rows. Saving a device or calling a method
 * succeeds only once the test has filled the matching domain slot.
 */
import { InMemoryDataProvider, Remult, repo, RestDataProvider } from 'remult'
import { createRemultServer } from 'remult/server'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { Account, AccountPreferences } from './account.ts'
import { Device, SyncController, SyncStore } from './devices.ts'
import { Environment } from './environments.ts'
import { createId } from './ids.ts'
import { WebLinksController } from './web-links.ts'
import { Workspace, WorkspaceController, type WorkspaceDomain } from './workspaces.ts'

interface CloudRequest {
  url: string
  method: string
  body: unknown
  account?: string
}

/**
 * Replaced before each test. Windows look it up at every request, so they reach the server of the
 * running test.
 */
let cloud: ReturnType<typeof startCloud>

/** A cloud in this process over a store in memory. */
function startCloud() {
  return createRemultServer<CloudRequest>(
    {
      entities: [Account, AccountPreferences, Device, Environment, SyncStore, Workspace],
      controllers: [SyncController, WebLinksController, WorkspaceController],
      dataProvider: new InMemoryDataProvider(),
      logApiEndPoints: false,
      // Without an account there is no user at all, which is what Allow.authenticated refuses.
      getUser: ({ account }) => Promise.resolve(account ? { id: account } : undefined),
    },
    {
      getRequestBody: ({ body }) => Promise.resolve(body),
      buildGenericRequestInfo: (request) => ({
        internal: request,
        public: { headers: new Headers() },
      }),
    },
  )
}

/** A window of an account, which reaches the cloud by nothing but its REST calls. */
function windowOf(account?: string): Remult {
  const client = new Remult()
  client.apiClient.url = '/api'
  client.apiClient.httpClient = async (url, init) => {
    const { method = 'GET', body } = init ?? {}
    const answer = await cloud.handle({
      url: String(url),
      method,
      body: typeof body === 'string' ? JSON.parse(body) : undefined,
      account,
    })
    // An answer without data must have a null body, because Response throws when a status such as
    // 204 comes with text.
    const text = answer?.data === undefined ? null : JSON.stringify(answer.data)
    return new Response(text, { status: answer?.statusCode ?? 404 })
  }
  client.dataProvider = new RestDataProvider(() => client.apiClient)
  return client
}

/**
 * Real ids are needed here, as the preferences refuse an account id of another form.
 */
const ada = createId('account')
const bo = createId('account')

beforeEach(() => {
  // The server writes every refusal to the log.
  vi.spyOn(console, 'error').mockReturnValue()
  cloud = startCloud()
  // The slots are static properties of shared classes and outlive a server, so logic installed by
  // one test would leak into the next.
  Device.domain = undefined
  SyncController.domain = undefined
  WorkspaceController.domain = undefined
})

/** What the cloud's own code does, past the rules for clients. */
function inCloud<T>(work: () => Promise<T>): Promise<T> {
  // No request means no user, so callerId() is empty and a new device keeps the accountId it was
  // given.
  return cloud.withRemultAsync(undefined, work)
}

const failure = (message: string, status = 400) => expect.objectContaining({ message, status })

describe('preferences that follow an account', () => {
  it('are kept for that account alone', async () => {
    const mine = windowOf(ada).repo(AccountPreferences)
    const theirs = windowOf(bo).repo(AccountPreferences)
    await mine.insert({ accountId: ada, activityOrder: ['home', 'tasks'] })
    // The row's id is its accountId, so the account's id addresses it. Fields left out of the
    // change keep their values.
    await mine.update(ada, { hiddenActivities: ['tasks'] })
    expect(await mine.findFirst()).toMatchObject({
      activityOrder: ['home', 'tasks'],
      hiddenActivities: ['tasks'],
      folderPins: [],
    })
    expect(await theirs.find()).toEqual([])
    // The row names ada but the caller is bo, so the own rule refuses the insert.
    await expect(theirs.insert({ accountId: ada })).rejects.toEqual(failure('Forbidden', 403))
    // Even the owner cannot delete, since only insert and update are opened beyond the default of
    // no writes.
    await expect(mine.delete(ada)).rejects.toEqual(failure('Forbidden', 403))
    await expect(windowOf().repo(AccountPreferences).find()).rejects.toEqual(
      failure('Forbidden', 403),
    )
  })

  // Each change is spread over a valid row, so a single field is at fault. The first one replaces
  // the accountId itself.
  it.each([
    [{ accountId: 'ada' }, 'Invalid account id'],
    [{ activityOrder: ['home', 'home'] }, 'Invalid activity order'],
    [{ folderPins: [{ environmentId: 'one', path: '' }] }, 'Invalid pinned folders'],
    [{ notificationsOff: ['reply:email' as never] }, 'Invalid notification settings'],
  ])('refuse %j', async (change, sentence) => {
    const mine = windowOf(ada).repo(AccountPreferences)
    await expect(mine.insert({ accountId: ada, ...change })).rejects.toMatchObject({
      message: expect.stringContaining(sentence),
    })
  })
})

describe('devices', () => {
  const enrol = () =>
    inCloud(() => repo(Device).insert({ accountId: ada, name: 'Desk', credentialHash: 'secret' }))

  it('can be renamed by their account, and nothing else', async () => {
    const saved: string[] = []
    Device.domain = { saving: ({ name }) => void saved.push(name) }
    const { id } = await enrol()
    const mine = windowOf(ada).repo(Device)
    // The update does not fail over the fixed fields: status and accountId are dropped and the
    // name alone is saved.
    await mine.update(id, { name: 'Laptop', status: 'revoked', accountId: bo })
    expect(await mine.find()).toEqual([
      expect.objectContaining({ id, accountId: ada, name: 'Laptop', status: 'active' }),
    ])
    expect((await mine.findId(id))?.credentialHash).not.toBe('secret')
    // The hook runs for the insert in the cloud and again for the client's update.
    expect(saved).toEqual(['Desk', 'Laptop'])
    expect(await windowOf(bo).repo(Device).find()).toEqual([])
    // The name is required and holds at most 120 characters, so 121 is the first length refused.
    for (const name of ['', 'a'.repeat(121)]) {
      await expect(mine.update(id, { name })).rejects.toBeDefined()
    }
  })

  it('are never saved before the cloud has its rules', async () => {
    await expect(enrol()).rejects.toThrow('Device server logic is not installed')
  })
})

describe('methods of the cloud', () => {
  const argument = {
    workspaceId: createId('workspace'),
    email: 'bo@zarvo.example',
    role: 'guest',
  } as const
  // A test supplies just the logic that it exercises; the cast hides the rest, which would fail if
  // called.
  const install = (logic: Partial<WorkspaceDomain>) => {
    WorkspaceController.domain = logic as WorkspaceDomain
  }
  const invite = (client: Remult) => client.call(WorkspaceController.invite, undefined, argument)

  it('run its logic for signed-in callers', async () => {
    const invited: unknown[] = []
    install({ invite: async (given) => void invited.push(given) })
    await invite(windowOf(ada))
    expect(invited).toEqual([argument])
    await expect(invite(windowOf())).rejects.toEqual(failure('Forbidden', 403))
    // Still one entry: the caller without an account was turned away before the logic ran.
    expect(invited).toHaveLength(1)
  })

  it('show the rows that its logic chooses', async () => {
    // The filter ignores who asks, so bo sees ada's workspace and not his own, which shows that
    // the installed logic alone decides.
    install({ visibleWorkspaces: () => ({ createdBy: ada }) })
    await inCloud(() =>
      repo(Workspace).insert([
        { name: 'Garden', createdBy: ada },
        { name: 'Hidden', createdBy: bo },
      ]),
    )
    const seen = await windowOf(bo).repo(Workspace).find()
    expect(seen.map(({ name }) => name)).toEqual(['Garden'])
  })

  it('fail loudly until the cloud has installed its logic', async () => {
    // A signed-in caller gets past the 403, so the empty slot itself is what answers, with status
    // 400.
    const client = windowOf(ada)
    await expect(invite(client)).rejects.toEqual(failure('Workspace server logic is not installed'))
    await expect(
      client.call(WebLinksController.preview, undefined, { url: 'https://zarvo.example' }),
    ).rejects.toEqual(failure('Web links server logic is not installed'))
    // Reading fails too, because the prefilter of the stores takes its rows from the Sync slot.
    await expect(client.repo(SyncStore).find()).rejects.toEqual(
      failure('Sync server logic is not installed'),
    )
  })
})

it('names columns as the fields, in snake case', () => {
  // The rule turns createdBy into created_by. It would turn storeId into store_id, so
  // sync_store_id has to be a name given explicitly, which wins over the derived one.
  const { fields } = windowOf(ada).repo(Workspace).metadata
  expect([fields.createdBy.dbName, fields.storeId.dbName]).toEqual(['created_by', 'sync_store_id'])
})
