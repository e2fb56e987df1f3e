/*
 * Opens several tabs of one browser and checks that they work through a single channel to the
 * environment. The tab in the lead holds the connection, and the lead moves when tabs are shown,
 * hidden or closed. Requests of all tabs end up in ran, and followers holds one entry for each
 * live subscription, so the two show lost, doubled or reordered work.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Browser } from './tabs.ts'
import { Wire } from './wire.ts'

let wire: Wire
let browser: Browser
let ran: unknown[]
/** What the environment tells whoever follows it. */
let followers: Set<(event: unknown) => void>

beforeEach(() => {
  ran = []
  followers = new Set()
  wire = new Wire({
    type: { act: (params) => void ran.push(params) },
    refuse: {
      act() {
        throw Object.assign(new Error('No.'), { code: 'never' })
      },
    },
    follow: {
      subscribe(_params, _device, send) {
        followers.add(send)
        return { reply: 'following', stop: () => followers.delete(send) }
      },
    },
  })
  browser = new Browser(wire)
})
afterEach(() => wire.remove())

const numbers = (count: number) => Array.from({ length: count }, (_, at) => at)

it('gives all tabs one channel', async () => {
  const [first, second] = [browser.openTab(), browser.openTab()]
  const heard = vi.fn()
  await Promise.all([first.channel.ready(), second.channel.ready()])
  second.channel.subscribe('follow', undefined, heard)
  await second.channel.request('type', 'b')
  // Each request is awaited before the next, so ran has to show b before a, whichever tab leads.
  await first.channel.request('type', 'a')
  for (const tell of followers) tell('news')
  await vi.waitFor(() => expect(heard.mock.calls).toEqual([['news']]))
  await expect(second.channel.request('refuse')).rejects.toMatchObject({ answered: true })
  expect(ran).toEqual(['b', 'a'])
  expect(wire.sockets.size).toBe(1)
  first.channel.close()
  second.channel.close()
})

it('goes on typing in order while the lead changes, and ends no subscription', async () => {
  const tabs = [browser.openTab(), browser.openTab()] as const
  const ended = vi.fn()
  for (const { channel } of tabs) {
    await channel.ready()
    channel.subscribe('follow', undefined, () => undefined, ended)
  }
  const typed = tabs.map(async ({ channel }, tab) => {
    const asked: Promise<unknown>[] = []
    for (const at of numbers(150)) {
      if (at >= 4) await asked[at - 4]
      // The person turns to the other tab again and again.
      if (tab === 0 && at % 30 === 15) {
        // Happens at 15, 45, 75, 105 and 135: the second tab is shown at 15, 75 and 135, the first
        // at 45 and 105. Requests are still unanswered each time.
        tabs[at % 60 < 30 ? 0 : 1].show(false)
        tabs[at % 60 < 30 ? 1 : 0].show(true)
      }
      asked.push(channel.request('type', [tab, at]))
    }
    await Promise.all(asked)
  })
  await Promise.all(typed)
  for (const tab of [0, 1]) {
    // Order is promised within a tab only; how the two mix is left open.
    const own = (ran as number[][]).filter(([from]) => from === tab).map(([, at]) => at)
    expect(own).toEqual(numbers(150))
  }
  expect(ended).not.toHaveBeenCalled()
  // Subscriptions of an earlier lead may take a moment to stop, so this waits until one for each
  // tab is left.
  await vi.waitFor(() => expect(followers.size).toBe(2))
  for (const { channel } of tabs) channel.close()
})

it('passes the lead on when its tab closes', async () => {
  const [first, second] = [browser.openTab(), browser.openTab()]
  await second.channel.ready()
  const ended = vi.fn()
  first.channel.subscribe('follow', undefined, () => undefined, ended)
  first.channel.close()
  expect(ended.mock.calls).toEqual([[expect.objectContaining({ code: 'closed' })]])
  await second.channel.request('type', 'on')
  expect(ran).toEqual(['on'])
  second.channel.close()
  await expect(second.channel.ready()).rejects.toMatchObject({ code: 'closed' })
})
