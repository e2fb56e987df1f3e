/** The file that a card shows, as its holder has it. It is read when the card appears. */
import { useReportedError } from '@zarvo/modules/errors'
import type { CodeCollaboration } from '@zarvo/ui/code'
import { useMessages } from '@zarvo/ui/messages'
import { computed, inject, onBeforeUnmount, onMounted, ref } from 'vue'
import { type FileEditorServices, fileEditorsKey } from './file-editors.ts'
import type { CardAnchor } from './markdown-card/use-card-measuring.ts'
import { editorMessages } from './messages/index.ts'

/** What every card of a file takes. */
export interface FileCardProps {
  /** The file's path, or the title of a file without one. */
  path: string
  /** The card takes input; otherwise places in it are chosen for connections. */
  interact?: boolean
  transparent?: boolean
  /** It is the card that the person works in. */
  active?: boolean
  /** Nothing can be changed or connected now. */
  busy?: boolean
  /** The ends of connections that stand in the card. */
  anchors?: readonly CardAnchor[]
  /** Who holds the file, if not whoever provides the files around the card. */
  editors?: FileEditorServices
  /** The file is one of Notes & Files. */
  contentFile?: boolean
  collaboration?: CodeCollaboration
}

export interface CardFileOptions {
  path: () => string
  /** Whoever provides the files around the card holds it, unless somebody else does. */
  editors: () => FileEditorServices | undefined
  /** What its failures are called. */
  source: () => string
  /** A failure of the view, beside those of reading. */
  failure?: () => string
}

export function useCardFile({ path, editors, source, failure = () => '' }: CardFileOptions) {
  const provided = inject(fileEditorsKey, undefined)
  const services = computed(() => {
    const found = editors() ?? provided
    if (!found) throw new Error('No file editors are provided')
    return found
  })
  const texts = useMessages(editorMessages)
  const file = computed(() => services.value.file(path()))
  const draft = computed(() => services.value.draft(path()))
  const readError = computed(() => services.value.error(path()) ?? '')
  const isComposing = ref(false)

  useReportedError(
    source(),
    () => readError.value || failure(),
    () =>
      services.value.readOnly()
        ? undefined
        : { label: texts.value.retry, run: () => services.value.reload(path()) },
  )
  onMounted(() => void services.value.load(path()))
  onBeforeUnmount(() => services.value.composing(path(), false))

  return {
    services,
    file,
    readError,
    text: computed(() => draft.value?.code ?? file.value?.source ?? ''),
    name: computed(() => path().split(/[\\/]/).at(-1) ?? ''),
    /** The draft was begun from a text that the file has no more. */
    isConflicted: computed(
      () => draft.value !== undefined && draft.value.revision !== file.value?.revision,
    ),
    isComposing,
    composing(now: boolean): void {
      isComposing.value = now
      services.value.composing(path(), now)
    },
  }
}
