/**
 * This computer among the person's devices: its place in their keyring, and the encrypted channels on
 * which the others work here. No answer to a window waits for the relay, or long for the cloud.
 */

import { join } from 'node:path'
import { fieldsOf } from '@zarvo/basics/json'
import { wait } from '@zarvo/basics/node/wait'
import { Refusal } from '@zarvo/basics/refusal'
import { MINUTE } from '@zarvo/basics/time'
import {
  REMOTE_PROTOCOL,
  SERVER_UPDATE_METHODS,
} from '@zarvo/contracts/daemon/content/server-updates'
import type { EnvironmentAccess } from '@zarvo/contracts/daemon/environment-access'
import { CHANNEL_METHODS } from '@zarvo/contracts/relay'
import {
  type AskEnvironments,
  type DeviceDescription,
  openAccount,
  type OwnEnvironment,
} from '../account/index.ts'
import type { ChannelMethods } from '../base/channel-method.ts'
import type { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { readJsonFile } from '@zarvo/basics/node/private-file'
import { openState } from '../base/state.ts'
import { within } from '../base/within.ts'
import { openSignals } from '../signals/index.ts'
import { DeviceAnswers } from './answers.ts'
import { Channels } from './channels.ts'
import { CLOUD_PATIENCE, type CloudLinkOptions, openCloudLink } from './cloud-link.ts'
import { type DirectChannels, openDirectChannels } from './direct.ts'
import { enroll } from './enrolment.ts'
import { environmentKey, type EnvironmentKey, renewKey } from './key.ts'
import { Keyring } from './keyring.ts'
import { Member } from './member.ts'

export interface DevicesOptions extends Omit<CloudLinkOptions, 'now'> {
  device: DeviceDescription
}

export interface Devices extends OwnEnvironment {
  module: StartModule
}

/** How long a computer waits that the cloud does not know any more, in milliseconds. */
const EXPELLED_PAUSE = 5000

/** Who is signed in, and how the cloud is asked for them. */
interface Person {
  ask: AskEnvironments
  accountId: string
}

export function openDevices(context: Context, options: DevicesOptions): Devices {
  const { system } = context
  const { device } = options
  const account = context.use(openAccount)
  const answers = new Map<string, DeviceAnswers>()
  const build = fieldsOf(readJsonFile(join(system.programs, 'build.json')))
  const version = String(build.version ?? '')
  /** Only the process that becomes the host makes one. */
  let key: EnvironmentKey | undefined
  let enrollment: EnvironmentAccess['enrollment'] = 'signed-out'
  let person: Person | undefined
  /** Whom it trusts, as far as it knows while the cloud is away. */
  let keyring: Keyring | undefined
  /** This computer in the account, once the cloud has taken it. */
  let member: Member | undefined
  let following = new AbortController()
  let direct: DirectChannels | undefined
  let methods: ChannelMethods = {}
  let told = ''

  const ownKey = () => (key ??= environmentKey(context, device.name))
  const channels = new Channels({
    key: ownKey,
    deviceOf(fingerprint) {
      const found = keyring?.trusted.get(fingerprint)
      return found?.role === 'device' ? { key: fingerprint, label: found.label } : undefined
    },
    pairing: (hello) => member?.pairing.methods(hello),
    answersOf(fingerprint) {
      const found =
        answers.get(fingerprint) ?? new DeviceAnswers(context.use(openState), fingerprint)
      answers.set(fingerprint, found)
      return found
    },
    methods: () => methods,
    log: system.log,
  })

  function status(): EnvironmentAccess {
    return {
      enrollment,
      connection: 'stopped',
      keyring: keyring?.isMember ? 'member' : 'outside',
      paired: [...(keyring?.trusted.values() ?? [])].map((found) => ({
        fingerprint: found.fingerprint,
        label: found.label,
        ...(found.fingerprint === key?.fingerprint && { self: true as const }),
        role: found.role,
        ...(found.deviceId !== undefined && { deviceId: found.deviceId }),
        ...(found.environmentId !== undefined && { environmentId: found.environmentId }),
        key: found.key,
      })),
      ...member?.status(),
    }
  }

  /** Windows read again what has changed for them. */
  function changed() {
    channels.check()
    const now = JSON.stringify(status())
    if (now === told) return
    told = now
    context.use(openSignals).raise('environment')
  }

  const serverUpdate = { phase: 'source', channel: 'beta', version } as const
  const ownMethods: ChannelMethods = {
    [CHANNEL_METHODS.status]: { act: channelStatus },
    [CHANNEL_METHODS.statusEvents]: {
      // What it tells stays the same for as long as this process lives.
      subscribe: () => ({ reply: channelStatus(), stop: () => undefined }),
    },
    [SERVER_UPDATE_METHODS.check]: { act: () => serverUpdate },
  }

  function channelStatus() {
    return {
      name: device.name,
      version,
      protocol: REMOTE_PROTOCOL,
      update: serverUpdate,
      ...(direct && { direct: { port: direct.port } }),
    }
  }

  /** Ends what this computer does in the account; devices may come again. */
  function leave() {
    following.abort()
    following = new AbortController()
    member?.close()
    member = undefined
    channels.endAll()
  }

  /** Takes part in the account of whoever is signed in, as soon as the cloud can be reached. */
  async function enter(again: boolean): Promise<void> {
    leave()
    keyring = person && new Keyring(context, ownKey(), person.accountId)
    enrollment = person ? 'waiting' : 'signed-out'
    changed()
    if (!person || !keyring) return
    const { signal } = following
    const [own, { now }] = [ownKey(), system]
    const taken = await enroll({ ...person, key: own, device, version, now, again }, signal)
    if (!taken || signal.aborted) return
    if ('refused' in taken) enrollment = taken.refused
    else {
      const cloud = openCloudLink({ ...options, now }, own, taken.credential)
      const { name } = device
      const { ask } = person
      const expelled = () => {
        leave()
        enrollment = 'waiting'
        changed()
        comeBack(following.signal).catch(system.log.fault)
      }
      member = new Member({
        context,
        key: own,
        name,
        keyring,
        cloud,
        ask,
        channels,
        changed,
        expelled,
      })
      enrollment = 'enrolled'
    }
    changed()
  }

  /** Unless somebody else has signed in meanwhile, or the same person anew. */
  async function comeBack(signal: AbortSignal) {
    await wait(EXPELLED_PAUSE, signal)
    if (!signal.aborted) await enter(false)
  }

  return {
    follow(ask, isNew) {
      const accountId = account.person()?.accountId
      person = ask && accountId !== undefined ? { ask, accountId } : undefined
      enter(isNew).catch(system.log.fault)
    },

    async answer(command) {
      if (command.type === 'status') return status()
      const isToJoin = command.type === 'request-join' || command.type === 'pairing-code'
      if (isToJoin && keyring?.isRemoved(ownKey().fingerprint)) {
        // A key that was struck never comes back.
        key = renewKey(context, device.name)
        await within(CLOUD_PATIENCE, enter(true))
      }
      if (!member) {
        throw new Refusal('This computer is not connected to your account yet. Try again soon.')
      }
      const answer = await member.answer(command)
      changed()
      return { ...status(), ...answer }
    },

    async signRemovalOf(deviceId) {
      const keys = [...(keyring?.trusted.values() ?? [])]
      const own = keys.filter((one) => one.deviceId === deviceId)
      return keyring?.signRemoval(own.map(({ fingerprint }) => fingerprint))
    },

    module: async () => {
      direct = await openDirectChannels(channels, ownKey().environmentId)
      const rounds = setInterval(() => {
        for (const one of answers.values()) one.forget()
      }, MINUTE)
      return {
        serveDevices(offered) {
          methods = { ...offered, ...ownMethods }
        },
        close() {
          clearInterval(rounds)
          leave()
          direct?.close()
        },
      }
    },
  }
}
