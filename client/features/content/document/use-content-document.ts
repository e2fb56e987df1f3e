/**
 * Edits the document of a Desk's Overview, a note or a folder as a draft, which the device keeps with
 * every change and which is saved whole soon after.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import type { FolderResource, PageResource, WorkResource } from '@zarvo/content-domain/resources'
import type { ComposerContent } from '@zarvo/ui/document'
import { useMessages } from '@zarvo/ui/messages'
import { computed, onScopeDispose, ref, watch } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'

export type DocumentResource = WorkResource | PageResource | FolderResource

/** How long the person pauses before what they wrote is saved. */
const PAUSE_MS = 650

export function useContentDocument(
  navigation: ContentNavigation,
  resource: () => DocumentResource,
) {
  const texts = useMessages(contentMessages)
  /** An input method is writing a word: saving would cut into it. */
  const composing = ref(false)

  const draft = computed(() => navigation.drafts.get(resource().id))
  const saved = computed(() => {
    const item = resource()
    return (item.kind === 'work' ? item.overview : item.document) ?? contentDocument()
  })
  const document = computed(() => {
    if (draft.value?.kind === 'work') return draft.value.overview
    return draft.value?.kind === 'page' ? draft.value.document : saved.value
  })
  const toModel = ({ editorState }: { editorState: string }): ComposerContent => ({
    body: '',
    bodyEditorState: editorState,
  })

  const isRetained = computed(() =>
    navigation.pending.some(({ commands }) => commands.some(({ id }) => id === resource().id)),
  )
  const conflicted = computed(() => {
    if (!draft.value || draft.value.revision === resource().revision) return false
    return !(isRetained.value && navigation.busy)
  })
  const status = computed(() => {
    const { saving, attention, retaining, retained, saved: isSaved } = texts.value.status
    if (isRetained.value) return navigation.busy ? saving : attention
    if (!draft.value) return isSaved
    return navigation.unsafe ? retaining : retained
  })

  let timer: ReturnType<typeof setTimeout> | undefined
  async function save(): Promise<void> {
    clearTimeout(timer)
    const item = resource()
    const isWaiting = composing.value || navigation.blocked || navigation.isSaving(item.id)
    if (draft.value && !isWaiting) await navigation.save(item)
  }
  watch(
    [draft, conflicted, composing, () => navigation.busy, () => navigation.pending],
    () => {
      clearTimeout(timer)
      const isBusy = composing.value || navigation.busy || navigation.pending.length > 0
      if (draft.value && !conflicted.value && !isBusy)
        timer = setTimeout(() => void save(), PAUSE_MS)
    },
    { immediate: true },
  )
  onScopeDispose(() => clearTimeout(timer))

  return {
    draft,
    model: computed(() => toModel(document.value)),
    savedModel: computed(() => toModel(saved.value)),
    conflicted,
    status,
    composing,
    edit({ bodyEditorState }: ComposerContent): void {
      if (bodyEditorState === undefined || bodyEditorState === document.value.editorState) return
      const item = resource()
      const revision = draft.value?.revision ?? item.revision
      const written = { version: 1 as const, editorState: bodyEditorState }
      navigation.edit(
        item,
        item.kind === 'work'
          ? { kind: 'work', revision, overview: written }
          : { kind: 'page', revision, document: written },
      )
    },
    save,
  }
}
