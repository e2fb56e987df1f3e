/** What the menu of a terminal of this device offers. */
import type { EditorMenuItem } from '@zarvo/ui/menu'
import type { TerminalResource } from './desk-terminals.ts'
import type { english } from './messages/en-US.ts'

/**
 * The restart entry keeps its id when the terminal is stopped and only its label turns to start.
 * It compares the status with the exact text, ellipsis included, so a change of that wording would
 * leave it enabled during a start.
 */
export function terminalActions(
  texts: typeof english.list,
  { running, status, canStart, canSplit }: TerminalResource,
): EditorMenuItem[] {
  const split = { disabled: !canSplit }
  // Entries without a disabled flag stay on offer in every state, opening to the side included,
  // even where splitting is not possible.
  return [
    { id: 'open', label: texts.open, icon: 'terminal' },
    { id: 'open-right', label: texts.openRight, icon: 'split' },
    { id: 'open-below', label: texts.openBelow, icon: 'stack-v' },
    { id: 'split-right', label: texts.splitRight, icon: 'split', ...split },
    { id: 'split-below', label: texts.splitBelow, icon: 'stack-v', ...split },
    { id: 'rename', label: texts.rename, icon: 'rename', shortcut: 'F2' },
    { id: 'clear', label: texts.clear },
    {
      id: 'restart',
      label: running ? texts.restart : texts.start,
      icon: 'refresh',
      disabled: !canStart || status === 'Starting…',
    },
    { type: 'separator', id: 'end' },
    { id: 'stop', label: texts.stop, disabled: !running },
    { id: 'remove', label: texts.remove, icon: 'trash', destructive: true },
  ]
}
