/**
 * Two computers of one person, each with its own service. A page of the one pairs with the other and
 * works in its terminal through the relay, over a line that breaks again and again.
 */

import { readFileSync } from 'node:fs'
import { connect, createServer, type Socket } from 'node:net'
import { join } from 'node:path'
import { listen } from '@zarvo/basics/node/port'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import type {
  EnvironmentAccess,
  EnvironmentCommand,
} from '@zarvo/contracts/daemon/environment-access'
import { type HostDescriptor, hostRequest } from '@zarvo/service-client/host-request'
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { buildService, type TestService, testService } from '../daemon/test/service.ts'
import { parsePairingOffer } from '../sync-core/index.ts'
import { openBrowser } from './browser.ts'
import { relayScript } from './channels/page-script.ts'
import { openShared, typeOver } from './channels/type-over.ts'

const person = { email: 'ada@zarvo.example', password: 'correct horse' }

/**
 * Both computers work through this class. Every command goes through `account`, a single request
 * to `/account`, and `environment` narrows that answer to its environment part.
 */
class Computer {
  readonly service: TestService = testService()

  /**
   * Attaches anew on each call, then sends the type and the fields side by side:
   * `account('environment', { environment })` has the argument `{ type: 'environment', environment
   * }`.
   */
  async account(type: string, fields: object = {}): Promise<AccountAnswer> {
    const result = await this.service.attach()
    const host = (result.ok && result.value) as HostDescriptor
    return (await hostRequest(host, '/account', { argument: { type, ...fields } })) as AccountAnswer
  }

  async environment(environment: EnvironmentCommand): Promise<EnvironmentAccess> {
    const answer = await this.account('environment', { environment })
    // Callers read fields such as `pairing` or `paired` straight from the result, so an answer
    // without an environment has to fail here.
    if (!answer.environment) throw new Error('No answer about the environment.')
    return answer.environment
  }

  /**
   * Asks again every 100 ms, for at most 20 s, because the connection may still be on its way when
   * a sign-up or sign-in has been answered.
   */
  isOnline = () =>
    vi.waitFor(
      async () =>
        expect(await this.environment({ type: 'status' })).toMatchObject({ connection: 'online' }),
      { timeout: 20_000, interval: 100 },
    )
}

/** A line to a server, which can be cut. */
async function openLine(behind: number) {
  // Holds both ends of every open connection, so that a cut reaches the near and the far side
  // alike.
  const sockets = new Set<Socket>()
  const server = createServer((near) => {
    const far = connect(behind, '127.0.0.1')
    // Each pass pipes one direction. Since `from` also takes `to` down with it, the two passes
    // together make sure that neither end outlives the other.
    for (const [from, to] of [
      [near, far],
      [far, near],
    ] as const) {
      sockets.add(from)
      // Without an `error` listener Node would throw on a reset connection and stop the whole run.
      // Closed sockets leave the set, which therefore holds the live ones.
      from.on('error', () => to.destroy()).on('close', () => (sockets.delete(from), to.destroy()))
      from.pipe(to)
    }
  })
  const port = await listen(server, 0, '127.0.0.1')
  return {
    address: `http://127.0.0.1:${port}`,
    // Breaks the present connections while the server goes on listening, so a page can connect
    // again at the same address.
    cut() {
      for (const socket of sockets) socket.destroy()
    },
    close: () => void server.close(),
  }
}

/**
 * From `word 0` to `word 199`, all different, so that a lost, doubled or misplaced word shows in
 * the comparison at the end.
 */
const TYPED = Array.from({ length: 200 }, (_, at) => `word ${at}`)

let studio: Computer
let laptop: Computer
// The order matters: the studio creates the account that the laptop signs in to, and its status
// names the cloud. That address has to be in the laptop's environment before the laptop's first
// request.
beforeAll(async () => {
  await buildService()
  studio = new Computer()
  await studio.account('sign-up', { ...person, locale: 'en-US' })
  await studio.isOnline()
  laptop = new Computer()
  const { cloud } = await studio.account('status')
  laptop.service.environment.ZARVO_CLOUD_URL = cloud
  await laptop.account('sign-in', person)
  await laptop.isOnline()
})
afterAll(async () => {
  // Either may still be unset if the setup failed half-way.
  await laptop?.service.remove()
  await studio?.service.remove()
})

async function cloudAnswer<Answer>(
  computer: Computer,
  method: 'GET' | 'POST',
  path: string,
  ...args: object[]
): Promise<Answer> {
  // A POST wraps its arguments, so a call without any sends `{"args":[]}`. A GET has no body, and
  // arguments given to it would be dropped.
  const body = method === 'POST' ? JSON.stringify({ args }) : undefined
  const { response } = await computer.account('cloud', { request: { method, path, body } })
  // An answer without a body is read as `null`, since parsing `undefined` would throw.
  return JSON.parse(response?.body ?? 'null') as Answer
}

