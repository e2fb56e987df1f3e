/**
 * The one unit in which anything in a content store changes: a list of commands for one store, with
 * the revisions that the sender expects the touched items to have.
 */

import { fitsBytes, type JsonObject, jsonObject, plainCopy } from '@zarvo/basics/json'
import { isWhole } from '@zarvo/basics/values'
import { type BaseCommand, isBasesCommand, parseBasesCommand } from './bases.ts'
import {
  type CalendarExternalCommand,
  isCalendarExternalCommand,
  parseCalendarExternalCommand,
} from './calendar-external.ts'
import { type CalendarCommand, isCalendarCommand, parseCalendarCommand } from './calendar.ts'
import { type CommentCommand, isCommentCommand, parseCommentCommand } from './comments.ts'
import { type DeskAgentCommand, isAgentCommand, parseAgentCommand } from './desk-agent.ts'
import { type IconCommand, isIconCommand, parseIconCommand } from './icons.ts'
import { contentId, MAX_CONTENT_REQUEST_BYTES, record } from './identity.ts'
import { isRelationCommand, parseRelationCommand, type RelationCommand } from './relations.ts'
import {
  checkResourceCommand,
  isResourceCommand,
  type ResourceCommand,
} from './resource-commands.ts'
import { isTaskCommand, parseTaskCommand, type TaskCommand } from './task-commands.ts'
import { isWebLinkCommand, parseWebLinkCommand, type WebLinkCommand } from './web-links.ts'
import { isWorkViewCommand, parseWorkViewCommand, type WorkViewCommand } from './work-views.ts'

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

/** The families with a file of their own: how to tell a command of theirs, and its check. */
const FAMILIES: readonly [
  owns: (command: JsonObject) => boolean,
  parse: (command: JsonObject) => unknown,
][] = [
  [isTaskCommand, parseTaskCommand],
  [isCalendarCommand, parseCalendarCommand],
  [isRelationCommand, parseRelationCommand],
  [isCommentCommand, parseCommentCommand],
  [isBasesCommand, parseBasesCommand],
  [isWorkViewCommand, parseWorkViewCommand],
  [isWebLinkCommand, parseWebLinkCommand],
  [isAgentCommand, parseAgentCommand],
  [isIconCommand, parseIconCommand],
]

function checkCommand(command: unknown, sync: boolean): void {
  if (!jsonObject(command)) throw new Error('Invalid content command.')
  contentId(command.id)
  const family = FAMILIES.find(([owns]) => owns(command))
  if (family) family[1](command)
  else if (isResourceCommand(command)) checkResourceCommand(command)
  else if (sync && isCalendarExternalCommand(command)) parseCalendarExternalCommand(command)
  else throw new Error('Unknown content command.')
}

/** How many items an operation can name with their revisions. */
export const MAX_REVISIONS = 1024

function checkRevisions(value: unknown): void {
  if (!jsonObject(value) || Object.keys(value).length > MAX_REVISIONS) {
    throw new Error('Content commands require resource revisions.')
  }
  for (const [id, revision] of Object.entries(value)) {
    contentId(id)
    if (revision !== null && !isWhole(revision, 1)) throw new Error('Invalid content revision.')
  }
}

/**
 * A separate copy of an operation, as it was sent. Only the calendar sync writer passes `sync`, and
 * may then tie events to those of outside calendars.
 */
export function parseContentOperation(
  value: unknown,
  { sync = false }: { sync?: boolean } = {},
): ContentOperation {
  const operation = record(value, ['operationId', 'storeId', 'revisions', 'commands'])
  contentId(operation.operationId)
  contentId(operation.storeId)
  checkRevisions(operation.revisions)
  const { commands } = operation
  if (!Array.isArray(commands) || commands.length < 1 || commands.length > 256) {
    throw new Error('Choose 1–256 content commands.')
  }
  for (const command of commands) checkCommand(command, sync)
  if (!fitsBytes(operation, MAX_CONTENT_REQUEST_BYTES)) {
    throw new Error('Content operation is too large.')
  }
  return plainCopy(value as ContentOperation)
}
