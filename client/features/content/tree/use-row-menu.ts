/** What the menu of a row offers. */
import { useLocale, useMessages } from '@zarvo/ui/messages'
import type { EditorMenuEntry, EditorMenuItem } from '@zarvo/ui/menu'
import { computed } from 'vue'
import { contentMessages } from '../messages/index.ts'
import { useContentClipboardStore } from '../moves/index.ts'
import type { ContentNavigation } from '../navigation/index.ts'
import { useSavedViews } from '../saved-views.ts'
import { docsActions } from './docs-actions.ts'
import { acted, clipped } from './row-items.ts'
import { type DocsTreeRow, isForeignRow } from './rows.ts'
import type { Picks } from './use-picks.ts'

export interface RowMenuOptions {
  navigation: ContentNavigation
  picks: Picks
  rowLabel: (row: DocsTreeRow) => string
  /** Fingers pick rows by an entry of the menu. */
  isTouched: boolean
}

/**
 * The id only needs to differ from the other separators of the same menu, so each is named after
 * the group it sets apart.
 */
const separator = (id: string): EditorMenuItem => ({ type: 'separator', id })

/**
 * Both returned functions build their answer anew on each call from the refs and stores read here,
 * so a menu follows the picks, the clipboard and the language of that moment. isTouched is a plain
 * boolean, taken once when this is called.
 */
