/** The thread of the host in which the relay runs. */

import { parentPort } from 'node:worker_threads'
import { MINUTE } from '@zarvo/basics/time'
import { type Relay, startRelay } from '@zarvo/relay'
import { answerThread, failThread, type ThreadQuestion } from '../base/port.ts'
import type { RelayStart } from '../relay/host-module.ts'
import { systemOfProcess } from './system.ts'

const { log } = systemOfProcess()
let relay: Promise<Relay> | undefined
let cloud: string | undefined

/** Also told when the cloud comes back at another place. */
async function start({ cloud: origin, ...options }: RelayStart) {
  cloud = origin
  if (!relay) {
    relay = startRelay({ ...options, cloud: () => cloud, host: '127.0.0.1', log })
    // The host starts another thread, and by then a full disk may have room again.
    relay.catch((failure: unknown) => setTimeout(failThread, MINUTE, failure))
  }
  await relay
}

parentPort?.on('message', (message: ThreadQuestion<RelayStart> | 'end') => {
  if (message !== 'end') return void answerThread(message, start, log)
  void Promise.resolve(relay?.then(({ close }) => close())).then(() => parentPort?.close())
})
parentPort?.postMessage('ready')
