/**
 * The one unit in which anything in a content store changes: a list of commands for one store, with
 * the revisions that the sender expects the touched items to have.
 */

import type { BaseCommand } from './bases.ts'
import type { CalendarCommand, CalendarExternalCommand } from './calendar.ts'
import type { CommentCommand } from './comments.ts'
import type { DeskAgentCommand } from './desk-agent.ts'
import type { IconCommand } from './icons.ts'
import type { RelationCommand } from './relations.ts'
import type { ResourceCommand } from './resource-commands.ts'
import type { TaskCommand } from './task-commands.ts'
import type { WebLinkCommand } from './web-links.ts'
import type { WorkViewCommand } from './work-views.ts'

/** One change, told apart by its `type`; `CalendarExternalCommand` is the sync writer's alone. */
export type ContentCommand =
  | TaskCommand
  | CalendarCommand
  | CalendarExternalCommand
  | RelationCommand
  | CommentCommand
  | BaseCommand
  | WorkViewCommand
  | WebLinkCommand
  | DeskAgentCommand
  | IconCommand
  | ResourceCommand

export type ContentCommandType = ContentCommand['type']

/** The command of one type, as in `ContentCommandOf<'rename'>`. */
export type ContentCommandOf<Type extends ContentCommandType> = Extract<
  ContentCommand,
  { type: Type }
>

export interface ContentOperation {
  operationId: string
  storeId: string
  /** By item: the revision it is expected to have, or null where none is known to be saved. */
  revisions: Record<string, number | null>
  commands: ContentCommand[]
}

/** The store's word that an operation is saved. */
export interface ContentReceipt {
  operationId: string
  storeId: string
  /** The new revision of every item that changed. */
  revisions: Record<string, number>
  savedAt: string
  /** The operation's place in the store's change feed. */
  sequence: number
}

/**
 * Why a store refused an operation. The first three would meet the same operation again; after
 * `busy` it may be sent once more as it is.
 */
export type ContentRefusalCode = 'conflict' | 'invalid' | 'boundary' | 'busy'

export type ContentOutcome =
  | { status: 'saved'; receipt: ContentReceipt }
  | { status: 'refused'; error: { code: ContentRefusalCode; message: string } }
