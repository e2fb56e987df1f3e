/** The thread of the host in which the relay runs. */

import { parentPort } from 'node:worker_threads'
import { type Relay, startRelay } from '@zarvo/relay'
import { answerThread, type ThreadQuestion } from '../base/port.ts'
import type { RelayStart } from '../relay/host-module.ts'
import { systemOfProcess } from './system.ts'

const { log } = systemOfProcess()
let relay: Relay | undefined

async function start(options: RelayStart) {
  relay = await startRelay({ ...options, host: '127.0.0.1', log })
}

parentPort?.on('message', (message: ThreadQuestion<RelayStart> | 'end') => {
  if (message !== 'end') return void answerThread(message, start, log)
  void Promise.resolve(relay?.close()).then(() => parentPort?.close())
})
parentPort?.postMessage('ready')
