/** Makes new items in a Desk or one of its folders. */
import type { WorkResource } from '@zarvo/content-domain/resources'
import { useMessages } from '@zarvo/ui/messages'
import { computed, type Ref, shallowRef } from 'vue'
import { contentMessages } from '../messages/index.ts'
import type { Container } from '../moves/index.ts'
import type { ContentNavigation, ChildKind } from '../navigation/index.ts'
import { newViewSource, useSavedViews } from '../saved-views.ts'
import type { DocsTreeRow } from './rows.ts'

/** Where something new goes, and the row that shows it when that is not the container's own. */
interface NewPlace {
  container: Container
  row?: DocsTreeRow
}

export interface CreatingOptions {
  navigation: ContentNavigation
  owner: () => WorkResource
  /** The hidden field that asks for files. */
  chooser: Readonly<Ref<HTMLInputElement | null>>
  expandRow: (key: string, row?: DocsTreeRow) => void
}

export function useCreating({ navigation, owner, chooser, expandRow }: CreatingOptions) {
  const texts = useMessages(contentMessages)
  const savedViews = useSavedViews()
  /** Where the web link goes whose address is being asked for. */
  const linkPlace = shallowRef<NewPlace>()
  let uploadPlace: NewPlace | undefined

  /** Where the window's new items go, as long as that is in this Desk. */
  const place = computed((): NewPlace => {
    const { parent } = navigation
    return { container: parent?.workId === owner().id ? parent : owner() }
  })

  const reveal = ({ container, row }: NewPlace) => expandRow(row?.key ?? container.id, row)

  function create(id: string, at = place.value): void {
    if (navigation.blocked) return
    if (id === 'web-link') {
      linkPlace.value = at
    } else if (id === 'upload') {
      uploadPlace = at
      chooser.value?.click()
    } else if (id === 'page' || id === 'file' || id === 'folder') {
      reveal(at)
      navigation.createUntitled(id satisfies ChildKind, at.container)
    } else {
      const source = newViewSource(id)
      if (!source) return
      reveal(at)
      const title = savedViews?.find(source)?.title ?? texts.value.navigation.untitled
      navigation.createWorkView(source, title, at.container)
    }
  }

  function addWebLink(address: string): void {
    const at = linkPlace.value
    if (!at || navigation.blocked) return
    reveal(at)
    void navigation.createWebLink(address, at.container)
  }

  function upload(): void {
    const files = [...(chooser.value?.files ?? [])]
    const at = uploadPlace ?? place.value
    uploadPlace = undefined
    // The same file can be chosen again.
    if (chooser.value) chooser.value.value = ''
    if (files.length === 0) return
    reveal(at)
    void navigation.uploadChildren(files, at.container)
  }

  return { linkPlace, create, addWebLink, upload }
}
