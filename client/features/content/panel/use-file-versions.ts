/** Which versions a file has, and which of them is shown. */
import type { FileResource, FileVersion } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import { computed, ref, shallowRef, watch } from 'vue'
import type { ContentNavigation } from '../navigation/index.ts'

/**
 * Offers the current version alone at first and the whole list once it has come. While
 * `selectedId` names no listed version, `selected` falls back on the current one.
 */
export function useFileVersions(navigation: ContentNavigation, file: () => FileResource) {
  const versions = shallowRef<readonly FileVersion[]>([])
  const selectedId = ref('')
  const error = ref('')
  /** Only the newest listing counts. */
  let load = 0

  // A new current version also sets the selection back to it, whatever was chosen before.
  watch(
    [() => file().id, () => file().currentVersion.id],
    async () => {
      const current = ++load
      const { currentVersion } = file()
      error.value = ''
      versions.value = [currentVersion]
      selectedId.value = currentVersion.id
      try {
        const listed = await navigation.fileVersions(file())
        // If a save starts listing 2 while listing 1 is running, `load` is 2 and the answer to 1
        // is dropped.
        if (current === load) versions.value = listed
      } catch (failure) {
        if (current === load) error.value = errorMessage(failure)
      }
    },
    { immediate: true },
  )

  return {
    versions,
    selectedId,
    selected: computed(
      () => versions.value.find(({ id }) => id === selectedId.value) ?? file().currentVersion,
    ),
    error,
  }
}
