/** Renames items on their rows, and begins drags of them. */
import type { ContentKind, ContentResource } from '@zarvo/content-domain/resources'
import { onScopeDispose, type Ref } from 'vue'
import { displayedName } from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { CONTENT_RESOURCE_DRAG } from '../resource-drag.ts'

/**
 * Desks and shortcuts are not among these kinds, so canDrag refuses them.
 */
const DRAGGED: ReadonlySet<ContentKind> = new Set([
  'page',
  'file',
  'web-link',
  'canvas',
  'folder',
  'work-view',
])

export function useResourceEditing(navigation: ContentNavigation, blocked: Readonly<Ref<boolean>>) {
  function renameResource(value: string): void {
    const item = navigation.renamingResource
    if (item) void navigation.renameResource(item, value)
  }

  function previewResourceName(value: string): void {
    const item = navigation.renamingResource
    if (item) navigation.previewRename(item.id, value)
  }

  function cancelResourceRename(): void {
    const item = navigation.renamingResource
    if (item) navigation.cancelRename(item.id)
  }

  // An item that is being saved or renamed stays put until that is done.
  const canDrag = ({ id, kind }: ContentResource) =>
    DRAGGED.has(kind) &&
    !blocked.value &&
    !navigation.isSaving(id) &&
    navigation.renamingResource?.id !== id

  function startDrag(event: DragEvent, item: ContentResource): void {
    const { dataTransfer } = event
    if (!dataTransfer || !canDrag(item)) {
      // Cancelling dragstart keeps the browser from beginning a drag at all.
      event.preventDefault()
      return
    }
    // The id lets a drop check that it got the item this window is dragging. The other types serve
    // targets outside the tree: a link gives its address, anything else its name.
    dataTransfer.setData(CONTENT_RESOURCE_DRAG, item.id)
    if (item.kind === 'web-link') {
      dataTransfer.setData('text/uri-list', item.url)
      dataTransfer.setData('text/plain', item.url)
    } else {
      dataTransfer.setData('text/plain', displayedName(navigation, item))
    }
    // A folder can be moved or linked but not copied. A drop effect outside this set is refused by
    // the browser.
    dataTransfer.effectAllowed = item.kind === 'folder' ? 'linkMove' : 'all'
    navigation.dragResource(item.id)
  }

  const endDrag = () => navigation.dragResource()

  // When the rows go away, their own end events may never come, so an unfinished rename or drag is
  // ended here.
  onScopeDispose(() => {
    cancelResourceRename()
    endDrag()
  })

  return { renameResource, previewResourceName, cancelResourceRename, canDrag, startDrag, endDrag }
}
