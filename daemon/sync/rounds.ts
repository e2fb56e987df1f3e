/**
 * When this device's copies are compared with the cloud: soon after each change here and there, every few
 * minutes in any case, and less and less often while the cloud is away. One round runs at a time.
 */

import { Pauses } from '@zarvo/basics/pauses'
import { Queue } from '@zarvo/basics/queue'
import { MINUTE } from '@zarvo/basics/time'
import type { Store } from '@zarvo/content-engine'
import { openAccount, type SignedIn } from '../account/index.ts'
import type { Context } from '../base/context.ts'
import { openStores } from '../stores/index.ts'
import { keepStore } from './backups.ts'
import type { Copies } from './copies.ts'
import type { EarlierContent } from './earlier.ts'
import { concernsAll, type Failure, failureOf, isRemoval, type Link } from './link.ts'
import { runRound, sendFiles } from './round.ts'

/** Between two rounds while somebody types, and after changes that came one upon the other. */
const SPACING = 300
/** A round that takes longer shows. */
const UNNOTICED = 500
/** How often the cloud is looked at though nothing was heard. */
const REGULARLY = 5 * MINUTE

/** A store's feed goes up to here. */
export interface StoreChange {
  storeId: string
  sequence: number
}

export interface Rounds {
  /** Whether the last one reached the cloud. */
  readonly isReached: boolean
  /** Whether one takes so long that people see it. */
  readonly isLong: boolean
  /** Runs one now, and answers why it failed, if it did. */
  run(): Promise<Failure | undefined>
  /** The same for every store that the account has by now. */
  runAll(): Promise<Failure | undefined>
  /** The same until nothing waits for its files any more. */
  sendAll(): Promise<Failure | undefined>
  /** Something was saved here. */
  soon(): void
  /** The cloud told of a change in a store; without one, anything may have changed. */
  hear(change?: StoreChange): void
  /** A window came to sight, and the computer may have slept since the last round. */
  wake(): void
  /** Does something while no round is under way; the next one looks at everything anew. */
  between(work: () => void): Promise<void>
  /** Resolves when nothing runs any more. */
  close(): Promise<void>
}

export interface RoundsHost {
  copies: Copies
  earlier: EarlierContent
  link: Link
  /** What windows show may have changed. */
  changed(): void
  /** How one ended that nobody had asked for. */
  ended(failure: Failure | undefined): void
}

