/** Renames an item where its title is read: at the head of its own page. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { TitleComposer, TitleValue } from '@zarvo/ui/document'
import { computed, nextTick, shallowRef, watch } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'

export function useInlineTitle(navigation: ContentNavigation, resource: () => ContentResource) {
  /** What the person has typed, until it is saved: nothing is drawn anew under their caret. */
  const draft = shallowRef<TitleValue>()
  const shown = computed(() => navigation.resourceTitle(resource().id) ?? resource().title)
  const model = computed(
    (): TitleValue =>
      draft.value ?? { title: shown.value, titleMentions: resource().titleMentions ?? [] },
  )

  function cancel(): void {
    draft.value = undefined
    navigation.cancelRename(resource().id)
  }

  return {
    shown,
    model,
    /** Everything that shows the name follows what is typed. */
    edit(content: TitleValue): void {
      draft.value = content
      const preview = content.title.replace(/[\r\n]+/g, ' ').trim()
      if (preview) navigation.previewRename(resource().id, preview)
      else navigation.cancelRename(resource().id)
    },
    /** Answers what was saved, if anything was. */
    async commit(): Promise<TitleValue | undefined> {
      const typed = draft.value
      if (!typed) return undefined
      if (typed.title.trim() === '') {
        cancel()
        return undefined
      }
      const isSaved = await navigation.renameResource(resource(), typed.title, typed.titleMentions)
      if (draft.value === typed) draft.value = undefined
      return isSaved ? typed : undefined
    },
    cancel,
  }
}

/** Lets the person type the name of something just made as soon as its title can take it. */
export function useTitleFocus(
  navigation: ContentNavigation,
  id: () => string,
  field: () => Pick<InstanceType<typeof TitleComposer>, 'selectAll'> | null,
  ready: () => boolean = () => true,
): void {
  watch(
    () => (navigation.titleFocus === id() && ready() ? field() : null),
    async (waiting) => {
      if (!waiting) return
      navigation.titleFocus = undefined
      await nextTick()
      waiting.selectAll()
    },
    { immediate: true, flush: 'post' },
  )
}
