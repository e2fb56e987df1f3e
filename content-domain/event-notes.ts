/**
 * The identities of people's notes on events and of what holds them. They follow from the event, so that
 * two devices which write the first note offline make one note.
 */
import { derivedId } from './derived-id.ts'

/** The person's base of notes on events. */
export const journalBaseId = (homeStoreId: string) => derivedId('journal', 'base', homeStoreId)

/** What makes a page in the Journal a note on an event. */
export const eventRuzavureId = (homeStoreId: string) =>
  derivedId('journal', 'event-ruzavure', homeStoreId)

/** A deleted note keeps its identity: the next one on the same event is of the next generation. */
export const eventNoteId = (
  homeStoreId: string,
  event: { storeId: string; resourceId: string },
  generation = 0,
) =>
  derivedId(
    'journal',
    'event-note',
    homeStoreId,
    event.storeId,
    event.resourceId,
    ...(generation > 0 ? [String(generation)] : []),
  )

/** Once a person has moved a note to a workspace, it lies in the Meetings base of the Desk's teamspace. */
export const meetingsBaseId = (storeId: string, teamspaceId: string) =>
  derivedId('meetings', 'base', storeId, teamspaceId)

export const meetingsEventRuzavureId = (baseId: string) =>
  derivedId('meetings', 'event-ruzavure', baseId)

export const movedEventNoteId = (noteId: string) => derivedId('meetings', 'moved-note', noteId)

/** A plugin's own Ruzavure in a base. */
export const keyedRuzavureId = (baseId: string, key: string) =>
  derivedId('bases', 'keyed-ruzavure', baseId, key)

/** What stands for a Ruzavure of another base, for every record that came from there. */
export const ruzavureCopyId = (baseId: string, ruzavureId: string) =>
  derivedId('bases', 'ruzavure-copy', baseId, ruzavureId)
