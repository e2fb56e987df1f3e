/**
 * The commands that every kind of item shares, and those of Desks, folders, notes, files, canvases
 * and plugin records. Tasks, calendar, bases and the other families have commands of their own.
 */

import type { CanvasCommand, EventReference, FileUpload } from './canvas.ts'
import type { ContentGrants, TeamspacePlacement } from './grants.ts'
import type { ContentReference, JsonObject, RecordKind } from './identity.ts'
import type { RichDocument } from './rich-document.ts'
import type { RecordFields } from './ruzavures.ts'
import type { TitleMention } from './title-mentions.ts'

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
