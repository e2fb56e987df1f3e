/**
 * Keeps this device's copies of the account's content equal with a cloud elsewhere, for as long as the
 * host runs: once somebody has signed in it makes the copies, and from then on a round follows each
 * change here and there. It works in the host's content thread.
 */

import { Refusal } from '@zarvo/basics/refusal'
import { DAY } from '@zarvo/basics/time'
import type { SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import { type Cloud, openAccount, type Secrets } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { within } from '../base/within.ts'
import { openSignals } from '../signals/index.ts'
import { isQuestion, syncCommands } from './commands.ts'
import { openCopies } from './copies.ts'
import type { AccountDevices } from './devices.ts'
import { openEarlier } from './earlier.ts'
import { type Failure, linkTo } from './link.ts'
import { openRounds, type StoreChange } from './rounds.ts'
import { statusOf } from './status.ts'
import { hasUnsent } from './unsent.ts'

export type { StoreChange } from './rounds.ts'

/** What whoever signs out waits for their last changes to arrive. */
const LAST_PATIENCE = 5000
/** How long the cloud may have been brought back from a backup, and still lose nothing. */
const SENT_KEPT = 30 * DAY

export interface Follower {
  answer(command: SyncCommand): Promise<SyncStatus>
  /** The cloud told of a change in a store; without one, anything may have changed. */
  hear(change?: StoreChange): void
  leave(discardUnsent: boolean): Promise<void>
  keepUp(): void
  /** Resolves when nothing of it runs any more. */
  close(): Promise<void>
}

export interface FollowerOptions {
  cloud: Cloud
  secrets: () => Secrets | undefined
  devices: AccountDevices
}

export function openFollower(
  context: Context,
  { cloud, secrets, devices }: FollowerOptions,
): Follower {
  const account = context.use(openAccount)
  const signals = context.use(openSignals)
  /** Of the last thing that somebody asked for. */
  let failure: Failure | undefined
  let told = ''
  /** What a request under way is broken off by. */
  let line = new AbortController()
  const link = linkTo(cloud, secrets, () => line.signal)
  const copies = openCopies(context, { cloud, secrets, link })
  const earlier = openEarlier(context)
  const rounds = openRounds(context, {
    copies,
    earlier,
    link,
    changed: tellIfChanged,
    ended(found) {
      const signedIn = account.read()
      // Only what keeps the copy from being made is told.
      if (!signedIn || copies.personal(signedIn)) return
      failure = found
      tellIfChanged()
    },
  })
  const commands = syncCommands(context, { copies, earlier, link, rounds, devices })

  /** Windows read the status again when it has become another. */
  function tellIfChanged() {
    const signedIn = account.read()
    const status = signedIn
      ? JSON.stringify(statusOf(signedIn, { copies, earlier, rounds, failure }))
      : ''
    if (status === told) return
    told = status
    signals.raise('sync')
  }

  /** Something was saved here, or somebody has signed in. */
  function look() {
    const signedIn = account.read()
    if (signedIn && !signedIn.isRemoved) {
      const isChanged = copies.personal(signedIn)
        ? copies.all(signedIn).some(({ replica }) => replica.pending > 0)
        : !failure && !earlier.counts
      if (isChanged) rounds.soon()
    }
    tellIfChanged()
  }

  const stopListening = signals.listen(look)

  return {
    async answer(command) {
      const signedIn = account.read()
      if (!signedIn) throw new Refusal('Sign in to Zarvo first.')
      const act = commands[command.type]
      if (!act) throw new Refusal('This version of the local Zarvo service does not offer that.')
      const isAction = !isQuestion(command) && command.type !== 'status'
      if (isAction) failure = undefined
      const { failure: found, ...more } = (await act(command, signedIn)) ?? {}
      if (isAction) failure = found
      const isWhole = !isQuestion(command) && command.devices !== false
      const listed = isWhole && { devices: await devices.list(signedIn.deviceId) }
      const present = account.read() ?? signedIn
      const status = statusOf(present, { copies, earlier, rounds, failure })
      return { ...status, ...listed, ...more }
    },

    hear: rounds.hear,

    /** The copies go with the person, and what the cloud does not have stays beside them. */
    async leave(discardUnsent) {
      const signedIn = account.read()
      if (!signedIn) return
      const all = copies.all(signedIn)
      if (all.some(({ replica }) => replica.pending > 0) && !signedIn.isRemoved) {
        await within(
          LAST_PATIENCE,
          rounds.sendAll().then(() => undefined),
        )
      }
      if (!discardUnsent && all.some(hasUnsent)) {
        throw new Refusal('Some changes on this device are not in Zarvo’s cloud yet.')
      }
      // A round under way has nothing to bring any more.
      line.abort()
      line = new AbortController()
      await rounds.between(() => copies.erase(all, signedIn))
      failure = undefined
    },

    keepUp() {
      const signedIn = account.read()
      const before = new Date(context.system.now().getTime() - SENT_KEPT)
      for (const { replica } of signedIn ? copies.all(signedIn) : []) replica.forgetSent(before)
    },

    async close() {
      stopListening()
      const ended = rounds.close()
      line.abort()
      await ended
    },
  }
}
