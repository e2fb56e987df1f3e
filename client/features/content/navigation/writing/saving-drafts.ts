/** Sends drafts through the window's queue. */

import type { ContentResource } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import type { NavigationState } from '../state.ts'
import type { ContentDrafts, ContentWriting } from '../surface.ts'
import type { Drafts } from './drafts.ts'

/**
 * Both returned methods leave quietly when the item has no draft. Failures from `apply` end up in
 * `error`, so a caller of `save` learns of them there and not from a rejected promise.
 */
export function createDraftSaving(
  { store, pending, error }: NavigationState,
  { drafts, commandFor, edit }: Drafts,
  apply: ContentWriting['apply'],
): Pick<ContentDrafts, 'save' | 'useLatestRevision'> {
  /** The save under way, by item. */
  const saving = new Map<string, Promise<void>>()

  async function send({ id, homeStoreId: storeId }: ContentResource): Promise<void> {
    const draft = drafts.get(id)
    const isPending = pending.value.some(({ commands }) =>
      commands.some((command) => command.id === id),
    )
    if (!draft || isPending) return
    try {
      await apply([commandFor(id, draft)], { [id]: draft.revision }, { storeId })
    } catch (failure) {
      error.value = errorMessage(failure)
    }
  }

  return {
    save(resource) {
      const running = saving.get(resource.id)
      if (running) return running
      // Overlapping saves of one item share this promise. The `finally` callback never runs before
      // the current code is through, so the entry is set first and deleted later, and the next
      // save starts afresh.
      const sent = send(resource).finally(() => saving.delete(resource.id))
      saving.set(resource.id, sent)
      return sent
    },

    useLatestRevision(resource) {
      const draft = drafts.get(resource.id)
      if (!draft || pending.value.length > 0) return
      // The store's revision comes first; the passed `resource` serves only when the store lacks
      // the item.
      const { revision } = store.resource(resource.id) ?? resource
      edit(resource, { ...draft, revision })
    },
  }
}
