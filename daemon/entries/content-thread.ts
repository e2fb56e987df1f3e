/**
 * The host's second thread, for work on content that may take long: the first one carries keys to
 * terminals and must never wait. It tells the cloud's origin, and answers questions about content.
 */

import { randomBytes } from 'node:crypto'
import { parentPort } from 'node:worker_threads'
import type { JsonObject } from '@zarvo/basics/json'
import { HOUR } from '@zarvo/basics/time'
import type { SyncCommand } from '@zarvo/contracts/daemon/account'
import type { SignedRecord } from '@zarvo/contracts/relay'
import { CloudPlace } from '../account/cloud-place.ts'
import { Cloud } from '../account/cloud.ts'
import { openAccount } from '../account/index.ts'
import { presentSecrets } from '../account/secrets.ts'
import { Context } from '../base/context.ts'
import { answerThread, failThread, type ThreadQuestion } from '../base/port.ts'
import { relayOfCloud } from '../relay/index.ts'
import { openSignals } from '../signals/index.ts'
import { openStores } from '../stores/index.ts'
import { devicesAt } from '../sync/devices.ts'
import { openFollower, type StoreChange } from '../sync/follower.ts'
import { answerQuestion } from '../sync/questions.ts'
import { openVault, SIGN_UP_KEY } from '../vault/index.ts'
import { systemOfProcess } from './system.ts'

const system = systemOfProcess()
const { folder, now, log, environment } = system
const context = new Context(system)
const ended = new Promise<void>((end) => {
  parentPort?.on('message', (message: ThreadQuestion<JsonObject> | 'end') => {
    if (message === 'end') return end()
    void answerThread(message, respond, log)
  })
})

const { ZARVO_CLOUD_URL: elsewhere } = environment

const place = new CloudPlace()
const cloud = new Cloud(place, fetch)
const secrets = () => presentSecrets(context)
const devices = devicesAt(cloud, secrets)
const follower = elsewhere ? openFollower(context, { cloud, secrets, devices }) : undefined

async function respond(question: JsonObject): Promise<unknown> {
  const { type } = question
  if (type === 'hear') return follower?.hear(question.change as StoreChange | undefined)
  if (type === 'leave') return follower?.leave(question.discardUnsent === true)
  if (follower) return follower.answer(question as SyncCommand)
  if (type === 'remove-device') {
    await devices.remove(String(question.deviceId), question.removal as SignedRecord | undefined)
  } else if (type !== 'devices') return answerQuestion(question, context)
  return { devices: await devices.list(context.use(openAccount).person()?.deviceId ?? '') }
}

/** Unless a setting names a cloud elsewhere, one runs here, over the files that the service uses. */
async function cloudHere() {
  const { startCloud } = await import('@zarvo/cloud')
  const { ring, listen } = context.use(openSignals)
  const signUpKey = randomBytes(32).toString('hex')
  context.use(openVault).keep(SIGN_UP_KEY, signUpKey)
  const options = { signUpKey, clock: now, committed: ring, listen, log }
  return startCloud({
    dataFolder: folder.cloud,
    storesFolder: folder.stores,
    embedded: true,
    bytes: context.use(openStores).bytes,
    relay: relayOfCloud(context),
    ...options,
  })
}

function keepUp() {
  try {
    context.use(openStores).keepUp()
    follower?.keepUp()
  } catch (failure) {
    // What could not be done now is done an hour later.
    log.fault(failure)
  }
}

async function run() {
  context.use(openVault).drop(SIGN_UP_KEY)
  const here = elsewhere ? undefined : await cloudHere()
  place.found(here?.origin ?? new URL(elsewhere ?? '').origin)
  parentPort?.postMessage(place.origin)
  keepUp()
  const hourly = setInterval(keepUp, HOUR)
  await ended
  clearInterval(hourly)
  await follower?.close()
  await here?.close()
  context.close()
  // The thread ends once nothing more can be asked of it.
  parentPort?.close()
}

run().catch(failThread)
