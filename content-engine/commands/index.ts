/** Every command that an operation may hold, each in the file of its family. */

import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { Transaction } from '../apply/transaction.ts'
import { accessCommands } from './access.ts'
import { calendarSeriesCommands } from './calendar-series.ts'
import { calendarCommands } from './calendar.ts'
import { canvasCommands, checkCanvases } from './canvases.ts'
import { commentCommands } from './comments.ts'
import { documentCommands } from './documents.ts'
import { fileCommands } from './files.ts'
import { itemCommands } from './items.ts'
import { noteCommands } from './notes.ts'
import { pluginRecordCommands } from './plugin-records.ts'
import { predicateCommands } from './predicates.ts'
import { checkRecords, recordCommands } from './records.ts'
import { relationCommands } from './relations.ts'
import { checkBases, ruzavureCommands } from './ruzavures.ts'
import { shortcutCommands } from './shortcuts.ts'
import { taskSeriesCommands } from './task-series.ts'
import { taskSettingsCommands } from './task-settings.ts'
import { checkOpenSubtasks, taskStateCommands } from './task-states.ts'
import { taskCommands } from './tasks.ts'
import { webLinkCommands } from './web-links.ts'
import { workViewCommands } from './work-views.ts'
import { workCommands } from './works.ts'

/**
 * A family is an object whose keys are command types and whose values are the functions that carry
 * them out. One that is missing from this list leaves its commands without a function, and
 * `runCommand` throws for them. A type belongs in one family only, since a later entry would
 * silently take the place of an earlier one in the map.
 */
const FAMILIES = [
  accessCommands,
  calendarCommands,
  calendarSeriesCommands,
  canvasCommands,
  commentCommands,
  documentCommands,
  fileCommands,
  itemCommands,
  noteCommands,
  pluginRecordCommands,
  predicateCommands,
  recordCommands,
  relationCommands,
  ruzavureCommands,
  shortcutCommands,
  taskCommands,
  taskSeriesCommands,
  taskSettingsCommands,
  taskStateCommands,
  webLinkCommands,
  workCommands,
  workViewCommands,
]

/** What has to hold once all commands of an operation are through, whatever came in between. */
const END_STATE_CHECKS = [checkBases, checkCanvases, checkOpenSubtasks, checkRecords]

/**
 * Wide enough for the functions of all families, though each takes just one kind of command. The
 * cast below holds only because the lookup goes by the command's own `type`.
 */
type Run = (transaction: Transaction, command: ContentCommand) => void

/** Each function is kept under the type of the one command that it takes. */
const RUNS = new Map(FAMILIES.flatMap((family) => Object.entries(family) as [string, Run][]))

/**
 * Runs one command and leaves the rules on the end state alone, as a later command of the same
 * operation may still put things right.
 */
export function runCommand(transaction: Transaction, command: ContentCommand): void {
  const run = RUNS.get(command.type)
  if (!run) throw new Error(`Nothing carries out the command ${command.type}.`)
  run(transaction, command)
}

/**
 * Belongs after the last command of an operation. A check refuses by throwing, so the first one
 * that fails keeps the rest from running.
 */
export function checkEndState(transaction: Transaction): void {
  for (const check of END_STATE_CHECKS) check(transaction)
}
