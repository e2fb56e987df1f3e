/** Listings that pages read part by part. Each belongs to the page that asked for it. */
import { PAGE_ROWS, type ResourcePage, type ResourceRow } from '../protocol.ts'

const MOST = 16

interface Snapshot {
  client: string
  rows: readonly ResourceRow[]
}

export function createSnapshots() {
  const held = new Map<string, Snapshot>()
  let last = 0

  // An id that is no longer held gives an empty page with a total of 0, just like a listing
  // without matches; `has` is what tells the two apart.
  function page(snapshot: string, wanted: unknown, filter: unknown): ResourcePage {
    const text = typeof filter === 'string' ? filter.toLowerCase() : ''
    const rows = (held.get(snapshot)?.rows ?? []).filter(({ name, namespace, status }) =>
      `${name} ${namespace} ${status}`.toLowerCase().includes(text),
    )
    // With 100 rows to a page, 250 matches make page 2 the last one. No matches would give -1,
    // which the lower bound lifts to 0.
    const end = Math.max(0, Math.ceil(rows.length / PAGE_ROWS) - 1)
    const asked = Number.isSafeInteger(wanted) ? (wanted as number) : 0
    const at = Math.min(Math.max(asked, 0), end)
    const items = rows.slice(at * PAGE_ROWS, (at + 1) * PAGE_ROWS)
    return { items, total: rows.length, page: at, snapshot }
  }

  return {
    page,
    has: (snapshot: unknown, client: string): snapshot is string =>
      held.get(String(snapshot))?.client === client,
    add(client: string, rows: readonly ResourceRow[]): string {
      const id = String(++last)
      held.set(id, { client, rows })
      // A Map keeps the order of insertion, so the first key is the listing added longest ago,
      // whichever client it belongs to. Reading a listing does not renew it.
      const [oldest] = held.keys()
      if (held.size > MOST && oldest !== undefined) held.delete(oldest)
      return id
    },
  }
}
