/**
 * Commands that replace a whole value, such as all that a Ruzavure says. Two devices that each add a
 * field to one would undo each other, so each notes what it replaced, and the two are joined.
 */

import { defaultTaskSettings } from '@zarvo/content-domain/task-defaults'
import {
  type ContentCommand,
  parseContentOperation,
} from '@zarvo/contracts/daemon/content/operation'
import type { Transaction } from '../apply/transaction.ts'
import { settingsOf } from '../commands/desk-tasks.ts'
import { joined } from './three-way.ts'

const RUZAVURE = [
  'title',
  'pluralName',
  'icon',
  'color',
  'canBeMain',
  'appliesTo',
  'fields',
  'retired',
]
const VIEW = ['title', 'layout', 'ruzavures', 'filters', 'sort', 'columns', 'group', 'summary']
const WORK_VIEW = ['layout', 'tasks', 'sort']
/** What tasks and events have several of, and is sent whole when one changes. */
const SEVERAL = ['labels', 'fields', 'tasks', 'desks']

/** The field of a command that holds the whole value, and the value as it stands. */
function wholeValue(
  transaction: Transaction,
  command: ContentCommand,
): { field: string; present: unknown } | undefined {
  const item = () => transaction.find(command.id)
  const part = (names: readonly string[]) => {
    const found = Object.entries(item() ?? {}).filter(([name]) => names.includes(name))
    return Object.fromEntries(found)
  }
  switch (command.type) {
    case 'set-ruzavure':
      return { field: 'ruzavure', present: part(RUZAVURE) }
    case 'set-view':
      return { field: 'view', present: part(VIEW) }
    case 'set-work-view':
      return { field: 'view', present: part(WORK_VIEW) }
    case 'set-grants':
      return { field: 'grants', present: part(['grants']).grants }
    case 'set-task-settings':
      return { field: 'settings', present: settingsOf(transaction, command.workId).settings }
    case 'set-task-defaults': {
      const saved = item()
      const present =
        saved?.kind === 'task-settings' ? saved.settings : defaultTaskSettings(command.id)
      return { field: 'settings', present }
    }
    case 'update-task':
    case 'update-calendar-event': {
      const lists = SEVERAL.filter((name) => name in command.changes)
      if (lists.length === 0 || command.occurrence) return undefined
      return { field: 'changes', present: part(lists) }
    }
    case 'set-task-dependencies':
      if (command.occurrence) return undefined
      return { field: 'dependencies', present: part(['dependencies']).dependencies }
    case 'set-page-fields': {
      const { fields } = part(['fields'])
      const changed = Object.entries(fields ?? {}).filter(([name]) => name in command.fields)
      return { field: 'fields', present: Object.fromEntries(changed) }
    }
    case 'set-ruzavures':
      return { field: 'ruzavures', present: part(['ruzavures']).ruzavures }
    default:
      return undefined
  }
}

/** What a command is about to replace as a whole; nothing for most. */
export function replacedBy(transaction: Transaction, command: ContentCommand): unknown {
  return wholeValue(transaction, command)?.present
}

/**
 * The command with a value that also has what others changed since it was made. Two good values may make
 * a bad one, such as a policy from which each side took the other's manager: ours then counts alone.
 */
export function joinedWithPresent(
  transaction: Transaction,
  command: ContentCommand,
  replaced: unknown,
): ContentCommand {
  const value = replaced === undefined ? undefined : wholeValue(transaction, command)
  if (!value) return command
  const { field, present } = value
  const ours = (command as unknown as Record<string, unknown>)[field]
  const together = { ...command, [field]: joined(replaced, present, ours) }
  return isSound(transaction, together) ? together : command
}

function isSound({ context, file }: Transaction, command: ContentCommand): boolean {
  const { operationId } = context
  try {
    parseContentOperation({
      operationId,
      storeId: file.storeId,
      revisions: {},
      commands: [command],
    })
    return true
  } catch {
    return false
  }
}
