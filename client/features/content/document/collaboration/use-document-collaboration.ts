/**
 * Edits one item together with whoever else shows it. Views exchange every change at once; each saves
 * what was written in it, and reads what other devices and agents saved.
 */
import { Pauses } from '@zarvo/basics/pauses'
import { applyTextDiff, TEXT_ROOT } from '@zarvo/content-domain/shared-text'
import { SHARED_TEXT_FORMAT } from '@zarvo/contracts/daemon'
import { errorMessage } from '@zarvo/modules/errors'
import { beforeLeaving } from '@zarvo/modules/leaving'
import type { CodeCollaboration } from '@zarvo/ui/code'
import type { DocumentCollaboration } from '@zarvo/ui/document'
import { useMessages } from '@zarvo/ui/messages'
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { applyUpdate, UndoManager } from 'yjs'
import { contentMessages } from '../../messages/index.ts'
import type { ContentNavigation } from '../../navigation/index.ts'
import { openDocument, type OpenDocument } from './open-document.ts'
import { LOAD } from './origins.ts'
import type { CollaborationState } from './unsaved.ts'

export type { CollaborationState }

export interface SharedItem {
  id: string
  revision: number
}

/** The whole text was given by an editor that knows no single changes. */
const WHOLE_TEXT = Symbol('whole text')

/** The text of a file, and the means to write in it. */
interface SharedText {
  /** Written out when somebody reads it, and not with every letter. */
  content: () => string
  collaboration: CodeCollaboration
  write(next: string): void
  close(): void
}

export function useDocumentCollaboration(
  navigation: ContentNavigation,
  resource: () => SharedItem | undefined,
  enabled: () => boolean,
  /** The view is shown: only then is anything sent. */
  active: () => boolean = () => true,
  /** An input method is writing a word. */
  composing: () => boolean = () => false,
) {
  const texts = useMessages(contentMessages)
  const state = shallowRef<CollaborationState>('loading')
  const open = shallowRef<OpenDocument>()
  const sharedText = shallowRef<SharedText>()

  /** A save of this item failed, and the navigation tries it again: until then others would fail too. */
  const isKept = computed(() => {
    const id = resource()?.id
    return navigation.pending.some(
      ({ operationId, commands }) =>
        navigation.unsaved.has(operationId) && commands.some((command) => command.id === id),
    )
  })
  const mayStart = () => active() && !composing() && !isKept.value
  const onError = (message: string) => void (navigation.error = message)

  async function start(id: string, isCurrent: () => boolean): Promise<void> {
    const pauses = new Pauses(1000, 30_000)
    state.value = 'loading'
    for (;;) {
      try {
        const [saved, entries] = await Promise.all([
          navigation.documentState(id),
          navigation.keptDocumentUpdates(id),
        ])
        if (isCurrent()) show(id, saved, entries)
        return
      } catch (failure) {
        if (!isCurrent()) return
        if (pauses.taken === 0) onError(errorMessage(failure))
        state.value = 'attention'
      }
      await new Promise((resolve) => setTimeout(resolve, pauses.next()))
      if (!isCurrent()) return
    }
  }

  function show(
    id: string,
    saved: Awaited<ReturnType<ContentNavigation['documentState']>>,
    entries: readonly [key: string, value: unknown][],
  ): void {
    state.value = 'saved'
    const document = openDocument({
      id,
      navigation,
      state,
      saved,
      kept: entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
      channel: `zarvo-document:${navigation.home?.storeId}:${id}`,
      revision: () => resource()?.revision ?? 0,
      mayStart,
      onError,
    })
    endWriting = navigation.writeDocument(id, document.saveAll)
    if (saved.format === SHARED_TEXT_FORMAT) {
      sharedText.value = shareText(document, texts.value.presence.otherWindow)
    }
    open.value = document
  }

  let endWriting: (() => void) | undefined
  function close(): void {
    endWriting?.()
    sharedText.value?.close()
    open.value?.close()
    sharedText.value = undefined
    open.value = undefined
  }

  watch(
    () => (enabled() ? resource()?.id : undefined),
    (id, _, onCleanup) => {
      let isCurrent = true
      onCleanup(() => {
        isCurrent = false
        close()
      })
      if (id !== undefined) void start(id, () => isCurrent)
    },
    { immediate: true },
  )
  watch(
    () => resource()?.revision,
    () => void open.value?.follow(),
  )
  watch(active, (isActive) => {
    // Others need not wait until the person comes back.
    if (!isActive && !composing() && !isKept.value) void open.value?.save()
  })
  watch(mayStart, (may) => may && open.value?.schedule())

  // Storage often has no time left for what is first given to it when the page is hidden.
  beforeLeaving(async () => open.value?.keepNow())
  const flush = () => open.value?.flush()
  window.addEventListener('pagehide', flush)
  onScopeDispose(() => window.removeEventListener('pagehide', flush))

  return {
    /** For the editor of a rich document. */
    collaboration: computed((): DocumentCollaboration | undefined => {
      const document = open.value
      if (!document) return undefined
      const { doc, initial, awareness, color } = document
      const name = texts.value.presence.otherWindow
      return { doc, initial, presence: { awareness, name, color } }
    }),
    state,
    /** A file's text. */
    text: computed(() => sharedText.value?.content()),
    /** For the editors of a file. */
    textCollaboration: computed(() => sharedText.value?.collaboration),
    /** Puts a whole new text in the place of a file's. */
    setText: (next: string): void => sharedText.value?.write(next),
    /** Sends now what is not saved yet. */
    save: async (): Promise<void> => open.value?.save(),
  }
}

function shareText({ doc, awareness, initial, color }: OpenDocument, name: string): SharedText {
  const text = doc.getText(TEXT_ROOT)
  applyUpdate(doc, initial, LOAD)
  awareness.setLocalStateField('user', { name, color, colorLight: `${color}33` })
  const undoManager = new UndoManager(text, { trackedOrigins: new Set([WHOLE_TEXT]) })
  const changes = shallowRef(0)
  text.observe(() => void (changes.value += 1))
  const content = computed(() => {
    void changes.value
    return text.toString()
  })
  return {
    content: () => content.value,
    collaboration: { text, awareness, undoManager },
    write: (next) => applyTextDiff(text, next, WHOLE_TEXT),
    close: () => undoManager.destroy(),
  }
}
