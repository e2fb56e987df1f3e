/**
 * Keeps this device's copy of the account's content equal with a cloud elsewhere, for as long as the
 * host runs: once somebody has signed in it makes the copy, and from then on a round follows each change
 * here and there. It works in the host's content thread.
 */

import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { writePrivateFile } from '@zarvo/basics/node/private-file'
import { Pauses } from '@zarvo/basics/pauses'
import { Queue } from '@zarvo/basics/queue'
import { Refusal } from '@zarvo/basics/refusal'
import { DAY } from '@zarvo/basics/time'
import { uploadsOf } from '@zarvo/contracts/cloud/sync'
import type { SyncCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { Store } from '@zarvo/content-engine'
import { type Cloud, openAccount, type Secrets, type SignedIn } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { openState } from '../base/state.ts'
import { within } from '../base/within.ts'
import { openSignals } from '../signals/index.ts'
import { holdStore, releaseStore, storesOf } from '../store-list/index.ts'
import { openStores } from '../stores/index.ts'
import type { AccountDevices } from './devices.ts'
import { openEarlier } from './earlier.ts'
import { type Link, LinkFailure, linkTo, Unreachable } from './link.ts'
import { answerQuestion } from './questions.ts'
import { runRound } from './round.ts'

/** Between two rounds while somebody types, and after changes that came one upon the other. */
const SPACING = 300
/** A round that takes longer shows. */
const UNNOTICED = 500
/** How often the cloud is looked at though nothing was heard. */
const ROUNDS = 5 * 60_000
const LISTED = 100
/** What whoever signs out waits for their last changes to arrive. */
const LAST_PATIENCE = 5000
/** How long the cloud may have been brought back from a backup, and still lose nothing. */
const SENT_KEPT = 30 * DAY

type Failure = NonNullable<SyncStatus['failure']>

export interface Follower {
  answer(command: SyncCommand): Promise<SyncStatus>
  /** The cloud told of a change, or can be reached again. */
  hear(): void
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
  const { folder, now, log } = context.system
  const state = context.use(openState)
  const account = context.use(openAccount)
  const signals = context.use(openSignals)
  const stores = context.use(openStores)
  let line = new AbortController()
  const link: Link = linkTo(cloud, secrets, () => line.signal)
  const turns = new Queue()
  const pauses = new Pauses()

  let isReached = false
  /** When the present round began. */
  let began: number | undefined
  let ended = 0
  let waiting: NodeJS.Timeout | undefined
  let failure: Failure | undefined
  let told = ''
  let isClosed = false
  const earlier = openEarlier(context)

  /** The copy of the account's personal store, once it is whole. */
  function held({ accountId, storeId }: SignedIn): Store | undefined {
    const isListed = storesOf(state, accountId).some((store) => store.storeId === storeId)
    return isListed ? stores.get(storeId) : undefined
  }

  const copyOf = ({ storeId, accountId }: SignedIn) =>
    stores.copyOf({ kind: 'personal', storeId, accountId, role: 'replica' })

  function stateOf(signedIn: SignedIn, store: Store | undefined): SyncStatus['state'] {
    if (signedIn.isRemoved) return 'removed'
    if (!store) return 'preparing'
    if (!isReached) return 'offline'
    if (store.replica.attention.length > 0) return 'needs-attention'
    const isLong = began !== undefined && performance.now() - began > UNNOTICED
    return isLong || store.replica.pending > 0 ? 'syncing' : 'synced'
  }

  function statusOf(signedIn: SignedIn): SyncStatus {
    const store = held(signedIn)
    const items = store?.replica.pendingItems(LISTED + 1) ?? []
    return {
      state: stateOf(signedIn, store),
      storeId: signedIn.storeId,
      pending: store?.replica.pending ?? 0,
      pendingResources: items.slice(0, LISTED),
      ...(items.length > LISTED && { pendingCut: true }),
      attention: store?.replica.attention ?? [],
      workspaces: [],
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

  /** One round at a time. Answers why it failed, if it did. */
  const run = () =>
    turns.run(async (): Promise<Failure | undefined> => {
      clearTimeout(waiting)
      waiting = undefined
      const signedIn = account.read()
      if (!signedIn || signedIn.isRemoved || isClosed) return undefined
      const { accountId, storeId } = signedIn
      // The person first says what becomes of what they wrote before.
      if (!held(signedIn) && earlier.look()) {
        tellIfChanged()
        return undefined
      }
      began = performance.now()
      const shown = setTimeout(tellIfChanged, UNNOTICED + 1)
      try {
        const store = held(signedIn) ?? copyOf(signedIn)
        await runRound(store, link, stores.bytes)
        holdStore(state, { kind: 'personal', storeId, accountId, role: 'replica' })
        isReached = true
        pauses.reset()
        return undefined
      } catch (reason) {
        if (isClosed) return undefined
        const found = failureOf(reason)
        if (found === 'unexpected') log.fault(reason)
        isReached = false
        later(pauses.next())
        return found
      } finally {
        clearTimeout(shown)
        began = undefined
        ended = performance.now()
        if (!isClosed) tellIfChanged()
      }
    })

  function later(pause: number) {
    waiting ??= setTimeout(() => void begin(), pause).unref()
  }

  /** A round that nobody asked for. Only what keeps the copy from being made is told. */
  async function begin() {
    const found = await run()
    const signedIn = isClosed ? undefined : account.read()
    if (!signedIn || held(signedIn)) return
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
      const store = held(signedIn)
      const isDue = store ? store.replica.pending > 0 : !failure && !earlier.counts
      if (isDue && pauses.taken === 0) soon()
    }
    tellIfChanged()
  }

  type Act = (command: SyncCommand, signedIn: SignedIn) => Promise<Partial<SyncStatus> | void>

  function copyFor(signedIn: SignedIn) {
    const store = held(signedIn)
    if (!store) throw new Refusal('Your content is still being made ready on this device.')
    return store.replica
  }

  const acts: Record<string, Act> = {
    async status() {},
    async prepare() {
      failure = await run()
    },
    async 'refresh-workspaces'() {
      failure = await run()
    },
    async 'earlier-content'({ action }, signedIn) {
      if (action === 'join') earlier.join(copyOf(signedIn))
      else if (action === 'set-aside') earlier.setAside()
      else throw new Refusal('Choose what becomes of the content on this computer.')
      failure = await run()
      // What joins is sent once the copy is whole.
      if (!failure && copyOf(signedIn).replica.pending > 0) failure = await run()
    },
    async 'remove-device'({ deviceId }) {
      try {
        await devices.remove(String(deviceId))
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
    'export-unsent': async (_, signedIn) => ({ exported: unsentOf(signedIn) }),
    async 'fetch-file'({ versionId }, signedIn) {
      return { fetched: await fetchFile(String(versionId), signedIn) }
    },
    query: async (command) => answerQuestion(command, context),
    search: async (command) => answerQuestion(command, context),
  }

  const LIGHT = ['export-attention', 'export-unsent', 'fetch-file', 'query', 'search']

  /** All that the cloud has not accepted, with the bytes of its files. */
  function unsentOf(signedIn: SignedIn): string {
    const store = held(signedIn)
    const operations = store?.replica.allUnsent() ?? []
    const attention = (store?.replica.attention ?? []).map((entry) => ({
      ...entry,
      ...store?.replica.both(entry.id, entry.commitId),
    }))
    const commits = [...operations, ...attention.flatMap((entry) => entry.commits ?? [])]
    const digests = new Set(commits.flatMap(uploadsOf))
    const files = [...digests].flatMap((digest) => {
      const bytes = stores.bytes.get(digest)
      return bytes ? [[digest, Buffer.from(bytes).toString('base64')]] : []
    })
    const unsent = {
      account: signedIn.profile.email,
      exportedAt: now().toISOString(),
      stores: [{ storeId: signedIn.storeId, operations, attention }],
      files: Object.fromEntries(files),
    }
    return JSON.stringify(unsent, undefined, 2)
  }

  async function fetchFile(
    versionId: string,
    signedIn: SignedIn,
  ): Promise<NonNullable<SyncStatus['fetched']>> {
    const digest = held(signedIn)?.replica.digestOf(versionId)
    if (digest === undefined) return { versionId, done: false, problem: 'not-in-cloud' }
    if (stores.bytes.has(digest)) return { versionId, done: true }
    try {
      const bytes = await link.download(signedIn.storeId, digest)
      if (digestOf(bytes) !== digest) return { versionId, done: false, problem: 'damaged' }
      stores.bytes.put(digest, bytes)
      return { versionId, done: true }
    } catch (reason) {
      const isThere = !(reason instanceof LinkFailure && reason.status === 404)
      return { versionId, done: false, problem: isThere ? 'offline' : 'not-in-cloud' }
    }
  }

  /** The copy goes with the person, and what the cloud does not have stays beside it. */
  async function leave(discardUnsent: boolean): Promise<void> {
    const signedIn = account.read()
    const store = signedIn && held(signedIn)
    if (!store) return
    const { replica } = store
    if (replica.pending > 0 && !signedIn.isRemoved) {
      await within(
        LAST_PATIENCE,
        run().then(() => undefined),
      )
    }
    if (replica.pending > 0 || replica.attention.length > 0) {
      if (!discardUnsent) {
        throw new Refusal('Some changes on this device are not in Zarvo’s cloud yet.')
      }
      const day = now().toISOString().replace(/[:.]/g, '-')
      const path = join(folder.backups, `unsent-${day}.json`)
      const unsent = unsentOf(signedIn)
      mkdirSync(folder.backups, { recursive: true, mode: 0o700 })
      writePrivateFile(path, unsent)
      if (readFileSync(path, 'utf8') !== unsent) {
        throw new Refusal('A copy of the changes could not be kept, so nothing was erased.')
      }
    }
    // A round under way has nothing to bring any more.
    line.abort()
    line = new AbortController()
    await turns.run(() => {
      releaseStore(state, signedIn.storeId)
      replica.clear()
    })
  }

  const stopListening = signals.listen(look)
  const rounds = setInterval(() => later(0), ROUNDS).unref()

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
    hear() {
      pauses.reset()
      clearTimeout(waiting)
      waiting = undefined
      soon()
    },
    leave: (discardUnsent) => leave(discardUnsent),
    keepUp() {
      const signedIn = account.read()
      const store = signedIn && held(signedIn)
      store?.replica.forgetSent(new Date(now().getTime() - SENT_KEPT))
    },
    async close() {
      isClosed = true
      stopListening()
      clearInterval(rounds)
      line.abort()
      await turns.idle()
      clearTimeout(waiting)
    },
  }
}
