/** Documents that several windows edit together, and what one of them still has to get saved. */

import { DiskFull } from '@zarvo/modules/content-journal'
import type { OpenDocuments } from '../reading/open-documents.ts'
import type { NavigationState } from '../state.ts'
import type { ContentWriting, DocumentChanges } from '../surface.ts'

/**
 * Open editors register a `save` here, which `saveDocuments` calls when something needs their text
 * stored first. Single updates go through `apply`, and the journal keeps updates under a key for
 * each document and session.
 */
export function createDocumentChanges(
  { store, bridge, journal, messages }: NavigationState,
  { apply, creation, descendants }: Pick<ContentWriting, 'apply' | 'creation' | 'descendants'>,
  { showDocument }: OpenDocuments,
): DocumentChanges {
  // An id that the store does not know is taken to belong to the home store; without a home the
  // result is undefined.
  const storeOf = (id: string) => store.storeOf(id) ?? store.home?.storeId
  // The session stands last, so all keys of one document share their beginning: store s1, document
  // d1 and session a give `document-update:s1:d1:a`.
  const keyOf = (id: string, session: string) => `document-update:${storeOf(id)}:${id}:${session}`

  const writers = new Set<{ id: string; save: () => Promise<boolean> }>()

  return {
    async documentState(id, stateVector) {
      // The creation is awaited before the store is looked up and asked, so that a document made a
      // moment ago can be found.
      await creation(id)
      const storeId = storeOf(id)
      if (storeId === undefined) throw new Error(messages().work.contentUnavailable)
      return bridge.request({
        method: 'document-state',
        storeId,
        id,
        ...(stateVector !== undefined && { stateVector }),
      })
    },

    showDocument,
    writeDocument(id, save) {
      // A new object for each registration, so that two editors of one document are both kept and
      // each removes only itself.
      const writer = { id, save }
      writers.add(writer)
      return () => void writers.delete(writer)
    },
    async saveDocuments(items) {
      // Takes in everything below the items. As a set, it keeps a writer from saving twice when
      // one item lies within another.
      const ids = new Set(
        items.flatMap(({ id }) => [id, ...descendants(id).map((each) => each.id)]),
      )
      const saving = [...writers].flatMap(({ id, save }) => (ids.has(id) ? save() : []))
      // One writer that answers false makes the whole false; with no writers concerned the answer
      // is true.
      return (await Promise.all(saving)).every(Boolean)
    },
    updateDocument: (id, update) => apply([{ type: 'update-document', id, update }], {}),

    documentUpdateKey: keyOf,
    /** What cannot be read on a full disk stays in the journal for the next view. */
    keptDocumentUpdates: (id) =>
      journal.entries(keyOf(id, '')).catch((failure: unknown) => {
        if (failure instanceof DiskFull) return []
        throw failure
      }),
    keepDocumentUpdate: (key, update) =>
      update === undefined ? journal.remove(key) : journal.put(key, update),
    releaseDocumentUpdate: journal.remove.bind(journal),
  }
}
