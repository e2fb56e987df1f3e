/**
 * What a pending operation shows from the moment it is made: its expected effect, the tabs that it
 * closes, and the wait for the items that it makes. All of it ends together, saved or taken back.
 */

import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import type { NavigationState } from '../state.ts'
import { createCreations } from './creations.ts'
import { predicted } from './predictions.ts'
import { descendantsIn } from './touching.ts'

export type Showing = ReturnType<typeof createShowing>

export function createShowing({ store, deletedIds, titleFocus }: NavigationState) {
  const creations = createCreations()
  /** By operation: the items whose tabs it closed. */
  const closed = new Map<string, string[]>()

  function show(operation: Pick<ContentOperation, 'operationId' | 'storeId' | 'commands'>): void {
    const { operationId, commands } = operation
    const { home, resource, catalogue, trashedWorks } = store
    const shown = { resource, catalogue }
    const removed = commands.flatMap(({ type, id }) =>
      type === 'delete' || type === 'delete-work'
        ? [id, ...descendantsIn(shown, id).map((item) => item.id)]
        : [],
    )
    if (home) {
      store.predict(operationId, predicted(operation, { shown, home, trashed: trashedWorks }))
    }
    if (removed.length > 0) closed.set(operationId, removed)
    for (const id of removed) deletedIds.add(id)
    creations.begin(operationId, commands)
  }

  /** The operation's saved items stand in the lists now. */
  function saved(operationId: string): void {
    store.forget(operationId)
    closed.delete(operationId)
    creations.saved(operationId)
  }

  /** Takes back what an operation showed that will not be made. */
  function withdraw(operationId: string, reason: string): void {
    for (const id of creations.refused(operationId, reason)) {
      deletedIds.add(id)
      if (store.renamingResource?.id === id) store.cancelRename(id)
      if (titleFocus.value === id) titleFocus.value = undefined
    }
    store.forget(operationId)
    for (const id of closed.get(operationId) ?? []) deletedIds.delete(id)
    closed.delete(operationId)
  }

  return { show, saved, withdraw, creation: creations.of }
}
