/** What "@" and "[[" offer to link to, read when they are typed. */
import { errorMessage } from '@zarvo/modules/errors'
import { type MentionOption, mentionResourceOptions } from '@zarvo/ui/mention'
import { computed, ref, shallowRef } from 'vue'
import { useWorkContent } from '../work-content/index.ts'

/** `workId` names the Desk whose content is offered. */
export function useMentionOptions(workId: () => string | undefined) {
  const content = useWorkContent()
  const loaded = shallowRef<readonly MentionOption[]>()
  const loading = ref(false)
  const error = ref('')

  return {
    /** Nothing while there is no Desk: then nothing can be linked to. */
    mentions: computed(() => (content && workId() ? (loaded.value ?? []) : undefined)),
    loading,
    error,

    async load(): Promise<void> {
      const id = workId()
      if (!content || !id) return
      loading.value = true
      error.value = ''
      try {
        loaded.value = mentionResourceOptions(await content.entries(id))
      } catch (failure) {
        error.value = errorMessage(failure)
      }
      loading.value = false
    },
  }
}
