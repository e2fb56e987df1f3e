/** The commands of bases, and what a record keeps when it moves into another base. */

import type { BaseView } from './base-views.ts'
import type { RecordFieldValue, Ruzavure } from './ruzavures.ts'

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
      fields: Record<string, RecordFieldValue | null>
    }
  | { type: 'set-ruzavures'; id: string; ruzavures: string[] }
