/** The window's one copy of plugins' records: whole lists of a Desk, and pages over many Desks. */
import type { RecordPage } from '@zarvo/content-domain/answers'
import type { RecordResource } from '@zarvo/content-domain/resources'
import type { RecordsQuery } from '@zarvo/contracts/daemon/content/content-queries'
import type { RecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { ContentBridge } from '@zarvo/modules/daemon-bridge'
import { defineStore } from 'pinia'
import { createKeptAnswers } from './kept-answers.ts'
import { createOwnerChanges, ownerQueries } from './owner-queries.ts'

const MAX_LISTS = 64

const keyOf = (workId: string, kind: RecordKind) => `${workId}\n${kind}`

async function wholeList(
  bridge: ContentBridge,
  query: RecordsQuery,
): Promise<readonly RecordResource[]> {
  const records: RecordResource[] = []
  let after: string | undefined
  do {
    const page = await bridge.request({
      method: 'records',
      query: { ...query, ...(after !== undefined && { after }) },
    })
    records.push(...page.resources)
    after = page.next ?? undefined
  } while (after !== undefined)
  return records
}

export const useRecordsStore = defineStore('records', () => {
  const { revision, now, changedAt, invalidate, onChange } = createOwnerChanges()
  const lists = createKeptAnswers<readonly RecordResource[]>(MAX_LISTS, now)
  const pages = ownerQueries<RecordsQuery, RecordPage>(
    (bridge, query) => bridge.request({ method: 'records', query }),
    ({ owners }) => owners.map(({ workId }) => workId),
  )

  /** Whole lists are large, so only those of one store are kept. */
  let listedStoreId: string | undefined

  return {
    lists: lists.kept,
    revision,
    onChange,

    /** Every record of a kind in a Desk. */
    list(bridge: ContentBridge, storeId: string, workId: string, kind: RecordKind) {
      if (storeId !== listedStoreId) lists.clear()
      listedStoreId = storeId
      return lists.ask(
        keyOf(workId, kind),
        () => wholeList(bridge, { storeId, workIds: [workId], kinds: [kind] }),
        () => changedAt([workId]),
      )
    },
    /** A page of the records of many Desks. */
    query: pages.query,
    /** The list as it was last read, even when it has changed since. */
    cached: (workId: string, kind: RecordKind): readonly RecordResource[] | undefined =>
      lists.kept.value.get(keyOf(workId, kind))?.answer,

    invalidate(workIds: readonly string[]): void {
      // Whoever hears of it may ask for a page at once.
      pages.invalidate(workIds)
      invalidate(workIds)
    },
  }
})
