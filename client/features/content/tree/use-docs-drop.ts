/**
 * Drops on rows that stand for Desks and folders, or for what lies in them: items of a tree, and
 * files and web addresses from anywhere.
 */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { isWebAddress } from '@zarvo/contracts/daemon'
import { onScopeDispose, ref, watch } from 'vue'
import {
  containerOf,
  isContainer,
  MAX_PASTED_LINKS,
  textLines,
  useContentMovesStore,
} from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { CONTENT_RESOURCE_DRAG } from '../resource-drag.ts'
import { docsMoveDestination, manyDestination, shortcutPlace } from './drop-places.ts'
import { useDocsSelectionStore } from './selection-store.ts'

/** How long a drag rests on a closed row before it opens. */
const REST_MS = 600

/**
 * Without `closed` no row counts as closed, so a resting drag opens nothing.
 */
export interface DocsDropOptions {
  /** Whether the row that shows an item is closed. */
  closed?: (target: ContentResource) => boolean
  /** Opens a Desk or folder, so that what lands there shows. */
  open: (id: string) => void
}

/**
 * Dragging over a row marks where a drop would land, and dropping works the place out again from
 * the event instead of relying on the mark. Items of a tree come from the state shared through the
 * navigation and selection stores. Files and addresses come from the event itself.
 */