it('pairs, and types in the other’s terminal without losing or doubling a key', async () => {
  const [account] = await cloudAnswer<{ id: string }[]>(laptop, 'GET', '/api/accounts')
  const { sync } = await laptop.account('sync', { sync: { type: 'status' } })
  const deviceId = sync?.devices?.find(({ thisDevice }) => thisDevice)?.id ?? ''
  const { pairing } = await studio.environment({ type: 'pairing-code' })
  // This ticket serves to learn the relay's port, in front of which the breakable line is put. The
  // pages ask for tickets of their own through `ticketFor`.
  const { ticket } = await laptop.environment({
    type: 'ticket',
    environmentId: parsePairingOffer(pairing?.code)?.environmentId ?? '',
  })
  const line = await openLine(Number(new URL(ticket!.relay).port))
  onTestFinished(line.close)

  const browser = await openBrowser()
  // Runs here in Node when a page calls it. Replacing the relay's address sends the page's traffic
  // through the line; with the ticket's own address, `cut` would break nothing.
  await browser.exposeFunction('ticketFor', async (environmentId: string) => {
    const access = await laptop.environment({ type: 'ticket', environmentId })
    return { ...access.ticket, relay: line.address }
  })
  await browser.exposeFunction('readKeyring', async () => {
    const path = '/api/environments/keyring'
    return (await cloudAnswer<{ data: unknown }>(laptop, 'POST', path)).data
  })
  await browser.exposeFunction('cut', line.cut)
  const link = await laptop.service.serveBrowsers()
  const script = await relayScript()
  const options = { code: pairing!.code, accountId: account?.id ?? '', deviceId }
  async function openTab() {
    const page = await browser.newPage()
    await page.goto(link)
    // It leads on to the interface.
    await page.waitForURL(({ search }) => search === '')
    // Has to come after the redirect, because a navigation throws away whatever a script has put
    // into the page.
    await page.evaluate(script)
    await page.evaluate(openShared, options)
    return page
  }

  const first = await openTab()
  const second = await openTab()
  // Exposed on the second page alone, so that its script can close the first one.
  await second.exposeFunction('closeOther', () => first.close())
  const directory = await second.evaluate(typeOver, TYPED)
  // A file that does not exist yet makes the read throw, which counts as one more failed try. The
  // whole text is compared, so order and number of the words count too.
  await vi.waitFor(() =>
    expect(readFileSync(join(directory, 'typed.txt'), 'utf8')).toBe(`${TYPED.join('\n')}\n`),
  )
})

// No page is opened here: the approver `A page` and the `device` among the paired keys rest on
// what the services kept from before this test.
it('lets the other computer in once its code was compared, and out when it is unpaired', async () => {
  const status = { type: 'status' } as const
  const { asking } = await laptop.environment({ type: 'request-join' })
  expect(asking).toMatchObject({ state: 'pending', approvers: expect.arrayContaining(['A page']) })
  const request = await vi.waitFor(async () => {
    const { joinRequests = [] } = await studio.environment(status)
    expect(joinRequests).toHaveLength(1)
    return joinRequests[0]!
  })
  expect(request.code).toBe(asking?.code)
  const { requestId, code } = request
  // The right request with a wrong code is refused, and the request outlives the attempt, as the
  // next call allows it with the right code.
  const wrong = { type: 'allow-join', requestId, code: 'AAAA-AAAA-AAAA' } as const
  await expect(studio.environment(wrong)).rejects.toThrow('not waiting any more')
  await studio.environment({ type: 'allow-join', requestId, code })
  const joined = await vi.waitFor(async () => {
    const now = await laptop.environment(status)
    expect(now.keyring).toBe('member')
    return now
  })
  expect(joined.asking).toBeUndefined()
  // Sorted, because the order of the paired keys is not part of the promise. The two environments
  // are the two computers.
  expect(joined.paired.map(({ role }) => role).sort()).toEqual([
    'device',
    'environment',
    'environment',
  ])

  // Asks the cloud instead of the computers, so this is its own view of both.
  const servers = await cloudAnswer(laptop, 'GET', '/api/environments')
  expect(servers).toMatchObject([{ online: true }, { online: true }])

  const own = joined.paired.find(({ self }) => self)!
  // Removal takes two steps: the studio signs it for the laptop's fingerprint, and the cloud is
  // then given that signature together with the same fingerprint.
  const { removal } = await studio.environment({
    type: 'sign-removal',
    fingerprints: [own.fingerprint],
  })
  await cloudAnswer(studio, 'POST', '/api/environments/removeKey', {
    fingerprint: own.fingerprint,
    removal,
  })
  // The laptop ends up with no paired keys at all, while the studio keeps two of the three: only
  // the laptop's own is gone.
  await vi.waitFor(async () => {
    expect(await laptop.environment(status)).toMatchObject({ keyring: 'outside', paired: [] })
    expect((await studio.environment(status)).paired).toHaveLength(2)
  })
})
