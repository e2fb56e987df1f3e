/** What the explorer's toolbar and menus offer for a row, and when. */
import type { EditorMenuItem } from '@zarvo/ui/menu'
import type { english } from '../messages/en-US.ts'
import type { ExplorerRow } from './rows.ts'

type Texts = (typeof english)['explorer']

export interface ExplorerState {
  /** The host is busy, or a change is under way. */
  waiting: boolean
  readOnly: boolean
  /** A name is being typed. */
  naming: boolean
  /** A folder is being listed. */
  loading: boolean
}

/** The root stays as it is, and what a link leads to lies elsewhere. */
const isFixed = (row: ExplorerRow) => row.parent === undefined || row.kind === 'symlink'

export function menuItems(
  texts: Texts,
  row: ExplorerRow,
  { waiting, readOnly }: Pick<ExplorerState, 'waiting' | 'readOnly'>,
  rootActions: readonly EditorMenuItem[],
): EditorMenuItem[] {
  const off = waiting || readOnly
  const cannotAdd = off || row.kind === 'symlink'
  const cannotChange = off || isFixed(row)
  const forRoot = row.parent === undefined && rootActions.length > 0
  return [
    ...(forRoot ? [...rootActions, { type: 'separator', id: 'root-files' } as const] : []),
    { id: 'new-file', label: texts.newFile, icon: 'plus', disabled: cannotAdd },
    { id: 'new-folder', label: texts.newFolder, icon: 'folder-plus', disabled: cannotAdd },
    { id: 'upload', label: texts.uploadFiles, icon: 'upload', disabled: cannotAdd },
    { type: 'separator', id: 'manage' },
    {
      id: 'rename',
      label: texts.rename,
      icon: 'rename',
      shortcut: 'F2',
      disabled: cannotChange,
    },
    {
      id: 'delete',
      label: texts.delete,
      icon: 'trash',
      shortcut: texts.deleteKey,
      destructive: true,
      disabled: cannotChange,
    },
  ]
}

export interface ExplorerTool {
  id: string
  label: string
  /** The tooltip, when it says more than the label. */
  hint?: string
  icon: string
  disabled: boolean
}

export function toolbarButtons(
  texts: Texts,
  row: ExplorerRow,
  { waiting, readOnly, naming, loading }: ExplorerState,
): ExplorerTool[] {
  return [
    { id: 'new-file', label: texts.newFile, icon: 'plus', disabled: waiting },
    { id: 'new-folder', label: texts.newFolder, icon: 'folder-plus', disabled: waiting },
    {
      id: 'upload',
      label: texts.uploadFiles,
      icon: 'upload',
      disabled: waiting || readOnly || naming || row.kind === 'symlink',
    },
    {
      id: 'rename',
      label: row.kind === 'directory' ? texts.renameFolder : texts.renameFile,
      hint: texts.renameHint,
      icon: 'rename',
      disabled: waiting || readOnly || isFixed(row),
    },
    { id: 'refresh', label: texts.refresh, icon: 'refresh', disabled: loading || naming },
    { id: 'collapse', label: texts.collapse, icon: 'collapse', disabled: naming },
  ]
}