export function openRounds(context: Context, host: RoundsHost): Rounds {
  const { copies, earlier, link, changed } = host
  const { folder, now, log } = context.system
  const account = context.use(openAccount)
  const stores = context.use(openStores)
  const turns = new Queue()
  const pauses = new Pauses()
  /** Files on their way to the cloud. */
  let uploads: Promise<void> | undefined
  /**
   * What the cloud could not take while it took the rest: stores by their ids, and the files of stores.
   * Nothing else waits for it, and it is tried again after a pause of its own.
   */
  const left = new Set<string>()
  const leftPauses = new Pauses()
  let retry: NodeJS.Timeout | undefined

  let isReached = false
  /** When the present round began. */
  let began: number | undefined
  let ended = 0
  /** The same by the clock on the wall, which goes on while the computer sleeps. */
  let lookedAt = now().getTime()
  let waiting: { due: number; timer: NodeJS.Timeout } | undefined
  /** Something changed during the present round. */
  let isOutdated = false
  let isClosed = false
  /** Whether every store has to be looked at, and which there are. */
  let isAllDue = true
  /** How far the cloud said that the feeds of stores go. */
  const heard = new Map<string, number>()

  function lookAtAll() {
    isAllDue = true
    left.clear()
    clearTimeout(retry)
    retry = undefined
  }

  /** Answers why it failed. Only what would fail for everything else too is thrown. */
  async function tried(name: string, work: () => Promise<void>): Promise<Failure | undefined> {
    if (left.has(name)) return undefined
    try {
      await work()
      return undefined
    } catch (reason) {
      if (isClosed || concernsAll(reason)) throw reason
      left.add(name)
      retry ??= setTimeout(hear, leftPauses.next()).unref()
      return noteFailure(reason)
    }
  }

  function isDue({ identity: { storeId }, replica }: Store): boolean {
    const known = replica.seen?.sequence ?? 0
    return !replica.isFilled || replica.pending > 0 || (heard.get(storeId) ?? 0) > known
  }

  /** Follows each store that needs it, or all that there are. Answers why a workspace's was left. */
  async function followStores(signedIn: SignedIn, all: boolean): Promise<Failure | undefined> {
    const follow = async (store: Store) => {
      if (!all && !isDue(store)) return
      const isNew = !copies.all(signedIn).includes(store)
      // What only devices wrote that never come back is nowhere else.
      const keepCopy = () => keepStore(folder.backups, store, stores.bytes, now())
      await runRound(store, link, keepCopy)
      if (isNew) copies.hold(store, signedIn)
    }
    await follow(copies.personal(signedIn) ?? copies.startPersonal(signedIn))
    const added = all ? await copies.compare(signedIn) : []
    const failures: (Failure | undefined)[] = []
    for (const store of copies.shared(signedIn)) {
      failures.push(await tried(store.identity.storeId, () => follow(store)))
    }
    for (const storeId of added) {
      const begin = async () => {
        const store = await copies.begin(storeId)
        if (store) await follow(store)
      }
      failures.push(await tried(storeId, begin))
    }
    return failures.find(Boolean)
  }

  function noteFailure(reason: unknown): Failure {
    if (isRemoval(reason)) account.markRemoved()
    const failure = failureOf(reason)
    if (failure === 'unexpected') log.fault(reason)
    return failure
  }

  const run = (looksAtAll = false) =>
    turns.run(async (): Promise<Failure | undefined> => {
      // Not before its turn: what the round under way still leaves would be passed over in this one.
      if (looksAtAll) lookAtAll()
      clearTimeout(waiting?.timer)
      waiting = undefined
      isOutdated = false
      const signedIn = account.read()
      if (!signedIn || signedIn.isRemoved || isClosed) return undefined
      // The person first says what becomes of what they wrote before.
      if (!copies.personal(signedIn) && earlier.look()) {
        changed()
        return undefined
      }
      began = performance.now()
      const shown = setTimeout(changed, UNNOTICED + 1)
      const all = isAllDue
      isAllDue = false
      try {
        const failure = await followStores(signedIn, all)
        isReached = true
        pauses.reset()
        uploads ??= upload(copies.all(signedIn)).finally(() => (uploads = undefined))
        return failure
      } catch (reason) {
        if (isClosed) return undefined
        isReached = false
        isAllDue ||= all
        later(pauses.next())
        return noteFailure(reason)
      } finally {
        clearTimeout(shown)
        began = undefined
        ended = performance.now()
        lookedAt = now().getTime()
        if (isOutdated && pauses.taken === 0) next()
        if (!isClosed) changed()
      }
    })

  async function upload(all: readonly Store[]) {
    const sent = () => {
      leftPauses.reset()
      next()
    }
    try {
      for (const store of all) {
        const name = `files of ${store.identity.storeId}`
        await tried(name, () => sendFiles(store, link, stores.bytes, sent))
      }
      if (left.size === 0) leftPauses.reset()
    } catch (reason) {
      if (isClosed) return
      noteFailure(reason)
      later(pauses.next())
    }
  }

  /** Unless one is to begin earlier. */
  function later(pause: number) {
    const due = performance.now() + pause
    if (isClosed || (waiting && waiting.due <= due)) return
    const begin = async () => {
      const failure = await run()
      if (!isClosed) host.ended(failure)
    }
    clearTimeout(waiting?.timer)
    waiting = { due, timer: setTimeout(() => void begin(), pause).unref() }
  }

  /** The first change goes at once, and what follows it together. */
  function next() {
    if (began === undefined) later(Math.max(0, ended + SPACING - performance.now()))
    else isOutdated = true
  }

  function hear(change?: StoreChange) {
    if (change) heard.set(change.storeId, change.sequence)
    else lookAtAll()
    const signedIn = account.read()
    if (!signedIn || (change && !copies.all(signedIn).some(isDue))) return
    pauses.reset()
    next()
  }

  const regular = setInterval(() => hear(), REGULARLY).unref()

  return {
    get isReached() {
      return isReached
    },
    get isLong() {
      return began !== undefined && performance.now() - began > UNNOTICED
    },
    run: () => run(),
    runAll: () => run(true),
    async sendAll() {
      const failure = await run(true)
      if (!uploads) return failure
      await uploads
      return run()
    },
    soon() {
      if (pauses.taken === 0) next()
    },
    hear,
    wake() {
      if (now().getTime() - lookedAt > MINUTE) hear()
    },
    async between(work) {
      await turns.run(async () => work())
      lookAtAll()
    },
    async close() {
      isClosed = true
      clearInterval(regular)
      clearTimeout(retry)
      await turns.idle()
      await uploads
      clearTimeout(waiting?.timer)
    },
  }
}
