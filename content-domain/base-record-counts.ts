/** How many live records a base holds, and how many of them carry each Ruzavure. */
export interface BaseRecordCounts {
  total: number
  /** By Ruzavure; one that no record carries is absent. */
  ruzavures: Record<string, number>
}

/** What counting looks at of an item. */
interface CountedItem {
  kind: string
  workId: string
  deletedAt?: string
  ruzavures?: string[]
}

/** Counts the records of one base among any items. */
export function baseRecordCounts(records: Iterable<CountedItem>, baseId: string): BaseRecordCounts {
  const counts: BaseRecordCounts = { total: 0, ruzavures: {} }
  for (const item of records) {
    if (item.kind !== 'page' || item.workId !== baseId || item.deletedAt !== undefined) continue
    if (!item.ruzavures?.length) continue
    counts.total += 1
    for (const id of new Set(item.ruzavures)) counts.ruzavures[id] = (counts.ruzavures[id] ?? 0) + 1
  }
  return counts
}
