/**
 * The documents that this window has open as shared ones. Their editors hear of every letter by
 * themselves, so the change feed leaves the text out, which may be a megabyte after each pause in
 * typing, and the items show what stands in the editor.
 */

import type { ContentChangePage } from '@zarvo/content-domain/answers'
import type { ContentResource, ContentTombstone } from '@zarvo/content-domain/resources'
import { MAX_OPEN_DOCUMENTS } from '@zarvo/contracts/daemon'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { NavigationState } from '../state.ts'

export type OpenDocuments = ReturnType<typeof createOpenDocuments>

export function createOpenDocuments({ bridge }: Pick<NavigationState, 'bridge'>) {
  /** By item, and once for each editor that shows it. */
  const open = new Map<string, readonly RichDocument[]>()

  return {
    /** One page of a store's change feed, whose items are whole. */
    async changes(storeId: string, after: number): Promise<ContentChangePage> {
      const documents = new Map(
        [...open].slice(-MAX_OPEN_DOCUMENTS).map(([id, shown]) => [id, shown.at(-1)]),
      )
      const page = await bridge.request({
        method: 'changes',
        storeId,
        after,
        ...(documents.size > 0 && { open: [...documents.keys()] }),
      })
      const filled = page.changes.map((change) => ({
        ...change,
        resources: change.resources.map((item) => withDocument(item, documents.get(item.id))),
      }))
      return { ...page, changes: filled }
    },

    showDocument(id: string, editorState: () => string): () => void {
      let read = editorState
      // Whoever copies the item copies what is written in it by then.
      const document: RichDocument = {
        version: 1,
        get editorState() {
          return read()
        },
      }
      open.set(id, [...(open.get(id) ?? []), document])
      return () => {
        const last = read()
        read = () => last
        const others = (open.get(id) ?? []).filter((shown) => shown !== document)
        if (others.length > 0) open.set(id, others)
        else open.delete(id)
      }
    },
  }
}

function withDocument<Item extends ContentResource | ContentTombstone>(
  item: Item,
  document: RichDocument | undefined,
): Item {
  if (!document) return item
  if ('overview' in item) return { ...item, overview: document }
  return 'document' in item ? { ...item, document } : item
}
