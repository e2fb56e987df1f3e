/** Runs in a page: how long a key takes to another computer and back, and over a bare socket. */

import type * as relay from '../../client/modules/relay-channel/index.ts'

interface Page {
  relay: typeof relay
  /** Lets this page's key in. */
  admit(fingerprint: string): Promise<void>
  ticketFor(): Promise<{ relay: string; ticket: string }>
}

interface Options {
  environmentId: string
  environmentKey: number[]
  echo: string
  keys: number
  runs: number
}

/** The time of one key in milliseconds: for each run over a bare socket, and through the relay. */
export async function pressKeys(options: Options): Promise<[bare: number, relayed: number][]> {
  const { relay, admit, ticketFor } = globalThis as unknown as Page
  const { relayChannel } = relay
  const device = await relayChannel.deviceKey(relayChannel.memoryDeviceKeys())
  await admit(device.fingerprint)
  const channel = relayChannel.connectEnvironment({
    environmentId: options.environmentId,
    environmentKey: Uint8Array.from(options.environmentKey),
    device,
    ticket: ticketFor,
  })
  await channel.ready()

  const socket = new WebSocket(options.echo)
  await new Promise((resolve) => socket.addEventListener('open', resolve))
  const pressBare = () =>
    new Promise((resolve) => {
      socket.addEventListener('message', resolve, { once: true })
      socket.send('{"type":"request","method":"key","params":"a"}')
    })
  const press = () => channel.request('key', 'a')

  async function time(pressOne: () => Promise<unknown>) {
    const started = performance.now()
    for (let key = 0; key < options.keys; key += 1) await pressOne()
    return (performance.now() - started) / options.keys
  }
  const times: [number, number][] = []
  // By turns, so that whatever else the machine does slows both alike.
  for (let run = 0; run < options.runs; run += 1)
    times.push([await time(pressBare), await time(press)])
  channel.close()
  socket.close()
  return times
}
