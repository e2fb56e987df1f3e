/** Does what the menus, the keys and the selection bar ask for. */
import type { ContentResource, WorkResource } from '@zarvo/content-domain/resources'
import { shallowRef } from 'vue'
import {
  contentLink,
  isContainer,
  outermost,
  type PasteTarget,
  useContentClipboardStore,
} from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { acted, clipped } from './row-items.ts'
import { type DocsTreeRow, isForeignRow } from './rows.ts'
import type { Picks } from './use-picks.ts'

/** Marks the name field of a row that a shortcut leads to, so that no other row of the item has one. */
export const RENAME_SURFACE = 'docs-shortcut:'

export interface RowActionsOptions {
  navigation: ContentNavigation
  owner: () => WorkResource
  rowOf: (key: string | undefined) => DocsTreeRow | undefined
  picks: Picks
  rowLabel: (row: DocsTreeRow) => string
  expandRow: (key: string, row?: DocsTreeRow) => void
  open: (row: DocsTreeRow) => void
  create: (id: string, place: { container: PasteTarget['container']; row: DocsTreeRow }) => void
  paste: (target: PasteTarget, as: 'copy' | 'shortcut') => void
  changeIcon: (row: DocsTreeRow) => void
  remove: (rows: readonly DocsTreeRow[], items: readonly ContentResource[]) => void
}

/** A question where items go, or where shortcuts to them go. */
export interface Relocation {
  items: readonly [ContentResource, ...ContentResource[]]
  mode?: 'shortcut'
}

