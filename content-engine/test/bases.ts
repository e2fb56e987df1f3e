/** A personal store with bases in it, and short ways to fill and ask them. */

import { randomUUID } from 'node:crypto'
import type { BaseRecordPage } from '@zarvo/content-domain/answers'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { BaseRecordsQuery } from '@zarvo/contracts/daemon/content/base-views'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import {
  defaultRuzavure,
  type RecordFields,
  type Ruzavure,
} from '@zarvo/contracts/daemon/content/ruzavures'
import { createStore } from '../index.ts'
import { operationFor, save, servicesInMemory } from '../testing.ts'

const viewer = {}

/**
 * Each call makes a store of its own with a new id, so tests that call it separately share no
 * content.
 */
export function bases() {
  const storeId: string = randomUUID()
  const store = createStore(
    ':memory:',
    { kind: 'personal', storeId, role: 'origin' },
    servicesInMemory(),
  )
  // Returns the id that the command already carries, so the result can go straight into the next
  // call, as a base's id does into `record`.
  const made = (command: ContentCommand): string => {
    save(store, [command])
    return command.id
  }
  return {
    store,
    storeId,
    made,
    save: (...commands: ContentCommand[]) => save(store, commands),
    /** What a person is told when commands are refused. */
    refusal(...commands: ContentCommand[]): string {
      // Applies the commands for real: those that aren't refused take effect in the store. Any
      // outcome other than a refusal reads as 'saved'.
      const outcome = store.apply(operationFor(store, commands), { viewer })
      return outcome.status === 'refused' ? outcome.error.message : 'saved'
    },
    desk: (title = 'Desk') => made({ type: 'create-work', id: randomUUID(), title }),
    // A base is made by the same command as a Desk; only `container` differs.
    base: (title = 'Base') =>
      made({ type: 'create-work', id: randomUUID(), title, container: 'base' }),
    // `given` is spread last and replaces whole members: passing `fields` drops the default ones
    // instead of adding to them.
    ruzavure: (baseId: string, title: string, given: Partial<Ruzavure> = {}) =>
      made({
        type: 'create-ruzavure',
        id: randomUUID(),
        baseId,
        ruzavure: { ...defaultRuzavure(title), ...given },
      }),
    // Without `fields` the command lacks that key altogether, while an empty object is still sent.
    record: (baseId: string, title: string, ruzavures: string[], fields?: RecordFields) =>
      made({
        type: 'create-page',
        id: randomUUID(),
        parentId: baseId,
        title,
        document: contentDocument(),
        ruzavures,
        ...(fields && { fields }),
      }),
    read: (resourceId: string): ContentResource =>
      store.request({ method: 'read', reference: { storeId, resourceId } }, viewer),
    // `query` comes last, so a `storeId` or `baseId` in it wins over the ones filled in here.
    records: (baseId: string, query: Partial<BaseRecordsQuery> = {}): BaseRecordPage =>
      store.request({ method: 'base-records', query: { storeId, baseId, ...query } }, viewer),
  }
}
