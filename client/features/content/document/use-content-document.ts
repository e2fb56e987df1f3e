/**
 * Edits the document of a Desk's Overview, a note or a folder, together with everybody who has it open.
 * A whole draft that is left from before, or that another build wrote, is first saved or discarded by
 * the person as one.
 */
import { contentDocument } from '@zarvo/contracts/daemon'
import type { FolderResource, PageResource, WorkResource } from '@zarvo/content-domain/resources'
import type { ComposerContent } from '@zarvo/ui/document'
import { useMessages } from '@zarvo/ui/messages'
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { useDocumentCollaboration } from './collaboration/index.ts'

export type DocumentResource = WorkResource | PageResource | FolderResource

/** How long the person pauses before a draft is saved. */
const PAUSE_MS = 650

export function useContentDocument(
  navigation: ContentNavigation,
  resource: () => DocumentResource,
  /** The view is shown. */
  active: () => boolean = () => true,
) {
  const texts = useMessages(contentMessages)
  /** An input method is writing a word: saving would cut into it. */
  const composing = ref(false)

  const draft = computed(() => navigation.drafts.get(resource().id))
  const collaborative = computed(() => !draft.value)
  const shared = useDocumentCollaboration(
    navigation,
    resource,
    () => collaborative.value,
    active,
    () => composing.value,
  )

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

  /** The shared document as its editor shows it. It writes out its text only when somebody reads that. */
  const reported = shallowRef<ComposerContent>()
  /** From the first report on the navigation takes the item's text from the editor too. */
  let endShowing: (() => void) | undefined
  function report(content: ComposerContent): void {
    reported.value = content
    endShowing ??= navigation.showDocument(
      resource().id,
      () => reported.value?.bodyEditorState ?? document.value.editorState,
    )
  }
  watch(shared.collaboration, (_, __, onCleanup) => {
    // Each shared document has an editor of its own, which is still there now.
    onCleanup(() => {
      endShowing?.()
      endShowing = undefined
      reported.value = undefined
    })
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
    if (collaborative.value) {
      const { state } = shared
      return { saving, attention, retained, loading: isSaved, saved: isSaved }[state.value]
    }
    if (isRetained.value) return navigation.busy ? saving : attention
    return navigation.unsafe ? retaining : retained
  })

  let timer: ReturnType<typeof setTimeout> | undefined
  async function save(): Promise<void> {
    if (collaborative.value) return shared.save()
    clearTimeout(timer)
    const item = resource()
    const isWaiting = composing.value || navigation.blocked || navigation.isSaving(item.id)
    if (!isWaiting) await navigation.save(item)
  }
  watch(
    [draft, conflicted, composing, active, () => navigation.busy, () => navigation.pending],
    () => {
      clearTimeout(timer)
      const isBusy = composing.value || navigation.busy || navigation.pending.length > 0
      if (draft.value && active() && !conflicted.value && !isBusy)
        timer = setTimeout(() => void save(), PAUSE_MS)
    },
    { immediate: true },
  )
  onScopeDispose(() => clearTimeout(timer))

  return {
    draft,
    collaborative,
    /** What the editor binds to; nothing while the shared document loads. */
    collaboration: shared.collaboration,
    model: computed(() => toModel(document.value)),
    savedModel: computed(() => toModel(saved.value)),
    /** The document's text as it stands now, whoever wrote it. */
    source: computed(() => reported.value?.bodyEditorState ?? document.value.editorState),
    conflicted,
    status,
    composing,
    /** Takes every change that the editor reports. */
    edit(content: ComposerContent): void {
      if (collaborative.value) {
        report(content)
        return
      }
      // Reading it writes the whole document out.
      const { bodyEditorState } = content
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