export function useRowActions(options: RowActionsOptions) {
  const { navigation, owner, rowOf, picks, expandRow } = options
  const clipboard = useContentClipboardStore()
  const relocation = shallowRef<Relocation>()

  // An empty list asks nothing, which keeps the promise of Relocation that there is a first item.
  function relocate(items: readonly ContentResource[], mode?: 'shortcut'): void {
    const [first, ...others] = items
    if (first) relocation.value = { items: [first, ...others], mode }
  }

  function copyRows(rows: readonly DocsTreeRow[], mode: 'cut' | 'copy'): void {
    const taken = rows.filter(clipped)
    // One overlay row among those taken stops the whole cut, while copying them is still allowed.
    if (mode === 'cut' && taken.some(({ overlay }) => overlay)) return
    // An item that several rows show is put on the clipboard once.
    const items = new Set(
      outermost(
        navigation,
        taken.flatMap((row) => clipped(row) ?? []),
      ),
    )
    // The text is made only from rows whose item was kept. The assertion holds because `taken` has
    // just been filtered by the same function.
    const kept = taken.filter((row) => items.has(clipped(row)!))
    const lines = kept.map((row) => {
      const { resource } = row
      return resource.kind === 'web-link'
        ? resource.url
        : contentLink(resource.id, options.rowLabel(row))
    })
    void clipboard.put(mode, [...items], lines.join('\n'))
  }

  /** Where a paste on a row goes: into what it shows, or else beside it. */
  function pasteTarget(row: DocsTreeRow): PasteTarget {
    const { resource, section, status } = row
    const isOpenable = !section && (!status || status === 'above')
    if (isOpenable && isContainer(resource)) {
      return { container: resource, reveal: () => expandRow(row.key, row) }
    }
    const parent = rowOf(row.parent)
    return parent ? pasteTarget(parent) : { container: owner() }
  }

  async function showOriginal({ resource }: DocsTreeRow): Promise<void> {
    const desk = navigation.resource(resource.workId)
    // The original's Desk has to be chosen before the item is selected, hence the wait. If that
    // Desk isn't known, the item is selected all the same.
    if (desk?.kind === 'work') await navigation.chooseWork(desk)
    await navigation.select(resource)
  }

  /** Asks for an item's new name, on the row that it was asked for. */
  function rename(row: DocsTreeRow): void {
    // An item can show on its own row and on rows reached through a shortcut. The row's key in the
    // surface makes sure that the name field appears on the one that was asked.
    const surface = isForeignRow(row) ? RENAME_SURFACE + row.key : undefined
    navigation.startRename(row.resource.id, surface)
  }

  // Knows only deleting, moving and adding shortcuts. Any other id does nothing and leaves the
  // picks as they are, as does a move with an overlay row among them.
  function selectionAction(rows: readonly DocsTreeRow[], id: string): void {
    if (navigation.blocked) return
    const items = outermost(
      navigation,
      rows.flatMap((row) => (clipped(row) ? acted(row) : [])),
    )
    if (items.length === 0) return
    if (id === 'delete') {
      // The picks are not cleared here, as the deletion may still have to be agreed to.
      options.remove(rows, items)
      return
    }
    if (id === 'move' && !rows.some(({ overlay }) => overlay)) relocate(items)
    else if (id === 'add-shortcut') relocate(items, 'shortcut')
    else return
    if (picks.selecting.value) picks.clear()
  }

  // Copying, pasting, selecting and copying an address come before the split between one row and
  // several. What is left goes to the whole selection if the row is one of several picked, so
  // "rename" does nothing there.
  function resourceAction(row: DocsTreeRow, id: string): void {
    if (id === 'copy' || id === 'cut') {
      // A row outside the picks is copied alone, even while others are picked.
      copyRows(picks.affected(row), id)
      if (picks.selecting.value) picks.clear()
    } else if (id === 'paste' || id === 'paste-shortcut') {
      options.paste(pasteTarget(row), id === 'paste' ? 'copy' : 'shortcut')
    } else if (id === 'select') {
      if (clipped(row)) picks.select(row)
    } else if (id === 'copy-address') {
      if (row.resource.kind === 'web-link') void copyText(row.resource.url)
    } else if (picks.isOneOfSeveral(row)) {
      selectionAction(picks.picked.value, id)
    } else {
      change(row, id)
    }
  }

  /** What is done to the item of one row. */
  function change(row: DocsTreeRow, id: string): void {
    const { resource, shortcut, section } = row
    const { kind } = resource
    if (navigation.blocked) return
    if (id === 'icon') {
      if (kind === 'folder' || kind === 'page') options.changeIcon(row)
      return
    }
    // The row belongs to this tree, but its item lives in another Desk.
    const isElsewhere = !isForeignRow(row) && resource.workId !== owner().id
    if (isElsewhere || navigation.isSaving(acted(row).id)) return

    if (id === 'remove-shortcut') {
      // The shortcut itself is handed over, so its original stays.
      if (shortcut) options.remove([row], [shortcut])
      return
    }
    // The order of these cases matters, as each return narrows the kinds for those below. A Desk
    // can still be renamed or moved, but not deleted. What reaches the end on a folder is taken as
    // the kind of a new item, so "page" makes a page in it.
    if (id === 'open') options.open(row)
    else if (id === 'show-original') void showOriginal(row)
    // Neither an original that can't be read nor a group of canvas pages can be changed here.
    else if (kind === 'shortcut' || section) return
    else if (kind === 'canvas' && isForeignRow(row)) return
    else if (id === 'rename') rename(row)
    else if (id === 'move') relocate([acted(row)])
    else if (kind === 'work') return
    else if (id === 'delete') options.remove([row], [resource])
    else if (kind === 'canvas' || kind === 'work-view') return
    else if (id === 'add-shortcut') relocate([resource], 'shortcut')
    else if (kind === 'folder') options.create(id, { container: resource, row })
  }

  /** A button of the selection bar. */
  function barAction(id: string): void {
    const { value: rows } = picks.picked
    const [only] = rows
    if (!only) return
    const isClipboard = id === 'copy' || id === 'cut'
    // With several rows, copy and cut still go through the first one, as resourceAction finds the
    // other picked rows itself.
    if (rows.length > 1 && !isClipboard) {
      selectionAction(rows, id)
      return
    }
    // Deleting a single row that is a shortcut removes only the shortcut. With the original's id
    // "delete" would take the original instead.
    resourceAction(only, id === 'delete' && only.shortcut ? 'remove-shortcut' : id)
    // After a copy or cut, resourceAction has already ended the picking by taps, and rows picked
    // with keys held stay picked.
    if (!isClipboard) picks.clear()
  }

  return { relocation, resourceAction, selectionAction, barAction, pasteTarget }
}

async function copyText(text: string): Promise<void> {
  // A write that the browser refuses is passed over in silence.
  await navigator.clipboard.writeText(text).catch(() => undefined)
}
