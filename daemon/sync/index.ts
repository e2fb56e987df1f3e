/**
 * How the content on this device stands with the cloud. The cloud on this computer keeps the very
 * files that the service works in, so nothing waits to be sent and nothing can disagree. With a cloud
 * elsewhere this device has copies, and the content thread answers for them.
 */

import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { JsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import type { SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { ContentSync, DeviceDescription } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'
import { holdStore, storesOf } from '../store-list/index.ts'

/** What is asked of content that waits for the cloud, or that the cloud refused: there is none. */
const COMMANDS = [
  'status',
  'prepare',
  'refresh-workspaces',
  'remove-device',
  'resolve-attention',
  'export-attention',
  'export-unsent',
  'fetch-file',
]

/** What is asked of the content itself. */
const QUESTIONS = ['query', 'search']

/** Asks the content thread, which may take long. */
export type AskContent = (question: JsonObject) => Promise<Partial<SyncStatus>>

export function openSync(
  context: Context,
  device: DeviceDescription,
  ask: AskContent,
): ContentSync {
  const { environment, log } = context.system
  return environment.ZARVO_CLOUD_URL
    ? followingCloud(ask, log.fault)
    : withCloudHere(context, device, ask)
}

function followingCloud(ask: AskContent, fault: (failure: unknown) => void): ContentSync {
  return {
    // The thread notices who has signed in.
    prepare: () => undefined,
    answer: (command) => ask(command) as Promise<SyncStatus>,
    hear(change) {
      ask({ type: 'hear', change }).catch(fault)
    },
    async leave(discardUnsent) {
      await ask({ type: 'leave', discardUnsent })
    },
  }
}

function withCloudHere(context: Context, device: DeviceDescription, ask: AskContent): ContentSync {
  const { folder, log } = context.system
  const state = context.use(openState)

  async function devicesAfter(command: SyncCommand, ownId: string): Promise<Partial<SyncStatus>> {
    const { type, deviceId, removal } = command
    const isRemoval = type === 'remove-device'
    try {
      const answer = await ask(isRemoval ? { type, deviceId, removal } : { type: 'devices' })
      if (answer.devices?.length) return answer
    } catch (failure) {
      if (isRemoval) log.fault(failure)
    }
    const here = { id: ownId, ...device, thisDevice: true }
    return { devices: [here], ...(isRemoval && { failure: 'refused' }) }
  }

  return {
    prepare({ storeId, accountId }) {
      if (!existsSync(join(folder.stores, `${storeId}.sqlite`))) return
      holdStore(state, { storeId, kind: 'personal', role: 'origin', accountId })
    },
    async answer(command, { storeId, accountId, deviceId, isRemoved }) {
      const isQuestion = QUESTIONS.includes(command.type)
      if (!isQuestion && !COMMANDS.includes(command.type)) {
        throw new Refusal('This version of the local Zarvo service does not offer that.')
      }
      const isLight = isQuestion || command.devices === false
      const isHere = storesOf(state, accountId).some((store) => store.storeId === storeId)
      return {
        state: isRemoved ? 'removed' : isHere ? 'synced' : 'preparing',
        ...(!isHere && { failure: 'cloud' }),
        storeId,
        pending: 0,
        pendingResources: [],
        attention: [],
        workspaces: [],
        ...(isQuestion && (await ask(command))),
        // Other computers may work with the cloud that this one runs.
        ...(!isLight && (await devicesAfter(command, deviceId))),
      }
    },
    hear: () => undefined,
    leave: () => Promise.resolve(),
  }
}
