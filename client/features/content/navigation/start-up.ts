/**
 * Gets the window going: the stores that this device holds, what the journal kept of them, the last
 * selection, and the first listing. Whatever the journal has of a store is taken up before anything
 * of the store shows, so that nobody types over a draft that was not there yet.
 */

import { Pauses } from '@zarvo/basics/pauses'
import type { ContentHome } from '@zarvo/content-domain/resources'
import { DiskFull } from '@zarvo/modules/content-journal'
import { errorMessage } from '@zarvo/modules/errors'
import type { Feed } from './reading/feed.ts'
import type { Listing } from './reading/listing.ts'
import type { Selection } from './reading/selection.ts'
import type { NavigationState } from './state.ts'
import type { Drafts } from './writing/drafts.ts'
import type { Retrying } from './writing/retrying.ts'

/** Automatic tries to read the home, before the person has to ask for more. */
const HOME_RETRIES = 6

const retryPauses = () => new Pauses(1000, 8000)

export interface StartUpParts {
  feed: Feed
  listing: Listing
  selection: Selection
  drafts: Drafts
  retrying: Retrying
}

export function createStartUp(state: NavigationState, parts: StartUpParts) {
  const { store, bridge, error, busy, timers } = state
  const { feed, listing, selection, drafts, retrying } = parts
  const homePauses = retryPauses()
  /** The stores whose drafts are in memory. */
  const adopted = new Set<string>()
  /** Only the newest answer about the held stores counts. */
  let homesLoad = 0

  async function restoreDrafts(storeIds: string[]): Promise<void> {
    const added = storeIds.filter((storeId) => !adopted.has(storeId))
    await drafts.restore(added)
    for (const storeId of added) adopted.add(storeId)
  }

  /**
   * A full disk keeps the journal shut. People can read all the same, and what the journal has is
   * taken up once there is room.
   */
  let isShut = false
  async function fromJournal(taking: Promise<void>): Promise<void> {
    try {
      await taking
    } catch (failure) {
      if (!(failure instanceof DiskFull)) throw failure
      error.value = failure.message
      if (!isShut) askJournalAgain()
      isShut = true
    }
  }

  async function takeUpJournal(): Promise<void> {
    const storeIds = [...store.storeIds]
    await Promise.all([restoreDrafts(storeIds), retrying.recover(storeIds)])
    isShut = false
    retrying.scheduleRetry()
  }

  function askJournalAgain(pauses = retryPauses()): void {
    timers.after(pauses.next(), () => {
      takeUpJournal().catch(() => askJournalAgain(pauses))
    })
  }

  /** Takes over which stores this device holds, and answers those that are new. */
  async function takeHomes(home: ContentHome, homes: ContentHome[]): Promise<string[]> {
    const load = ++homesLoad
    const before = new Set(store.storeIds)
    await fromJournal(restoreDrafts(homes.map(({ storeId }) => storeId)))
    if (store.home !== home || load !== homesLoad) return []
    store.setHomes(homes)
    return [...store.storeIds].filter((storeId) => !before.has(storeId))
  }

  async function refreshHomes(): Promise<void> {
    const { home } = store
    if (!home) return
    const homes = await bridge.request({ method: 'homes' })
    const added = await takeHomes(home, homes)
    if (added.length === 0) return
    await feed.begin()
    await Promise.all([listing.refreshWorks(home), retrying.recover(added)])
    retrying.scheduleRetry()
  }

  /** The window goes on with the stores that it knows until the service answers. */
  function askForHomesAgain(pauses = retryPauses()): void {
    timers.after(pauses.next(), () => {
      refreshHomes().catch(() => askForHomesAgain(pauses))
    })
  }

  async function readHomes(): Promise<void> {
    const home = await bridge.request({ method: 'home' })
    homePauses.reset()
    await fromJournal(restoreDrafts([home.storeId]))
    store.setHome(home)
    const homes = await bridge.request({ method: 'homes' }).catch(() => undefined)
    if (homes) await takeHomes(home, homes)
    else askForHomesAgain()
  }

  async function start(): Promise<void> {
    error.value = ''
    try {
      await readHomes()
      const { home } = store
      if (home) await Promise.all([feed.begin(), fromJournal(selection.restore(home.storeId))])
      await Promise.all([listing.refresh(), fromJournal(retrying.recover([...store.storeIds]))])
      selection.showView()
    } catch (failure) {
      error.value = errorMessage(failure)
      if (store.home || homePauses.taken >= HOME_RETRIES) return
      timers.after(homePauses.next(), () => {
        if (!store.home && !busy.value) void initialize()
      })
    }
  }

  async function initialize(): Promise<void> {
    await state.startUp(start)
    retrying.scheduleRetry()
  }

  return { initialize, refreshHomes }
}
