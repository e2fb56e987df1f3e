/**
 * Takes a person's note on an event to a Desk of a workspace, where the Desk's people see it: it becomes a
 * record among the meetings of the Desk's teamspace. A store can't give an item away, so that a copy is
 * made there first; the note goes only while the copy has all that it says.
 */
import { canonical } from '@zarvo/basics/json'
import {
  eventRuzavureId,
  keyedRuzavureId,
  meetingsBaseId,
  meetingsEventRuzavureId,
  movedEventNoteId,
  ruzavureCopyId,
} from '@zarvo/content-domain/event-notes'
import type {
  ContentReference,
  PageResource,
  RuzavureResource,
  WorkResource,
} from '@zarvo/content-domain/resources'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { RecordFields, Ruzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import type { contentMessages } from '../messages/index.ts'
import type { ContentNavigation, Revisions } from '../navigation/index.ts'
import { newContentId } from '../navigation/index.ts'
import { readItem } from './read-item.ts'

export interface EventNoteMove {
  note: PageResource
  desk: WorkResource
  /** The access policy of the Desk's teamspace. */
  policyId: string
  /** The key by which a plugin knows a Ruzavure that is its own. */
  keyOf?: (ruzavureId: string) => string | undefined
}

/** The revisions that copies had when this window wrote them last; a new one has the first. */
const written = new Map<string, number>()

type Messages = ReturnType<typeof contentMessages>

/** Answers the id that the note has now; nothing when it stays, with the reason in `error`. */
export async function moveToDesk(
  navigation: ContentNavigation,
  messages: Messages,
  { note, desk, policyId, keyOf = () => undefined }: EventNoteMove,
): Promise<string | undefined> {
  const { teamspaceId, homeStoreId: storeId } = desk
  const homeId = navigation.home?.storeId
  if (!teamspaceId || !note.event || homeId === undefined || note.homeStoreId !== homeId) {
    return undefined
  }
  const { event } = note
  const baseId = meetingsBaseId(storeId, teamspaceId)
  const id = movedEventNoteId(note.id)
  const here = (resourceId: string) => readItem(navigation, homeId, resourceId)
  const there = (resourceId: string) => readItem(navigation, storeId, resourceId)

  /** What is not saved yet would be missing in the copy. */
  async function isBeingWritten(): Promise<boolean> {
    const isSaved = await navigation.saveDocuments([note])
    const isOpen =
      !isSaved ||
      navigation.drafts.has(note.id) ||
      (await navigation.keptDocumentUpdates(note.id)).length > 0
    if (isOpen) navigation.error = messages.navigation.draftsBeforeMoving(false)
    return isOpen
  }

  if (await isBeingWritten()) return undefined
  const [saved, base, copy, meeting] = await Promise.all([
    here(note.id),
    there(baseId),
    there(id),
    event.storeId === storeId ? there(event.resourceId) : undefined,
  ])
  const parent = saved?.parentId ? await here(saved.parentId) : undefined
  if (saved?.kind !== 'page' || !parent) return undefined

  const ruzavures = (await Promise.all((saved.ruzavures ?? []).map(here))).filter(
    (item): item is RuzavureResource => item?.kind === 'ruzavure',
  )
  const idThere = (ruzavureId: string): string => {
    if (ruzavureId === eventRuzavureId(homeId)) return meetingsEventRuzavureId(baseId)
    const key = keyOf(ruzavureId)
    return key === undefined ? ruzavureCopyId(baseId, ruzavureId) : keyedRuzavureId(baseId, key)
  }
  const ids = new Map(ruzavures.map((ruzavure) => [ruzavure.id, idThere(ruzavure.id)]))
  const fields = fieldsOf(saved, ruzavures)

  async function makeCopy(page: PageResource): Promise<boolean> {
    const commands: ContentCommand[] = []
    const revisions: Revisions = { [id]: null, [baseId]: base?.revision ?? null }
    const add = (command: ContentCommand) => {
      commands.push(command)
      revisions[command.id] = null
    }
    if (!base) {
      const title = messages.eventNotes.meetings
      const teamspace = { id: teamspaceId!, policyId }
      add({ type: 'create-work', id: baseId, title, container: 'base', teamspace })
    }
    const held = await Promise.all([...ids.values()].map(there))
    for (const [at, ruzavure] of ruzavures.entries()) {
      if (held[at]) continue
      const definition = copyOf(ruzavure, ids)
      add({ type: 'create-ruzavure', id: ids.get(ruzavure.id)!, baseId, ruzavure: definition })
    }
    const { title, titleMentions, document } = page
    add({
      type: 'create-page',
      id,
      parentId: baseId,
      title,
      ...(titleMentions && { titleMentions }),
      document,
      ...(ids.size > 0 && { ruzavures: [...ids.values()] }),
      ...(Object.keys(fields).length > 0 && { fields }),
      ...(desk.policyId !== policyId && { policyId: desk.policyId }),
      event: { ...event },
    })
    const relate = (subject: string, object: string) => {
      const reference = (resourceId: string): ContentReference => ({ storeId, resourceId })
      const ends = { subject: reference(subject), object: reference(object) }
      add({ type: 'add-relation', id: newContentId(), predicate: 'about', ...ends })
    }
    relate(desk.id, id)
    if (meeting) relate(id, meeting.id)
    return navigation.apply(commands, revisions, { storeId })
  }

  /** An earlier try made the copy, and the note was written on since. */
  async function renewCopy(page: PageResource, made: PageResource): Promise<boolean> {
    const says = ({ title, titleMentions, document }: PageResource, values: RecordFields) =>
      canonical([title, titleMentions ?? [], document, values])
    const held = made.fields ?? {}
    if (says(page, fields) === says(made, held)) return true
    if (made.revision !== (written.get(id) ?? 1)) {
      navigation.error = messages.eventNotes.bothWritten
      return false
    }
    const { title, titleMentions = [], document } = page
    const gone = Object.keys(held).filter((field) => !(field in fields))
    const values = { ...fields, ...Object.fromEntries(gone.map((field) => [field, null])) }
    const isSaved = await navigation.apply(
      [
        { type: 'rename', id, title, titleMentions },
        { type: 'set-page', id, document },
        ...(Object.keys(values).length > 0
          ? [{ type: 'set-page-fields' as const, id, fields: values }]
          : []),
      ],
      { [id]: made.revision },
      { storeId, exact: true },
    )
    if (isSaved) written.set(id, made.revision + 1)
    return isSaved
  }

  const isCopied = copy?.kind === 'page' ? await renewCopy(saved, copy) : await makeCopy(saved)
  if (!isCopied || (await isBeingWritten())) return undefined
  // Deleting alone would let pass what was typed meanwhile; writing the text that was copied does not.
  const isDeleted = await navigation.apply(
    [
      { type: 'set-page', id: note.id, document: saved.document },
      { type: 'delete', id: note.id },
    ],
    { [note.id]: saved.revision, [parent.id]: parent.revision },
    { storeId: homeId, exact: true },
  )
  if (!isDeleted) return undefined
  await navigation.refresh([baseId, saved.workId])
  const moved = navigation.resource(id) ?? (await there(id))
  if (moved) await navigation.select(moved)
  return id
}

/** The values that the Ruzavures keep there. Relations lead to records of the store that is left. */
function fieldsOf({ fields = {} }: PageResource, ruzavures: readonly Ruzavure[]): RecordFields {
  const kept = new Set(ruzavures.flatMap((ruzavure) => valueFields(ruzavure).map(({ id }) => id)))
  return Object.fromEntries(Object.entries(fields).filter(([id]) => kept.has(id)))
}

const valueFields = ({ fields }: Ruzavure) => fields.filter(({ type }) => type !== 'relation')

function copyOf(ruzavure: Ruzavure, ids: ReadonlyMap<string, string>): Ruzavure {
  const { title, pluralName, icon, color, canBeMain } = ruzavure
  const appliesTo = ruzavure.appliesTo?.flatMap((id) => ids.get(id) ?? [])
  return {
    title,
    pluralName,
    icon,
    ...(color && { color }),
    canBeMain,
    ...(appliesTo?.length && { appliesTo }),
    fields: valueFields(ruzavure),
  }
}
