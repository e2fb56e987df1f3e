/** Tries kept operations again: by itself with growing waits, and whenever something else saved. */

import type { Queue } from '@zarvo/basics/queue'
import { parseContentOperation } from '@zarvo/contracts/daemon'
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { contentOperationKey, ContentOutbox } from '@zarvo/modules/content-journal'
import { errorMessage } from '@zarvo/modules/errors'
import type { NavigationState } from '../state.ts'
import { dismissedKey, type Sending } from './sending.ts'
import { touched } from './touching.ts'

export interface Flushed {
  /** Some operation is still kept. */
  retained: boolean
  /** Why others were refused for good. */
  rejected: string[]
}

export type Retrying = ReturnType<typeof createRetrying>

export function createRetrying(
  state: NavigationState,
  sending: Sending,
  enqueue: Queue['run'],
  retryDelays: readonly number[],
) {
  const { bridge, journal, error, pending, timers } = state
  const outbox = new ContentOutbox(bridge, journal)
  let isWaiting = false
  /** Retries scheduled since nothing was left to retry. */
  let attempts = 0

  function scheduleRetry(): void {
    const delay = retryDelays[Math.min(attempts, retryDelays.length - 1)]
    if (isWaiting || delay === undefined || pending.value.length === 0) return
    isWaiting = true
    attempts += 1
    timers.after(delay, () => {
      isWaiting = false
      void enqueue(() => flush(pending.value))
    })
  }

  /** Tries an operation inside the queue, and sees to the next try when it did not save. */
  async function attempt(operation: ContentOperation): Promise<boolean> {
    const isSaved = await sending.perform(operation)
    if (!isSaved) scheduleRetry()
    return isSaved
  }

  /** Tries kept operations once, each unless an earlier one that touches the same items stays. */
  async function flush(operations: readonly ContentOperation[]): Promise<Flushed> {
    const held = new Set<string>()
    const rejected: string[] = []
    for (const operation of operations) {
      const ids = touched(operation.commands, operation.revisions)
      if (!sending.isPending(operation) || [...ids].some((id) => held.has(id))) continue
      if (await attempt(operation)) continue
      if (sending.isPending(operation)) for (const id of ids) held.add(id)
      else if (error.value !== '') rejected.push(error.value)
    }
    const retained = operations.some(sending.isPending)
    if (retained) scheduleRetry()
    else if (pending.value.length === 0) attempts = 0
    return { retained, rejected }
  }

  /** What the service holds for later, without what was given up on this device. */
  async function heldByService(storeId: string): Promise<ContentOperation[]> {
    const entries = await bridge.request({ method: 'pending', storeId })
    const operations = await Promise.all(
      entries.map(async ({ operation }) => {
        if ((await journal.get(dismissedKey(operation))) === undefined) return operation
        void sending.tellDismissed(operation)
        return undefined
      }),
    )
    return operations.filter((operation) => operation !== undefined)
  }

  /** One entry that is not valid any more stays where it is, and the others go on without it. */
  async function validInJournal(storeId: string): Promise<ContentOperation[]> {
    const entries = await journal.entries(contentOperationKey({ storeId, operationId: '' }))
    return entries.flatMap(([, entry]) => {
      try {
        return parseContentOperation(entry)
      } catch (failure) {
        error.value = errorMessage(failure)
        return []
      }
    })
  }

  return {
    attempt,
    flush,
    scheduleRetry,

    /** What waits for its next try has it now: the service can be reached again. */
    retryNow(): void {
      if (!isWaiting) return
      attempts = 0
      void enqueue(() => flush(pending.value))
    },

    /** Takes up what was left unsaved in these stores by a window that closed, or by another one. */
    async recover(storeIds: readonly string[]): Promise<void> {
      const found = await Promise.all([
        ...storeIds.map(heldByService),
        ...storeIds.map((storeId) => outbox.pending(storeId).catch(() => validInJournal(storeId))),
      ])
      // Each keeps its first place and its last copy: the window's own is the surest.
      const operations = new Map(
        [...found.flat(), ...pending.value]
          .filter((operation) => !sending.isDone(operation))
          .map((operation) => [operation.operationId, operation]),
      )
      pending.value = [...operations.values()]
    },
  }
}
