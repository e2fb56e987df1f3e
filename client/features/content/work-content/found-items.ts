/**
 * What plugins find outside of the application while somebody types a mention. A found item becomes a
 * record of the Desk once it is chosen, and only once.
 */
import { canonical, type JsonObject } from '@zarvo/basics/json'
import type { RecordResource } from '@zarvo/content-domain/resources'
import { isRecordKind } from '@zarvo/contracts/daemon'
import type { RecordKind } from '@zarvo/contracts/daemon/content/identity'
import type { MentionEntry } from '@zarvo/ui/mention'
import type { ContentNavigation } from '../navigation/index.ts'
import { useRecordsStore } from '../queries/index.ts'
import type { ContentPlugins } from './content-plugins.ts'

const MOST_REMEMBERED = 200
/** Shorter texts are not searched for. */
const SHORTEST = 2

interface Found {
  workId: string
  kind: RecordKind
  titleField: string
  title: string
  fields: JsonObject
  /** The record that stands for it, once it was chosen. */
  linked?: Promise<LinkedItem>
}

interface LinkedItem {
  id: string
  title: string
  kind: string
}

/** By all fields but the title, which may change: what an item is known by. Nothing when it has no others. */
function identityOf(fields: JsonObject, titleField: string): string | undefined {
  const others = Object.entries(fields).filter(
    ([name, value]) => name !== titleField && value !== null && value !== undefined,
  )
  return others.length > 0 ? canonical(Object.fromEntries(others)) : undefined
}

const indexes = new WeakMap<readonly RecordResource[], ReadonlyMap<string, RecordResource>>()

/** A list never changes, so each is gone through once, however much is typed and found. */
function byIdentity(
  records: readonly RecordResource[],
  titleField: string,
): ReadonlyMap<string | undefined, RecordResource> {
  const known = indexes.get(records)
  if (known) return known
  const index = new Map<string, RecordResource>()
  for (const record of records) {
    const identity = identityOf(record.fields, titleField)
    if (identity !== undefined && !index.has(identity)) index.set(identity, record)
  }
  indexes.set(records, index)
  return index
}

export function useFoundItems(navigation: ContentNavigation) {
  const records = useRecordsStore()
  /** What was offered lately, by the id that its record would take. */
  const offered = new Map<string, Found>()

  const deskOf = (id: string) =>
    navigation.activeWorks.find(
      (work) => work.id === id && navigation.isKnownStore(work.homeStoreId),
    )

  /** The records that the Desk has already, by what they are known by. */
  async function recordsOf({
    workId,
    kind,
    titleField,
  }: Pick<Found, 'workId' | 'kind' | 'titleField'>) {
    const desk = deskOf(workId)
    const list = desk
      ? await records.list(navigation.bridge, desk.homeStoreId, workId, kind).catch(() => [])
      : []
    return byIdentity(list, titleField)
  }

  function remember(item: Found): string {
    const id = crypto.randomUUID()
    offered.set(id, item)
    const [oldest] = offered.keys()
    if (offered.size > MOST_REMEMBERED && oldest) offered.delete(oldest)
    return id
  }

  /** The record that is there already, or one that is saved while it is mentioned. */
  async function recordFor(id: string, item: Found, storeId: string): Promise<LinkedItem> {
    const { workId: parentId, kind, title, fields, titleField } = item
    const known = await recordsOf(item)
    const record = known.get(identityOf(fields, titleField))
    if (record) {
      return { id: record.id, title: navigation.resourceTitle(record.id) ?? record.title, kind }
    }
    const command = { type: 'create-record', id, parentId, kind, fields } as const
    void navigation.apply([command], {}, { storeId }).then((isSaved) => {
      if (isSaved) records.invalidate([parentId])
      // The next choice looks again.
      else delete item.linked
    })
    return { id, title, kind }
  }

  return {
    async search(
      plugins: ContentPlugins,
      workId: string,
      typed: string,
    ): Promise<{ targets: (MentionEntry & { workId: string })[]; notices: string[] }> {
      const text = typed.trim()
      if (text.length < SHORTEST || !deskOf(workId)) return { targets: [], notices: [] }
      const groups = await plugins.searchMentions(workId, text)
      const targets = groups.map(async ({ plugin, kind, icon, titleField, results }) => {
        if (results.length === 0 || !isRecordKind(kind)) return []
        const known = await recordsOf({ workId, kind, titleField })
        return results
          .filter(({ fields }) => !known.has(identityOf(fields, titleField)))
          .map(({ title, fields, detail }) => ({
            id: remember({ workId, kind, titleField, title, fields }),
            kind,
            title,
            workId,
            path: title,
            group: plugin,
            icon,
            found: true,
            ...(detail && { detail }),
          }))
      })
      return {
        targets: (await Promise.all(targets)).flat(),
        notices: [...new Set(groups.flatMap(({ notice }) => notice ?? []))],
      }
    },

    /** The record that a found item is mentioned as; nothing once it is offered no more. */
    async link(id: string): Promise<LinkedItem | undefined> {
      const item = offered.get(id)
      const desk = item && deskOf(item.workId)
      if (!item || !desk) return undefined
      item.linked ??= recordFor(id, item, desk.homeStoreId)
      return item.linked
    },
  }
}
