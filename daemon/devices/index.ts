/**
 * This computer among the person's devices: its place in their keyring, and the encrypted channels on
 * which the others work here. No answer to a window waits for the relay, or long for the cloud.
 */

import { join } from 'node:path'
import { fieldsOf } from '@zarvo/basics/json'
import { wait } from '@zarvo/basics/node/wait'
import { Refusal } from '@zarvo/basics/refusal'
import { MINUTE } from '@zarvo/basics/time'
import type { EnvironmentMethods } from '@zarvo/contracts/cloud/environments'
import {
  REMOTE_PROTOCOL,
  SERVER_UPDATE_METHODS,
} from '@zarvo/contracts/daemon/content/server-updates'
import type { EnvironmentAccess } from '@zarvo/contracts/daemon/environment-access'
import { CHANNEL_METHODS } from '@zarvo/contracts/relay'
import {
  type AskEnvironments,
  CloudRefusal,
  type DeviceDescription,
  openAccount,
  type OwnEnvironment,
} from '../account/index.ts'
import type { ChannelMethods } from '../base/channel-method.ts'
import type { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { readJsonFile } from '@zarvo/basics/node/private-file'
import { openState } from '../base/state.ts'
import { openSignals } from '../signals/index.ts'
import { DeviceAnswers } from './answers.ts'
import { Channels } from './channels.ts'
import { type DirectChannels, openDirectChannels } from './direct.ts'
import { environmentKey, type EnvironmentKey, renewKey } from './key.ts'
import { Keyring } from './keyring.ts'
import { Member, type MemberOptions } from './member.ts'

export interface DevicesOptions extends MemberOptions {
  device: DeviceDescription
}

export interface Devices extends OwnEnvironment {
  module: StartModule
}

/** Between attempts to enroll, in seconds; the last one goes on. */
const ENROLMENT_PAUSES = [5, 30, 120, 600]

/** How long a computer waits that the cloud does not know any more, in milliseconds. */
const EXPELLED_PAUSE = 5000

type Enrolment = EnvironmentAccess['enrollment']

/** What the cloud says when it does not take this computer. */
const REFUSED: Record<string, Enrolment> = {
  taken: 'taken',
  removed: 'removed',
  'device-removed': 'removed',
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
  let enrollment: Enrolment = 'signed-out'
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

  function leave() {
    following.abort()
    following = new AbortController()
    member?.close()
    member = undefined
  }

  /** `again` takes back a computer that was removed. */
  async function enroll(ask: AskEnvironments, accountId: string, again: boolean) {
    const { signal } = following
    const expelled = () => {
      leave()
      enrollment = 'waiting'
      changed()
      void wait(EXPELLED_PAUSE, following.signal).then(() => enroll(ask, accountId, false))
    }
    for (let attempt = 0; !signal.aborted; attempt += 1) {
      const own = ownKey()
      const present = (keyring ??= new Keyring(context, own, accountId))
      const at = system.now().getTime()
      const signature = await own.signEnrolment(accountId, at)
      const request: Parameters<EnvironmentMethods['enrollDesktop']>[0] = {
        environmentId: own.environmentId,
        name: device.name,
        publicKey: own.text,
        platform: device.platform as 'linux',
        version,
        harnesses: [],
        ...(again && { again }),
        at,
        signature,
      }
      try {
        const { credential } = await ask('enrollDesktop', request)
        if (signal.aborted) return
        const host = {
          context,
          key: own,
          name: device.name,
          keyring: present,
          credential,
          ask,
          channels,
          changed,
          expelled,
        }
        const entered = new Member(host, options)
        // A key that was removed never comes back, and the person has signed in anew.
        if (again && (await entered.isRemoved())) {
          entered.close()
          key = renewKey(context, device.name)
          keyring = undefined
          continue
        }
        member = entered
        enrollment = 'enrolled'
        return changed()
      } catch (failure) {
        const refused = failure instanceof CloudRefusal ? REFUSED[failure.code ?? ''] : undefined
        if (signal.aborted) return
        enrollment = refused ?? 'waiting'
        changed()
        if (refused) return
      }
      const pause = ENROLMENT_PAUSES[attempt] ?? ENROLMENT_PAUSES.at(-1) ?? 0
      await wait(pause * 1000, signal)
    }
  }

  return {
    follow(ask, isNew) {
      leave()
      const person = account.person()
      enrollment = ask ? 'waiting' : 'signed-out'
      keyring = ask && person && new Keyring(context, ownKey(), person.accountId)
      changed()
      if (ask && person) enroll(ask, person.accountId, isNew).catch(system.log.fault)
    },

    async answer(command) {
      if (command.type === 'status') return status()
      if (!member) {
        throw new Refusal('This computer is not connected to your account yet. Try again soon.')
      }
      const answer = await member.answer(command)
      changed()
      return { ...status(), ...answer }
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
          channels.endAll()
          direct?.close()
        },
      }
    },
  }
}