export function useRowMenu({ navigation, picks, rowLabel, isTouched }: RowMenuOptions) {
  const locale = useLocale()
  const messages = useMessages(contentMessages)
  const clipboard = useContentClipboardStore()
  const savedViews = useSavedViews()

  /** Every entry that has one place and one look. */
  const entries = computed(() => {
    // Read inside the computed, so that every label is built again when the messages change. The
    // ids stay the same in all languages; the tree's keyboard passes 'cut' and 'copy' to its act
    // as well.
    const { tree, icon } = messages.value
    return {
      select: { id: 'select', label: tree.select, icon: 'list-check' },
      onlyYou: { id: 'only-you', label: tree.onlyYou, icon: 'eye-off', disabled: true },
      open: { id: 'open', label: tree.open, icon: 'file-text' },
      showOriginal: { id: 'show-original', label: tree.showOriginal, icon: 'shortcut' },
      rename: { id: 'rename', label: tree.rename, icon: 'rename', shortcut: 'F2' },
      icon: { id: 'icon', label: icon.change, icon: 'mood-smile' },
      move: { id: 'move', label: tree.move, icon: 'folder-move' },
      addShortcut: { id: 'add-shortcut', label: tree.addShortcut, icon: 'shortcut' },
      copyAddress: { id: 'copy-address', label: tree.copyAddress, icon: 'link' },
      cut: { id: 'cut', label: tree.cut, icon: 'cut', shortcut: 'Ctrl/⌘+X' },
      copy: { id: 'copy', label: tree.copy, icon: 'copy', shortcut: 'Ctrl/⌘+C' },
      paste: { id: 'paste', label: tree.paste, icon: 'paste', shortcut: 'Ctrl/⌘+V' },
      pasteShortcut: {
        id: 'paste-shortcut',
        label: tree.pasteShortcut,
        icon: 'shortcut',
        shortcut: 'Ctrl/⌘+Shift+V',
      },
      removeShortcut: {
        id: 'remove-shortcut',
        label: tree.removeShortcut,
        icon: 'trash',
        shortcut: 'Del',
      },
      delete: {
        id: 'delete',
        label: tree.delete,
        icon: 'trash',
        shortcut: 'Del',
        destructive: true,
      },
    } satisfies Record<string, EditorMenuEntry>
  })

  // Cut and copy depend on the row, paste on the clipboard alone. A row that can't be clipped,
  // with an empty clipboard, yields an empty list.
  function clipboardEntries(row: DocsTreeRow): EditorMenuItem[] {
    const { cut, copy, paste, pasteShortcut } = entries.value
    const isClippable = clipped(row) !== undefined
    // One overlay among the affected rows is enough to take away cut for all of them; copy stays.
    const isFixed = picks.affected(row).some(({ overlay }) => overlay)
    return [
      ...(isClippable && !isFixed ? [cut] : []),
      ...(isClippable ? [copy] : []),
      ...(clipboard.entry ? [paste, pasteShortcut] : []),
    ]
  }

  // The entries speak for all picked rows. The row itself matters only to the clipboard entries.
  function selectionActions(row: DocsTreeRow): EditorMenuItem[] {
    const { move, addShortcut, delete: remove } = entries.value
    const { value: picked } = picks.picked
    const label = messages.value.tree.selected(picked.length)
    // A disabled entry serves as the heading and tells how many rows are picked.
    return [
      { id: 'selected', label, icon: 'list-check', disabled: true },
      separator('selected'),
      ...(picked.some(({ overlay }) => overlay) ? [] : [move]),
      addShortcut,
      separator('clipboard'),
      ...clipboardEntries(row),
      separator('remove'),
      remove,
    ]
  }

  // The checks run from the most special case to the plainest, and the first that fits decides the
  // whole menu. Several picked rows come first, then rows without a usable original, then kinds
  // with a short menu or none, and last shortcuts and ordinary items.
  function resourceActions(row: DocsTreeRow): EditorMenuItem[] {
    if (picks.isOneOfSeveral(row)) return selectionActions(row)
    const { resource, shortcut, status, overlay, section } = row
    const { onlyYou, open, showOriginal, icon, addShortcut, copyAddress } = entries.value
    // Nothing about an item changes while it is being written.
    const disabled = navigation.isSaving(acted(row).id)
    // Copies the entry, since the one in entries is shared by the menus of all rows: setting
    // disabled on it would carry this row's state over to the others.
    const changing = (entry: EditorMenuEntry): EditorMenuEntry => ({ ...entry, disabled })
    const rename = changing(entries.value.rename)
    const move = changing(entries.value.move)
    const remove = changing(entries.value.delete)
    const removeShortcut = changing(entries.value.removeShortcut)

    // Asked before the kind, because such a row can only be taken away, whatever it stood for. A
    // deleted overlay gives onlyYou and removeShortcut, any other just removeShortcut.
    if (status === 'unavailable' || status === 'deleted') {
      return overlay ? [onlyYou, removeShortcut] : [removeShortcut]
    }
    const { kind } = resource
    // Must stand before the next check, which gives no menu to a canvas that isn't a shortcut. So
    // the Desk's own canvas can be renamed, while a foreign one falls through and gets nothing.
    if (kind === 'work-view' || (kind === 'canvas' && !isForeignRow(row))) {
      return [rename, move, separator('remove'), remove]
    }
    if (section || (!shortcut && (kind === 'canvas' || kind === 'work'))) return []

    // Offered to start picking by touch, so it goes away once selecting has begun, and a row that
    // can't be clipped never has it.
    const canSelect = isTouched && !picks.selecting.value && clipped(row) !== undefined
    const select = canSelect ? [entries.value.select, separator('select')] : []
    const clipboardGroup = [separator('clipboard'), ...clipboardEntries(row), separator('remove')]
    // A shortcut ends in removeShortcut instead of delete, and has no rename or icon. An overlay
    // also loses move, just as clipboardEntries withholds cut when an overlay is affected.
    if (shortcut) {
      return [
        ...(overlay ? [onlyYou, separator('overlay')] : []),
        ...select,
        open,
        showOriginal,
        ...(overlay ? [] : [move]),
        ...clipboardGroup,
        removeShortcut,
      ]
    }
    // Only a folder gets the entries that create something inside it. The saved views may be
    // absent, and then add nothing.
    return [
      ...select,
      ...(kind === 'folder'
        ? [...docsActions(locale.value), ...(savedViews?.menu.value ?? []), separator('create')]
        : []),
      rename,
      ...(kind === 'folder' || kind === 'page' ? [icon] : []),
      move,
      addShortcut,
      ...(kind === 'web-link' ? [copyAddress] : []),
      ...clipboardGroup,
      remove,
    ]
  }

  // Asks isOneOfSeveral first, as resourceActions does, so that the label and the entries speak of
  // the same rows.
  function menuLabel(row: DocsTreeRow): string {
    const { selectionOptions, shortcutOptions, resourceOptions } = messages.value.tree
    if (picks.isOneOfSeveral(row)) return selectionOptions(picks.picked.value.length)
    const label = rowLabel(row)
    return row.shortcut ? shortcutOptions(label) : resourceOptions(row.resource.kind, label)
  }

  return { entries, resourceActions, menuLabel }
}

/**
 * Derived from the object in entries, whose keys satisfies leaves exact: a new entry there shows
 * up here by itself.
 */
export type RowEntries = ReturnType<typeof useRowMenu>['entries']['value']
