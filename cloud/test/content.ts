/** Writing in content stores beside a cloud, as the local service on the same computer does. */

import { randomUUID } from 'node:crypto'
import type { Store, StoreServices, Viewer } from '@zarvo/content-engine'

/**
 * Keeps no bytes and tells nobody of commits, which is enough for writing documents without files.
 * A fault is thrown at once, so that it fails the test and does not pass unseen.
 */
export const contentServices: StoreServices = {
  bytes: { put: () => undefined, get: () => undefined, has: () => false },
  clock: () => new Date(),
  declarations: () => ({ recordTypes: [], predicates: [] }),
  committed: () => undefined,
  fault(failure) {
    throw failure
  },
}

export function addDesk(store: Store, viewer: Viewer): void {
  const id = randomUUID()
  const operation = {
    operationId: randomUUID(),
    storeId: store.identity.storeId,
    revisions: { [id]: null },
    commands: [{ type: 'create-work', id, title: 'Garden' }],
  }
  const outcome = store.apply(operation, { viewer })
  // `apply` reports a refusal in its outcome; throwing here stops a test before it waits for a
  // change that was not saved.
  if (outcome.status === 'refused') throw new Error(outcome.error.message)
}
