/**
 * Sends operations and deals with whatever comes of them: a saved one is settled, one that could not
 * be saved is kept and tried again, and one that never will be is taken back. All of this runs
 * inside the window's queue, one operation at a time.
 */

import { Listeners } from '@zarvo/basics/listeners'
import { isTaskCommand, parseContentOperation } from '@zarvo/contracts/daemon'
import type {
  ContentOperation,
  ContentRefusalCode,
} from '@zarvo/contracts/daemon/content/operation'
import { contentOperationKey, ContentOutbox } from '@zarvo/modules/content-journal'
import { errorMessage } from '@zarvo/modules/errors'
import type { Feed } from '../reading/feed.ts'
import type { Listing } from '../reading/listing.ts'
import type { Selection } from '../reading/selection.ts'
import { RecentIds } from '../recent-ids.ts'
import type { NavigationState } from '../state.ts'
import { affectedWorks } from './affected.ts'
import type { Drafts } from './drafts.ts'
import type { OwnRevisions } from './own-revisions.ts'
import type { Retention } from './retention.ts'
import { createSettling } from './settling.ts'
import type { Showing } from './showing.ts'
import { descendantsIn, leavesDesk } from './touching.ts'

/** Refusals that the same operation would meet again. */
const FINAL_FAILURES: ReadonlySet<ContentRefusalCode> = new Set(['conflict', 'invalid', 'boundary'])
/** How many operations a window remembers that it is done with. */
const DONE_REMEMBERED = 1000

export interface SendingParts {
  listing: Listing
  feed: Feed
  selection: Selection
  retention: Retention
  own: OwnRevisions
  drafts: Drafts
  showing: Showing
}

export type Sending = ReturnType<typeof createSending>

/** Marks an operation that this device gave up, so that it never comes back. */
export function dismissedKey({ storeId, operationId }: ContentOperation): string {
  return `dismissed:${storeId}:${operationId}`
}

