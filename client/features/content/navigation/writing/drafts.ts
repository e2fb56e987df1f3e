/**
 * Unsaved content: in memory, and with every change in the journal too. A step that waited looks
 * again before it takes or replaces a draft, since the person may have gone on writing.
 */

import { canonical, plainCopy } from '@zarvo/basics/json'
import type {
  ContentCommand,
  ContentOperation,
  ContentReceipt,
} from '@zarvo/contracts/daemon/content/operation'
import type { ContentResource, WorkResource } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import { shallowReactive } from 'vue'
import { contentTextUpload } from '../../uploads/index.ts'
import type { NavigationState } from '../state.ts'
import type { ContentDraft } from '../surface.ts'
import type { OwnRevisions } from './own-revisions.ts'
import type { Retention } from './retention.ts'

export type Drafts = ReturnType<typeof createDrafts>

const draftKey = (storeId: string, id: string) => `draft:${storeId}:${id}`

export function createDrafts(state: NavigationState, retention: Retention, own: OwnRevisions) {
  const { store, journal, messages, translated, locale, error, notice } = state
  const drafts = shallowReactive(new Map<string, ContentDraft>())

  function hold(key: string, id: string, draft: ContentDraft): void {
    drafts.set(id, draft)
    retention.hold(key)
  }

  /** Writes down what is an item's draft by now, unless a write before this one already did. */
  async function keep(key: string, id: string): Promise<void> {
    const draft = drafts.get(id)
    if (!draft || !retention.lacks(key)) return
    await journal.put(key, draft)
    if (drafts.get(id) === draft) retention.release(key)
  }

  async function drop(key: string, id: string, draft: ContentDraft): Promise<void> {
    await journal.remove(key)
    if (drafts.get(id) !== draft) return
    drafts.delete(id)
    retention.release(key)
  }

  /** The command that saves a draft. Fails when a text is too large to be saved. */
  function commandFor(id: string, draft: ContentDraft): ContentCommand {
    if (draft.kind === 'work') return { type: 'set-overview', id, overview: draft.overview }
    if (draft.kind === 'page') return { type: 'set-page', id, document: draft.document }
    const upload = contentTextUpload(draft.code, draft.mediaType, locale.value)
    return { type: 'replace-file', id, upload }
  }

  function isSavedBy(
    id: string,
    draft: ContentDraft,
    commands: readonly ContentCommand[],
  ): boolean {
    const types = { work: 'set-overview', page: 'set-page', file: 'replace-file' }
    const saving = commands.find(
      (command) => command.id === id && command.type === types[draft.kind],
    )
    if (!saving) return false
    try {
      return canonical(saving) === canonical(commandFor(id, draft))
    } catch {
      return false
    }
  }

  return {
    drafts,
    commandFor,

    edit({ id, homeStoreId }: ContentResource, draft: ContentDraft): void {
      const key = draftKey(homeStoreId, id)
      hold(key, id, plainCopy(draft))
      notice.value = ''
      void retention.write(() =>
        keep(key, id).catch((failure: unknown) => {
          error.value = messages().navigation.draftNotRetained(translated(errorMessage(failure)))
        }),
      )
    },

    /**
     * Brings drafts up to date with what this window saved: one that was saved as it stands goes,
     * any other is from now on written over the saved revision.
     */
    settle({ storeId, commands }: ContentOperation, { revisions }: ContentReceipt): Promise<void> {
      return retention.write(async () => {
        for (const id of Object.keys(revisions)) {
          const draft = drafts.get(id)
          if (!draft) continue
          const key = draftKey(storeId, id)
          const revision = own.latest(id, draft.revision, { whole: true })
          const isMoved = revision !== draft.revision
          const present = isMoved ? { ...draft, revision } : draft
          if (isMoved) hold(key, id, present)
          if (isSavedBy(id, present, commands)) await drop(key, id, present)
          else if (isMoved) await keep(key, id)
        }
      })
    },

    /** Takes up what the journal has for these stores. What is in memory is newer. */
    async restore(storeIds: readonly string[]): Promise<void> {
      for (const storeId of storeIds) {
        const prefix = draftKey(storeId, '')
        for (const [key, draft] of await journal.entries(prefix)) {
          const id = key.slice(prefix.length)
          if (!drafts.has(id)) drafts.set(id, draft as ContentDraft)
        }
      }
    },

    async discardDraft({ id, homeStoreId }: ContentResource): Promise<void> {
      const draft = drafts.get(id)
      if (!draft || state.blocked.value || state.isSaving(id)) return
      try {
        await retention.write(async () => {
          if (drafts.get(id) === draft) await drop(draftKey(homeStoreId, id), id, draft)
        })
      } catch (failure) {
        error.value = errorMessage(failure)
      }
    },

    hasDrafts: ({ id }: WorkResource): boolean =>
      [...drafts.keys()].some((held) => held === id || store.resource(held)?.workId === id),
  }
}
