/** Runs in a page: pairs with another computer, and types into a terminal there while its line breaks. */

import type { RemoteTerminal } from '@zarvo/contracts/daemon/content/terminal-channel'
import type * as relay from '../../client/modules/relay-channel/index.ts'
import type { KeyringListing } from '../../sync-core/index.ts'

/** What the test puts into the page. */
interface Page {
  relay: typeof relay
  ticketFor(environmentId: string): Promise<{ relay: string; ticket: string }>
  readKeyring(): Promise<KeyringListing>
  cut(): Promise<void>
  /** Closes the tab that opened the channel. */
  closeOther(): Promise<void>
  channel: relay.RelayConnection
}

interface Options {
  code: string
  accountId: string
  deviceId: string
}

/** Pairs, unless another tab has, and opens the channel that all tabs share. */
export async function openShared({ code, accountId, deviceId }: Options): Promise<void> {
  const page = globalThis as unknown as Page
  const { relay, ticketFor, readKeyring } = page
  const { relayChannel } = relay
  const keys = relayChannel.indexedDeviceKeys('test')
  const { environmentId } = await relayChannel.pairWithCode({
    code,
    keys,
    keyring: readKeyring,
    accountId,
    ticket: ticketFor,
    label: 'A page',
    deviceId,
  })
  const device = await relayChannel.deviceKey(keys)
  const trust = { environmentId, accountId, anchor: device.anchor ?? '' }
  // The channel is left on the page itself, where `typeOver` picks it up, so this function must
  // have finished before that one is called.
  page.channel = relayChannel.sharedEnvironment({
    environmentId,
    environmentKey: relayChannel.trustedEnvironmentKey({ ...trust, keyring: await readKeyring() }),
    device,
    ticket: () => ticketFor(environmentId),
  })
  await page.channel.ready()
}

/** Answers the folder in which the lines were written down. */
export async function typeOver(typed: string[]): Promise<string> {
  const { relay, channel, cut, closeOther } = globalThis as unknown as Page
  const { relayChannel } = relay
  const created = await channel.request('terminals.create', { cols: 80, rows: 24 })
  const { terminal } = created as { terminal: RemoteTerminal }

  const bridge = relayChannel.relayTerminalBridge(channel, (error) => String(error))
  const target = { id: terminal.id, subscriptionId: crypto.randomUUID() }
  let screen = ''
  // An event is looked at for both parts separately, since it may carry text, a delivery to
  // acknowledge, or both.
  bridge.subscribe(target, (event) => {
    if ('data' in event) screen += event.data
    if ('delivery' in event) void bridge.acknowledge(target, event.delivery)
  })
  // Searches everything that was shown since the start, and has no time limit of its own: text
  // that never comes keeps it waiting.
  const shows = async (text: string) => {
    while (!screen.includes(text)) await new Promise((resolve) => setTimeout(resolve, 20))
  }
  const writes: Promise<unknown>[] = []
  // Lets at most four writes be open at once. The fifth waits for the first, the sixth for the
  // second; with fewer than four before it, `at(-4)` is undefined and nothing is waited for.
  const write = async (text: string) => {
    await writes.at(-4)
    writes.push(
      bridge.write(target, 'phone', text).then((result) => {
        if (!result.ok) throw new Error(result.error)
      }),
    )
  }

  // The shell prints `ready`, but the command as typed reads `rea""dy`, so its echo cannot be
  // mistaken for the answer.
  await write('stty -echo; echo rea""dy; cat > typed.txt\r')
  await shows('ready')
  for (const [at, line] of typed.entries()) {
    if (at % 40 === 20) void cut()
    if (at === 90) void closeOther()
    // Each letter is a write of its own, so one that is lost, doubled or out of place shows in the
    // file.
    for (const letter of `${line}\n`) await write(letter)
  }
  // `write` only waits for the fourth last, so the rest are awaited here, and a failed one is
  // thrown.
  await Promise.all(writes)
  // Control+D ends `cat` because the last line was completed with a line break; the shell then
  // reads the rest.
  await write('\x04echo do""ne\r')
  await shows('done')
  await channel.request('terminals.remove', { id: terminal.id })
  channel.close()
  return terminal.directory
}
