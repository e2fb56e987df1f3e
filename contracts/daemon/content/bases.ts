/** The commands that change a base's Ruzavures and views, and what its records carry. */

import { isOneOf } from '@zarvo/basics/values'
import { type BaseView, validateView } from './base-views.ts'
import { commandTest } from './family-checks.ts'
import { checkFields, type CommandChecks } from './field-checks.ts'
import { contentId } from './identity.ts'
import {
  type RecordFieldChanges,
  type Ruzavure,
  ruzavureRecord,
  validateRecordFields,
  validateRecordRuzavures,
  validateRuzavure,
} from './ruzavures.ts'

export const BASES_COMMAND_TYPES = [
  'create-ruzavure',
  'set-ruzavure',
  'create-view',
  'set-view',
  'set-page-fields',
  'set-ruzavures',
] as const

/** The id names the Ruzavure, the view or the record that the command acts on. */
export type BaseCommand =
  | { type: 'create-ruzavure'; id: string; baseId: string; ruzavure: Ruzavure }
  | { type: 'set-ruzavure'; id: string; ruzavure: Ruzavure }
  | { type: 'create-view'; id: string; baseId: string; view: BaseView }
  | { type: 'set-view'; id: string; view: BaseView }
  | {
      type: 'set-page-fields'
      id: string
      /** Null removes a field's value; fields not named keep theirs. */
      fields: RecordFieldChanges
    }
  | { type: 'set-ruzavures'; id: string; ruzavures: string[] }

export const isBasesCommand = commandTest(BASES_COMMAND_TYPES)

/**
 * Checks for what each command carries beyond type and id, which parseBasesCommand reads for all
 * of them. Only set-page-fields lets null through as a field value, to remove it.
 */
const COMMANDS: CommandChecks<BaseCommand> = {
  'create-ruzavure': { baseId: contentId, ruzavure: validateRuzavure },
  'set-ruzavure': { ruzavure: validateRuzavure },
  'create-view': { baseId: contentId, view: validateView },
  'set-view': { view: validateView },
  'set-page-fields': { fields: (fields) => validateRecordFields(fields, { removals: true }) },
  'set-ruzavures': { ruzavures: validateRecordRuzavures },
}

/**
 * Works in two passes. The first allows the keys of all commands together, just to read type and
 * id; the second allows only those of the given type. So a set-view with a baseId gets through the
 * first and is refused by the second.
 */
export function parseBasesCommand(value: unknown): BaseCommand {
  const keys = ['type', 'id', 'baseId', 'ruzavure', 'view', 'fields', 'ruzavures']
  const { type, id } = ruzavureRecord(value, keys, ['type', 'id'])
  contentId(id)
  // Must come before the lookup in COMMANDS, where a text that is no command type could find
  // undefined or an inherited member such as toString.
  if (!isOneOf(BASES_COMMAND_TYPES, type)) throw new Error('Unsupported Bases command.')
  checkFields(value, ['type', 'id'], COMMANDS[type], ruzavureRecord)
  return value as BaseCommand
}
