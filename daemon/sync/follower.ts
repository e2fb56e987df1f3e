/**
 * Keeps this device's copies of the account's content equal with a cloud elsewhere, for as long as the
 * host runs: once somebody has signed in it makes the copies, and from then on a round follows each
 * change here and there. It works in the host's content thread.
 */

import { Pauses } from '@zarvo/basics/pauses'
import { Queue } from '@zarvo/basics/queue'
import { Refusal } from '@zarvo/basics/refusal'
import { DAY, MINUTE } from '@zarvo/basics/time'
import type { SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { SignedRecord } from '@zarvo/contracts/relay'
import type { Store } from '@zarvo/content-engine'
import { type Cloud, openAccount, type Secrets, type SignedIn } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { within } from '../base/within.ts'
import { openSignals } from '../signals/index.ts'
import { openStores } from '../stores/index.ts'
import { keepStore } from './backups.ts'
import { fetchFile, searchAlsoThere } from './cloud-files.ts'
import { openCopies } from './copies.ts'
import type { AccountDevices } from './devices.ts'
import { openEarlier } from './earlier.ts'
import { type Link, LinkFailure, linkTo, Unreachable } from './link.ts'
import { answerQuestion } from './questions.ts'
import { runRound, sendFiles } from './round.ts'
import { hasUnsent, keepUnsent, unsentIn } from './unsent.ts'

/** Between two rounds while somebody types, and after changes that came one upon the other. */
const SPACING = 300
/** A round that takes longer shows. */
const UNNOTICED = 500
/** How often the cloud is looked at though nothing was heard. */
const ROUNDS = 5 * MINUTE
const LISTED = 100
/** What whoever signs out waits for their last changes to arrive. */
const LAST_PATIENCE = 5000
/** How long the cloud may have been brought back from a backup, and still lose nothing. */
const SENT_KEPT = 30 * DAY

type Failure = NonNullable<SyncStatus['failure']>

export interface Follower {
  answer(command: SyncCommand): Promise<SyncStatus>
  /** The cloud told of a change in a store; without one, anything may have changed. */
  hear(change?: StoreChange): void
  leave(discardUnsent: boolean): Promise<void>
  keepUp(): void
  /** Resolves when nothing of it runs any more. */
  close(): Promise<void>
}

/** A store's feed goes up to here. */
export interface StoreChange {
  storeId: string
  sequence: number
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
  const { folder, now, log } = context.system
  const account = context.use(openAccount)
  const signals = context.use(openSignals)
  const stores = context.use(openStores)
  let line = new AbortController()
  const link: Link = linkTo(cloud, secrets, () => line.signal)
  const copies = openCopies(context, { cloud, secrets, link })
  const turns = new Queue()
  const pauses = new Pauses()
  const filePauses = new Pauses()
  /** Files on their way to the cloud. */
  let uploads: Promise<void> | undefined

  let isReached = false
  /** When the present round began. */
  let began: number | undefined
  let ended = 0
  /** The same by the clock on the wall, which goes on while the computer sleeps. */
  let lookedAt = now().getTime()
  let waiting: NodeJS.Timeout | undefined
  let failure: Failure | undefined
  let told = ''
  let isClosed = false
  const earlier = openEarlier(context)

  /** Whether every store has to be looked at, and which there are. */
  let isAllDue = true
  /** How far the cloud said that the feeds of stores go. */
  const heard = new Map<string, number>()

  const allOf = (signedIn: SignedIn) => [
    ...[copies.personal(signedIn)].filter((store) => store !== undefined),
    ...copies.shared(signedIn),
  ]

  function isDue({ identity: { storeId }, replica }: Store): boolean {
    const known = replica.seen?.sequence ?? 0
    return !replica.isFilled || replica.pending > 0 || (heard.get(storeId) ?? 0) > known
  }

  function stateOf(signedIn: SignedIn, store: Store | undefined): SyncStatus['state'] {
    if (signedIn.isRemoved) return 'removed'
    if (!store) return 'preparing'
    if (!isReached) return 'offline'
    if (store.replica.attention.length > 0) return 'needs-attention'
    const isLong = began !== undefined && performance.now() - began > UNNOTICED
    return isLong || store.replica.pending > 0 ? 'syncing' : 'synced'
  }

  function statusOf(signedIn: SignedIn): SyncStatus {
    const store = copies.personal(signedIn)
    const items = store?.replica.pendingItems(LISTED + 1) ?? []
    return {
      state: stateOf(signedIn, store),
      storeId: signedIn.storeId,
      pending: store?.replica.pending ?? 0,
      pendingResources: items.slice(0, LISTED),
      ...(items.length > LISTED && { pendingCut: true }),
      attention: store?.replica.attention ?? [],
      workspaces: copies.shared(signedIn).map(({ replica }) => ({
        pending: replica.pending,
        attention: replica.attention.length,
      })),
      ...(!store && earlier.counts && { earlier: earlier.counts }),
      ...(failure && { failure }),
    }
  }

  /** Windows read the status again when it has become another. */
  function tellIfChanged() {
    const signedIn = account.read()
    const status = signedIn ? JSON.stringify(statusOf(signedIn)) : ''
    if (status === told) return
    told = status
    signals.raise('sync')
  }

  function failureOf(reason: unknown): Failure {
    if (reason instanceof LinkFailure) {
      if (reason.code === 'device-removed') account.markRemoved()
      if (reason.status === 401) return 'signed-out'
      return reason.status >= 500 ? 'cloud' : 'refused'
    }
    return reason instanceof Unreachable ? 'offline' : 'unexpected'
  }

  /** One round for each store that needs one, or for all that there are. */
  async function followStores(signedIn: SignedIn, all: boolean) {
    const follow = async (store: Store) => {
      if (!all && !isDue(store)) return
      const isNew = !allOf(signedIn).includes(store)
      // What only devices wrote that never come back is nowhere else.
      const keepCopy = () => keepStore(folder.backups, store, stores.bytes, now())
      await runRound(store, link, keepCopy)
      if (isNew) copies.hold(store, signedIn)
    }
    await follow(copies.personal(signedIn) ?? copies.startPersonal(signedIn))
    const { begun, gone } = all ? await copies.compare(signedIn) : { begun: [], gone: [] }
    for (const store of gone) {
      if (hasUnsent(store)) keepUnsent(folder.backups, unsentOf([store], signedIn), now())
      copies.erase(store)
    }
    for (const store of [...copies.shared(signedIn), ...begun]) await follow(store)
  }

  /** One round at a time. Answers why it failed, if it did. */
  const run = () =>
    turns.run(async (): Promise<Failure | undefined> => {
      clearTimeout(waiting)
      waiting = undefined
      const signedIn = account.read()
      if (!signedIn || signedIn.isRemoved || isClosed) return undefined
      // The person first says what becomes of what they wrote before.
      if (!copies.personal(signedIn) && earlier.look()) {
        tellIfChanged()
        return undefined
      }
      began = performance.now()
      const shown = setTimeout(tellIfChanged, UNNOTICED + 1)
      const all = isAllDue
      isAllDue = false
      try {
        await followStores(signedIn, all)
        isReached = true
        pauses.reset()
        uploads ??= upload(allOf(signedIn)).finally(() => (uploads = undefined))
        return undefined
      } catch (reason) {
        if (isClosed) return undefined
        const found = failureOf(reason)
        if (found === 'unexpected') log.fault(reason)
        isReached = false
        isAllDue ||= all
        later(pauses.next())
        return found
      } finally {
        clearTimeout(shown)
        began = undefined
        ended = performance.now()
        lookedAt = now().getTime()
        if (!isClosed) tellIfChanged()
      }
    })

  async function upload(all: readonly Store[]) {
    const sent = () => {
      filePauses.reset()
      soon()
    }
    try {
      for (const store of all) await sendFiles(store, link, stores.bytes, sent)
    } catch (reason) {
      if (isClosed) return
      if (failureOf(reason) === 'unexpected') log.fault(reason)
      later(filePauses.next())
    }
  }

  /** A round after which nothing waits for its files any more. */
  async function sendAll(): Promise<Failure | undefined> {
    const found = await run()
    if (found || !uploads) return found
    await uploads
    return run()
  }

  function later(pause: number) {
    waiting ??= setTimeout(() => void begin(), pause).unref()
  }

  /** A round that nobody asked for. Only what keeps the copy from being made is told. */
  async function begin() {
    const found = await run()
    const signedIn = isClosed ? undefined : account.read()
    if (!signedIn || copies.personal(signedIn)) return
    failure = found
    tellIfChanged()
  }

  /** The first change goes at once, and what follows it together. */
  function soon() {
    if (began === undefined) later(Math.max(0, ended + SPACING - performance.now()))
    else later(SPACING)
  }

  function look() {
    const signedIn = account.read()
    if (signedIn && !signedIn.isRemoved) {
      const store = copies.personal(signedIn)
      const isChanged = store
        ? allOf(signedIn).some(({ replica }) => replica.pending > 0)
        : !failure && !earlier.counts
      if (isChanged && pauses.taken === 0) soon()
    }
    tellIfChanged()
  }

  type Act = (command: SyncCommand, signedIn: SignedIn) => Promise<Partial<SyncStatus> | void>

  function copyFor(signedIn: SignedIn) {
    const store = copies.personal(signedIn)
    if (!store) throw new Refusal('Your content is still being made ready on this device.')
    return store.replica
  }

  async function lookAtAll() {
    isAllDue = true
    failure = await run()
  }

  const acts: Record<string, Act> = {
    async status() {
      // A window that comes to sight asks, and the computer may have slept since.
      if (now().getTime() - lookedAt > MINUTE) hear()
    },
    prepare: lookAtAll,
    'refresh-workspaces': lookAtAll,
    async 'earlier-content'({ action }, signedIn) {
      if (action === 'join') earlier.join(copies.startPersonal(signedIn))
      else if (action === 'set-aside') earlier.setAside()
      else throw new Refusal('Choose what becomes of the content on this computer.')
      failure = await sendAll()
      // What joins is sent once the copy is whole.
      if (!failure && copies.startPersonal(signedIn).replica.pending > 0) failure = await sendAll()
    },
    async 'remove-device'({ deviceId, removal }) {
      try {
        await devices.remove(String(deviceId), removal as SignedRecord | undefined)
      } catch (reason) {
        failure = reason instanceof Refusal ? 'refused' : 'offline'
      }
    },
    async 'resolve-attention'({ id, commitId, action }, signedIn) {
      const copy = copyFor(signedIn)
      if (action === 'keep') copy.giveUp(String(id), String(commitId))
      else if (copy.retry(String(id), String(commitId))) await run()
    },
    async 'export-attention'({ id, commitId }, signedIn) {
      const both = copyFor(signedIn).both(String(id), String(commitId))
      if (!both) return {}
      const { commits, item, current = null } = both
      const yours = { item: item ?? null, commands: commits }
      const title = item?.title ?? ''
      return { exported: JSON.stringify({ title, yours, current }, undefined, 2) }
    },
    'export-unsent': async (_, signedIn) => ({
      exported: unsentOf(allOf(signedIn), signedIn),
    }),
    'fetch-file': async ({ versionId }, signedIn) => ({
      fetched: await fetchFile(link, String(versionId), allOf(signedIn), stores.bytes),
    }),
    query: async (command) => answerQuestion(command, context),
    async search(command) {
      const here = answerQuestion(command, context)
      return isReached ? searchAlsoThere(link, command, here) : here
    },
  }

  const LIGHT = ['export-attention', 'export-unsent', 'fetch-file', 'query', 'search']

  const unsentOf = (all: readonly Store[], signedIn: SignedIn) =>
    unsentIn(all, signedIn, { bytes: stores.bytes, now: now() })

  /** The copies go with the person, and what the cloud does not have stays beside them. */
  async function leave(discardUnsent: boolean): Promise<void> {
    const signedIn = account.read()
    if (!signedIn) return
    const all = allOf(signedIn)
    if (all.some(({ replica }) => replica.pending > 0) && !signedIn.isRemoved) {
      await within(
        LAST_PATIENCE,
        sendAll().then(() => undefined),
      )
    }
    if (all.some(hasUnsent)) {
      if (!discardUnsent) {
        throw new Refusal('Some changes on this device are not in Zarvo’s cloud yet.')
      }
      keepUnsent(folder.backups, unsentOf(all, signedIn), now())
    }
    // A round under way has nothing to bring any more.
    line.abort()
    line = new AbortController()
    await turns.run(() => all.forEach(copies.erase))
    isAllDue = true
    failure = undefined
  }

  function hear(change?: StoreChange) {
    if (change) heard.set(change.storeId, change.sequence)
    else isAllDue = true
    const signedIn = account.read()
    if (!signedIn || (change && !allOf(signedIn).some(isDue))) return
    pauses.reset()
    clearTimeout(waiting)
    waiting = undefined
    soon()
  }

  const stopListening = signals.listen(look)
  const rounds = setInterval(() => hear(), ROUNDS).unref()

  return {
    async answer(command) {
      const signedIn = account.read()
      if (!signedIn) throw new Refusal('Sign in to Zarvo first.')
      const act = acts[command.type]
      if (!act) throw new Refusal('This version of the local Zarvo service does not offer that.')
      const isLight = LIGHT.includes(command.type) || command.devices === false
      if (!isLight && command.type !== 'status') failure = undefined
      const more = await act(command, signedIn)
      const listed = isLight ? undefined : await devices.list(signedIn.deviceId)
      const status = statusOf(account.read() ?? signedIn)
      return { ...status, ...(listed && { devices: listed }), ...more }
    },
    hear,
    leave,
    keepUp() {
      const signedIn = account.read()
      const before = new Date(now().getTime() - SENT_KEPT)
      for (const { replica } of signedIn ? allOf(signedIn) : []) replica.forgetSent(before)
    },
    async close() {
      isClosed = true
      stopListening()
      clearInterval(rounds)
      line.abort()
      await turns.idle()
      await uploads
      clearTimeout(waiting)
    },
  }
}
