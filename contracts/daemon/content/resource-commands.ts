/**
 * The commands that every kind of item shares, and those of Desks, folders, notes, files, canvases
 * and plugin records. Tasks, calendar, bases and the other families have commands of their own.
 */

import { fitsBytes, type JsonObject, jsonObject } from '@zarvo/basics/json'
import {
  type CanvasCommand,
  canvasCard,
  canvasConnection,
  type EventReference,
  eventReference,
  type FileUpload,
  layout,
  presentation,
  preset,
  upload,
} from './canvas.ts'
import { checkFields, type CommandChecks, type FieldCheck, optional } from './field-checks.ts'
import { type ContentGrants, parseContentGrants, type TeamspacePlacement } from './grants.ts'
import {
  base64Bytes,
  type ContentReference,
  contentId,
  isRecordKind,
  isTeamspaceId,
  MAX_DOCUMENT_UPDATE_BYTES,
  record,
  type RecordKind,
  reference,
  text,
  title,
} from './identity.ts'
import { type RichDocument, validateContentDocument } from './rich-document.ts'
import { type RecordFields, validateRecordFields, validateRecordRuzavures } from './ruzavures.ts'
import { type TitleMention, titleMentionsField } from './title-mentions.ts'

interface Titled {
  title: string
  titleMentions?: TitleMention[]
}

/** An item made inside a container. */
interface Placed extends Titled {
  parentId: string
}

/** The id names the item that the command acts on or makes; for `set-grants`, a policy. */
export type ResourceCommand =
  | ({
      type: 'create-work'
      id: string
      /** Without one, the Desk sits in no teamspace. */
      teamspace?: TeamspacePlacement
      container?: 'base'
    } & Titled)
  | ({ type: 'rename'; id: string } & Titled)
  | { type: 'delete'; id: string }
  | { type: 'archive-work'; id: string }
  | { type: 'delete-work'; id: string }
  /** Brings back a Desk from the archive or the trash. */
  | { type: 'restore-work'; id: string }
  | ({ type: 'create-folder'; id: string } & Placed)
  | ({
      type: 'create-page'
      id: string
      document: RichDocument
      /** What makes the page a record of a base. */
      ruzavures?: string[]
      fields?: RecordFields
      policyId?: string
      /** The calendar event whose note the page is. */
      event?: EventReference
    } & Placed)
  | ({ type: 'create-file'; id: string; upload: FileUpload } & Placed)
  | {
      type: 'create-shortcut'
      id: string
      parentId: string
      target: ContentReference
      /** Where an overlay shows, for this person alone. */
      place?: ContentReference
    }
  | {
      type: 'move'
      id: string
      destination: ContentReference
      /** The item takes on the access of its new place, which has another audience. */
      share?: true
      /** The item keeps its own access; never together with `share`. */
      keepPolicy?: true
    }
  /** Gives the item a policy of its own, made under the new id `policyId`. */
  | { type: 'restrict'; id: string; policyId: string; grants: ContentGrants }
  | { type: 'set-grants'; id: string; grants: ContentGrants }
  | { type: 'inherit'; id: string }
  | { type: 'place-work'; id: string; teamspace: TeamspacePlacement }
  | { type: 'set-overview'; id: string; overview: RichDocument }
  | { type: 'set-page'; id: string; document: RichDocument }
  /** One binary update of the item's shared document, in base64. */
  | { type: 'update-document'; id: string; update: string }
  | { type: 'replace-file'; id: string; upload: FileUpload }
  | { type: 'create-record'; id: string; parentId: string; kind: RecordKind; fields: JsonObject }
  | { type: 'update-record'; id: string; fields: JsonObject }
  | CanvasCommand

function teamspacePlacement(value: unknown): void {
  const { id, policyId } = record(value, ['id', 'policyId'])
  if (!isTeamspaceId(id)) throw new Error('A teamspace is named by its teamspace__ ID.')
  contentId(policyId)
}

const item: FieldCheck = (value) => reference(value)

const titled = {
  title,
  titleMentions: titleMentionsField,
}

function recordFields(value: unknown, least: number): void {
  if (!jsonObject(value) || Object.keys(value).length < least) {
    throw new Error('Choose record fields.')
  }
  if (!fitsBytes(value, 1024 * 1024)) {
    throw new Error('A record supports at most 1 MiB of fields.')
  }
}

/** By type: every field beside `type` and `id`, with its check, in the order they are made. */
const RESOURCE_COMMANDS: CommandChecks<ResourceCommand> = {
  'create-work': {
    ...titled,
    container: (value) => {
      if (value !== undefined && value !== 'base') {
        throw new Error('A Desk resource is a Desk or a base.')
      }
    },
    teamspace: optional(teamspacePlacement),
  },
  rename: titled,
  delete: {},
  'archive-work': {},
  'delete-work': {},
  'restore-work': {},
  'create-folder': { parentId: contentId, ...titled },
  'create-page': {
    parentId: contentId,
    ...titled,
    document: validateContentDocument,
    ruzavures: optional(validateRecordRuzavures),
    fields: optional((value) => validateRecordFields(value)),
    policyId: optional(contentId),
    event: optional(eventReference),
  },
  'create-file': { parentId: contentId, ...titled, upload },
  'create-canvas': { parentId: contentId, ...titled, preset },
  'create-shortcut': { parentId: contentId, target: item, place: optional(item) },
  'set-canvas-preset': { preset },
  'add-canvas-card': { card: canvasCard },
  'layout-canvas-card': { cardId: contentId, layout },
  'present-canvas-card': { cardId: contentId, presentation },
  'remove-canvas-card': { cardId: contentId },
  'add-canvas-connection': { connection: canvasConnection },
  'edit-canvas-connection': { connection: canvasConnection },
  'label-canvas-connection': { connectionId: contentId, label: (value) => text(value, 240) },
  'remove-canvas-connection': { connectionId: contentId },
  move: {
    destination: item,
    share: (value) => {
      if (value !== undefined && value !== true) {
        throw new Error('A sharing move says share: true.')
      }
    },
    keepPolicy: (value, { share }) => {
      if (value !== undefined && value !== true) {
        throw new Error('Keeping policy on move says keepPolicy: true.')
      }
      if (value && share) throw new Error('Choose either share or keepPolicy when moving.')
    },
  },
  restrict: { policyId: contentId, grants: parseContentGrants },
  'set-grants': { grants: parseContentGrants },
  inherit: {},
  'place-work': { teamspace: teamspacePlacement },
  'set-overview': { overview: validateContentDocument },
  'set-page': { document: validateContentDocument },
  'update-document': {
    update: (value) => base64Bytes(value, MAX_DOCUMENT_UPDATE_BYTES, 'A document update'),
  },
  'replace-file': { upload },
  'create-record': {
    parentId: contentId,
    kind: (value) => {
      if (!isRecordKind(value)) throw new Error('Choose a plugin record kind.')
    },
    fields: (value) => recordFields(value, 0),
  },
  'update-record': { fields: (value) => recordFields(value, 1) },
}

interface UncheckedCommand extends JsonObject {
  type: ResourceCommand['type']
}

export function isResourceCommand(value: JsonObject): value is UncheckedCommand {
  return typeof value.type === 'string' && Object.hasOwn(RESOURCE_COMMANDS, value.type)
}

export function checkResourceCommand(command: UncheckedCommand): void {
  checkFields(command, ['type', 'id'], RESOURCE_COMMANDS[command.type])
}