export function useDocsDrop(
  navigation: ContentNavigation,
  { closed = () => false, open }: DocsDropOptions,
) {
  const selection = useDocsSelectionStore()
  const moves = useContentMovesStore()
  /** The Desk or folder that a drop would land in now. */
  const dropId = ref<string>()
  /** The drop would make shortcuts and move nothing. */
  const dropLink = ref(false)
  let rest: { id: string; timer: ReturnType<typeof setTimeout> } | undefined
  /** What was found out about several items, which may be thousands, for the row last dragged over. */
  let asked: { container?: string; items: unknown; linking: boolean; answer?: string } | undefined

  // Drag events keep coming while the pointer rests, so the same id must not restart the timer, or
  // it would never run out. The id is also kept after the timer fired, so a row opens once per
  // rest. Any other id, or none, stops the timer that was running.
  function restOn(id?: string): void {
    if (rest?.id === id) return
    clearTimeout(rest?.timer)
    rest = id === undefined ? undefined : { id, timer: setTimeout(() => open(id), REST_MS) }
  }

  function clear(): void {
    dropId.value = undefined
    dropLink.value = false
    asked = undefined
    restOn()
  }

  // A drag can end without leaving the row first, so its marks also go when the dragged item does.
  watch(
    () => navigation.draggingResource === undefined,
    (isOver) => isOver && clear(),
  )
  // A timer left running would open a row after its owner is gone.
  onScopeDispose(() => restOn())

  const carries = ({ dataTransfer }: DragEvent, type: string) =>
    dataTransfer?.types.includes(type) === true
  // Until the drop, browsers reveal only the types of what is dragged and not the data, so the
  // item itself is taken from the navigation.
  const sourceOf = (event: DragEvent) =>
    carries(event, CONTENT_RESOURCE_DRAG) ? navigation.draggingResource : undefined
  // A web link dragged from a tree carries a uri-list as well. Its own type rules it out here, or
  // it would be added as a new link instead of being moved.
  const isFromElsewhere = (event: DragEvent) =>
    (carries(event, 'Files') || carries(event, 'text/uri-list')) &&
    !carries(event, CONTENT_RESOURCE_DRAG)

  /** All the picked items, when the drag began on one of several. */
  const manyOf = ({ id }: ContentResource) =>
    selection.dragging?.from === id ? selection.dragging.items : undefined

  function destination(
    source: ContentResource,
    target: ContentResource,
    linking: boolean,
  ): string | undefined {
    const items = manyOf(source)
    if (items) return manyDestination(navigation, items, target, linking)
    if (navigation.blocked) return undefined
    return linking
      ? shortcutPlace(source, target, navigation.resource)?.id
      : docsMoveDestination(navigation, source, target)
  }

  // The last answer is kept for as long as the container, the dragged items and the Alt key stay
  // the same. Moving between notes of one folder therefore doesn't check thousands of items at
  // every event. A refusal is remembered too, as an undefined answer.
  function destinationOver(source: ContentResource, target: ContentResource, linking: boolean) {
    const container = containerOf(navigation, target)?.id
    const items = manyOf(source) ?? source
    const isKnown =
      asked?.container === container && asked?.items === items && asked.linking === linking
    if (!isKnown) {
      asked = { container, items, linking, answer: destination(source, target, linking) }
    }
    return asked?.answer
  }

  function dragOver(event: DragEvent, target: ContentResource): void {
    const source = sourceOf(event)
    if (!source) {
      const container =
        isFromElsewhere(event) && !navigation.blocked && containerOf(navigation, target)
      if (!container) return
      event.stopPropagation()
      event.preventDefault()
      dropId.value = container.id
      dropLink.value = false
      if (event.dataTransfer) event.dataTransfer.dropEffect = 'copy'
      return
    }
    event.stopPropagation()
    const { altKey: linking } = event
    const id = destinationOver(source, target, linking)
    dropId.value = id
    dropLink.value = linking && id !== undefined
    // Only a closed row that would itself receive the drop is opened. Over a note the destination
    // is its folder, so the ids differ and no timer starts.
    restOn(id !== undefined && id === target.id && closed(target) ? id : undefined)
    if (event.dataTransfer) {
      event.dataTransfer.dropEffect = id === undefined ? 'none' : linking ? 'link' : 'move'
    }
    // Browsers allow a drop only where dragover was cancelled, so leaving this out is what refuses
    // one.
    if (id !== undefined) event.preventDefault()
  }

  /** Uploads dropped files. Without any, makes web links of dropped addresses. */
  function dropFromElsewhere(event: DragEvent, target: ContentResource): void {
    const container = containerOf(navigation, target)
    if (!container || !event.dataTransfer) return
    event.stopPropagation()
    event.preventDefault()
    clear()
    if (carries(event, 'Files')) {
      // The files are copied out at once, because the event's data can't be read after its handler
      // has returned.
      const files = [...event.dataTransfer.files]
      if (files.length === 0) return
      open(container.id)
      void navigation.uploadChildren(files, container)
      return
    }
    const addresses = textLines(event.dataTransfer.getData('text/uri-list'))
      .filter((line) => !line.startsWith('#') && isWebAddress(line))
      .slice(0, MAX_PASTED_LINKS)
    if (addresses.length === 0) return
    open(container.id)
    // This format holds an address on its first line and its title on the second. The title is
    // used only for a single link whose address is the same.
    const [named, title] = event.dataTransfer
      .getData('text/x-moz-url')
      .split(/\r?\n/)
      .map((line) => line.trim())
    const isOne = addresses.length === 1
    for (const address of addresses) {
      // Only a single new link gets selected. With several, each would take the selection from the
      // one before.
      const options = { select: isOne, ...(isOne && named === address && title && { title }) }
      void navigation.createWebLink(address, container, options)
    }
  }

  function endDrag(): void {
    selection.dragging = undefined
    navigation.dragResource()
  }

  function drop(event: DragEvent, target: ContentResource): void {
    const source = sourceOf(event)
    if (!source) {
      if (isFromElsewhere(event) && !navigation.blocked) dropFromElsewhere(event, target)
      return
    }
    event.stopPropagation()
    clear()
    const { altKey: linking } = event
    // The Alt key counts as it is at the moment of the drop, even if it was pressed or let go
    // since the last dragover.
    const container = navigation.resource(destination(source, target, linking) ?? '')
    if (!isContainer(container)) return
    event.preventDefault()
    // A drag that another window began names another item.
    if (event.dataTransfer?.getData(CONTENT_RESOURCE_DRAG) !== source.id) return
    // The items have to be read before endDrag, which forgets the picked ones.
    const items = manyOf(source) ?? [source]
    endDrag()
    const reveal = () => open(container.id)
    if (linking) {
      reveal()
      for (const item of items) void navigation.createShortcut(item, container)
    } else {
      // Desks are left out of a move, though shortcuts to them can be made above.
      const movable = items.filter(({ kind }) => kind !== 'work')
      moves.move(navigation, movable, container, { reveal })
    }
  }

  function dragLeave(event: DragEvent): void {
    const { currentTarget, relatedTarget } = event
    // The event also fires when the pointer passes onto a child of the row, which is no reason to
    // clear. Without a related target, as when the pointer leaves the window, the marks go.
    const isInside =
      currentTarget instanceof Node &&
      relatedTarget instanceof Node &&
      currentTarget.contains(relatedTarget)
    if (!isInside) clear()
  }

  return { dropId, dropLink, dragOver, dragLeave, drop, endDrag }
}
