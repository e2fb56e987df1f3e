/** The commands that change a base's Ruzavures and views, and what its records carry. */

import { type BaseView, validateView } from './base-views.ts'
import { commandTest } from './family-checks.ts'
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

export function parseBasesCommand(value: unknown): BaseCommand {
  const command = ruzavureRecord(
    value,
    ['type', 'id', 'baseId', 'ruzavure', 'view', 'fields', 'ruzavures'],
    ['type', 'id'],
  )
  contentId(command.id)
  const exactly = (...keys: string[]) => ruzavureRecord(command, ['type', 'id', ...keys])
  switch (command.type) {
    case 'create-ruzavure':
      contentId(exactly('baseId', 'ruzavure').baseId)
      validateRuzavure(command.ruzavure)
      break
    case 'set-ruzavure':
      validateRuzavure(exactly('ruzavure').ruzavure)
      break
    case 'create-view':
      contentId(exactly('baseId', 'view').baseId)
      validateView(command.view)
      break
    case 'set-view':
      validateView(exactly('view').view)
      break
    case 'set-page-fields':
      validateRecordFields(exactly('fields').fields, { removals: true })
      break
    case 'set-ruzavures':
      validateRecordRuzavures(exactly('ruzavures').ruzavures)
      break
    default:
      throw new Error('Unsupported Bases command.')
  }
  return value as BaseCommand
}
