/** Deletes items once the person has agreed. Shortcuts go at once: their originals stay. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { useReportedError } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { ref, shallowRef } from 'vue'
import { contentMessages } from '../messages/index.ts'
import { displayedName } from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import type { DocsTreeRow } from './rows.ts'

export interface Deletion {
  items: readonly ContentResource[]
  /** The names of Desks that lose an original, though it was met as a shortcut elsewhere. */
  homes: readonly string[]
}

export function useDeleting(navigation: ContentNavigation, clearPicks: () => void) {
  const texts = useMessages(contentMessages)
  /** What the person is asked about, and whether it was picked. */
  const asked = shallowRef<Deletion & { isPicked: boolean }>()
  const error = ref('')
  useReportedError(texts.value.deleteError, error)

  /** Where the originals live that rows show only through a shortcut. */
  function homesOf(rows: readonly DocsTreeRow[]): string[] {
    const names = rows
      .filter(({ through, shortcut }) => through && !shortcut)
      .map(({ resource }) => navigation.resource(resource.workId))
      .map((desk) => (desk ? displayedName(navigation, desk) : ''))
    return [...new Set(names)].filter(Boolean)
  }

  /** `items` are what the rows stand for, without what goes along with others. */
  function remove(rows: readonly DocsTreeRow[], items: readonly ContentResource[]): void {
    error.value = ''
    const isPicked = rows.length > 1
    if (items.every(({ kind }) => kind === 'shortcut')) {
      void navigation.deleteResources(items)
      if (isPicked) clearPicks()
    } else {
      asked.value = { items, homes: homesOf(rows), isPicked }
    }
  }

  async function confirm(): Promise<void> {
    const { items = [], isPicked } = asked.value ?? {}
    asked.value = undefined
    if (isPicked) clearPicks()
    if (navigation.blocked) return
    const isDeleted = await navigation.deleteResources(items)
    if (items.length !== 1 || isDeleted) return
    // It is told once, as what became of the deletion.
    error.value = navigation.error
    navigation.error = ''
  }

  return { asked, remove, confirm }
}
