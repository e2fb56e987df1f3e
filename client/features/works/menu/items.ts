/** What a Desk's options menu offers, and the mark by which menus show a Desk. */
import type { WorkResource } from '@zarvo/content-domain/resources'
import { agentLookImage } from '@zarvo/ui/agent-look'
import type { EditorMenuEntry, EditorMenuItem } from '@zarvo/ui/menu'
import { worksMessages } from '../messages/index.ts'

export interface DeskMenuState {
  pinned: boolean
  /** The Desk is General: it keeps its name and its place. */
  inbox: boolean
  /** Something was copied or cut. */
  pasting: boolean
}

export function workMenuItems(
  { agent, archivedAt }: WorkResource,
  { pinned, inbox, pasting }: DeskMenuState,
  locale: string,
): EditorMenuItem[] {
  const { menu: texts } = worksMessages(locale)
  const isArchived = archivedAt !== undefined
  return [
    ...(inbox ? [] : [{ id: 'rename', label: texts.rename, icon: 'rename' }]),
    // An agent shows its look.
    ...(agent ? [] : [{ id: 'icon', label: texts.changeIcon, icon: 'mood-smile' }]),
    pinned
      ? { id: 'unpin', label: texts.unpin, icon: 'pin-filled' }
      : { id: 'pin', label: texts.pin, icon: 'pin' },
    { id: 'shortcut', label: texts.addShortcut, icon: 'shortcut' },
    { type: 'separator', id: 'clipboard' },
    { id: 'copy', label: texts.copy, icon: 'copy', shortcut: 'Ctrl/⌘+C' },
    ...(pasting
      ? [
          { id: 'paste', label: texts.paste, icon: 'paste', shortcut: 'Ctrl/⌘+V' },
          {
            id: 'paste-shortcut',
            label: texts.pasteShortcut,
            icon: 'shortcut',
            shortcut: 'Ctrl/⌘+Shift+V',
          },
        ]
      : []),
    ...(inbox
      ? []
      : [
          { type: 'separator' as const, id: 'archiving' },
          isArchived
            ? { id: 'unarchive', label: texts.unarchive, icon: 'restore' }
            : { id: 'archive', label: texts.archive, icon: 'archive' },
          { type: 'separator' as const, id: 'separator' },
          { id: 'delete', label: texts.delete, icon: 'trash', destructive: true },
        ]),
  ]
}

/** An agent shows its look, any other Desk its own icon or that of all Desks. */
export function workMenuMark({
  agent,
  icon,
}: WorkResource): Pick<EditorMenuEntry, 'icon' | 'picked'> {
  if (agent) return { icon: agentLookImage(agent).name }
  return icon ? { picked: { icon: icon.name, color: icon.color } } : { icon: 'shell' }
}
