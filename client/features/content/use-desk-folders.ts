/** The places in one Desk that something can go to: its top level, and each of its folders by its path. */
import { errorMessage } from '@zarvo/modules/errors'
import { compareText } from '@zarvo/ui/format'
import { useLocale } from '@zarvo/ui/messages'
import { computed, ref, watch } from 'vue'
import type { ContentNavigation } from './navigation/index.ts'

export interface DeskFoldersOptions {
  /** What the top level is called, given the Desk's name. */
  topLevel: (name: string) => string
  /** Places that are not offered. */
  exclude?: () => readonly string[]
  /** While it answers no, nothing is offered and nothing loaded. */
  enabled?: () => boolean
}

export function useDeskFolders(
  navigation: ContentNavigation,
  deskId: () => string | undefined,
  { topLevel, exclude = () => [], enabled = () => true }: DeskFoldersOptions,
) {
  const locale = useLocale()
  const loading = ref(false)
  const error = ref('')
  const wanted = computed(() => (enabled() ? deskId() : undefined))
  const nameOf = (id: string) => navigation.resourceTitle(id) ?? ''

  function pathOf(id: string): string {
    const parentId = navigation.resource(id)?.parentId
    const parent = parentId ? navigation.resource(parentId) : undefined
    return parent?.kind === 'folder' ? `${pathOf(parent.id)} / ${nameOf(id)}` : nameOf(id)
  }

  const folders = computed(() => {
    const id = wanted.value
    if (!id) return []
    const excluded = new Set(exclude())
    const below = navigation
      .catalogue(id)
      .filter((item) => item.kind === 'folder' && !item.deletedAt)
      .map((folder) => ({ value: folder.id, label: pathOf(folder.id) }))
      .toSorted((a, b) => compareText(locale.value, a.label, b.label))
    return [{ value: id, label: topLevel(nameOf(id)) }, ...below].filter(
      ({ value }) => !excluded.has(value),
    )
  })

  watch(
    wanted,
    async (id) => {
      error.value = ''
      loading.value = Boolean(id)
      if (!id) return
      try {
        await navigation.loadWork(id)
      } catch (failure) {
        if (wanted.value === id) error.value = errorMessage(failure)
      }
      if (wanted.value === id) loading.value = false
    },
    { immediate: true },
  )

  return { folders, loading, error }
}