export function createSending(state: NavigationState, parts: SendingParts) {
  const {
    store,
    bridge,
    journal,
    messages,
    translated,
    error,
    pending,
    unsaved,
    deletedIds,
    movedIds,
  } = state
  const { listing, selection, retention, own, drafts, showing } = parts
  const outbox = new ContentOutbox(bridge, journal)
  const settle = createSettling(state, listing, parts.feed)
  const saves = new Listeners<ContentOperation>()
  const taskWrites = new Listeners<ContentOperation>()
  /** Operations saved or given up here: reading the journal at the same time must not revive them. */
  const done = new RecentIds(DONE_REMEMBERED)

  const isPending = ({ operationId }: ContentOperation) =>
    pending.value.some((operation) => operation.operationId === operationId)
  const without = ({ operationId }: ContentOperation) =>
    pending.value.filter((operation) => operation.operationId !== operationId)

  const hold = (operation: ContentOperation) => retention.hold(contentOperationKey(operation))
  const forget = (operation: ContentOperation) => retention.release(contentOperationKey(operation))

  /** The operation is no longer this window's concern. */
  function leave(operation: ContentOperation): void {
    done.add(operation.operationId)
    pending.value = without(operation)
    unsaved.delete(operation.operationId)
    forget(operation)
  }

  /** Tries an operation, new or kept. Answers whether it was saved. */
  async function perform(operation: ContentOperation): Promise<boolean> {
    await state.started()
    return state.act(async () => {
      const closes = closedBy(operation)
      const isRepeated = isPending(operation)
      pending.value = [...without(operation), operation]
      hold(operation)
      try {
        if (!(await send(operation, isRepeated))) return false
      } catch (failure) {
        keep(operation, 'kept', errorMessage(failure))
        return false
      }
      if (operation.commands.some(isTaskCommand)) taskWrites.tell(operation)
      saves.tell(operation)
      close(operation, closes)
      return true
    }, 'sending')
  }

  async function send(operation: ContentOperation, isRepeated: boolean): Promise<boolean> {
    // Drafts that were written before the operation reach the journal before it.
    await retention.written()
    if (isRepeated && !(await isStillWanted(operation))) return false
    const outcome = await outbox.submit(operation, () => forget(operation))
    if (outcome.status === 'refused') {
      const { code, message } = outcome.error
      if (FINAL_FAILURES.has(code)) await refuse(operation, message)
      else keep(operation, 'retrying', message)
      return false
    }
    const { receipt } = outcome
    own.note(operation, receipt)
    await settle(operation, receipt)
    showing.saved(operation.operationId)
    await drafts.settle(operation, receipt)
    await outbox.complete(operation)
    leave(operation)
    return true
  }

  /** A kept operation may be from an older version, or was given up in another window meanwhile. */
  async function isStillWanted(operation: ContentOperation): Promise<boolean> {
    if ((await journal.get(dismissedKey(operation))) !== undefined) {
      showing.withdraw(operation.operationId, messages().navigation.dismissed)
      await outbox.complete(operation)
      leave(operation)
      return false
    }
    try {
      parseContentOperation(operation)
      return true
    } catch (failure) {
      await refuse(operation, errorMessage(failure))
      return false
    }
  }

  /** Keeps an operation that did not save for another try, and says so if only this window has it. */
  function keep(operation: ContentOperation, text: 'kept' | 'retrying', reason: string): void {
    if (isPending(operation)) unsaved.add(operation.operationId)
    const isUnkept = retention.lacks(contentOperationKey(operation))
    error.value = messages().navigation[isUnkept ? 'unkept' : text](translated(reason))
  }

  async function refuse(operation: ContentOperation, reason: string): Promise<void> {
    error.value = reason
    await release(operation, reason)
  }

  /** Gives an operation up for good, here and in every other window. */
  async function release(operation: ContentOperation, reason: string): Promise<void> {
    showing.withdraw(operation.operationId, reason)
    await journal.put(dismissedKey(operation), true)
    await tellDismissed(operation)
    await outbox.complete(operation)
    leave(operation)
    // The lists may have been what misled the operation.
    const works = await affectedWorks(state, operation).catch(() => [])
    await listing.refresh(works).catch(() => undefined)
  }

  /** Another window asks the journal too, so a service that can't be reached is no reason to stop. */
  async function tellDismissed({ storeId, operationId }: ContentOperation): Promise<void> {
    await bridge.request({ method: 'discard-pending', storeId, operationId }).catch(() => undefined)
  }

  /** The items whose tabs close once an operation is saved, worked out while they are all there. */
  function closedBy({ commands }: ContentOperation): { removed: string[]; moved: string[] } {
    const listed = store.authoritative()
    const whole = (id: string) => [id, ...descendantsIn(listed, id).map((item) => item.id)]
    return {
      removed: commands.flatMap(({ type, id }) => (type === 'delete' ? whole(id) : [])),
      moved: commands.flatMap((command) =>
        command.type === 'move' && leavesDesk(listed, command.id, command.destination.resourceId)
          ? whole(command.id)
          : [],
      ),
    }
  }

  function close({ commands }: ContentOperation, { removed, moved }: ReturnType<typeof closedBy>) {
    for (const id of removed) deletedIds.add(id)
    for (const id of moved) movedIds.add(id)
    if (store.selectedId !== undefined && removed.includes(store.selectedId)) {
      void selection.deselect()
    }
    const isChosenGone = commands.some(
      ({ type, id }) =>
        (type === 'delete-work' || type === 'archive-work') && id === store.selectedWorkId,
    )
    if (!isChosenGone) return
    const next = store.activeWorks.find(({ id }) => !store.isInbox(id))
    void (next ? selection.chooseWork(next) : selection.leaveWork())
  }

  return {
    hold,
    forget,
    perform,
    release,
    tellDismissed,
    isPending,
    /** Whether this window saved an operation or gave it up, lately. */
    isDone: ({ operationId }: ContentOperation) => done.has(operationId),
    onSave: saves.add,
    onTaskWrite: taskWrites.add,
  }
}
