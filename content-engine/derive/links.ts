/**
 * The links between items, to be found from either end: the relations that people made, and those
 * that follow from what items say, such as a note that mentions a task.
 */

import type { RelationProvenance } from '@zarvo/content-domain/answers'
import { derivedId } from '@zarvo/content-domain/derived-id'
import type {
  CalendarEventResource,
  CanvasResource,
  ContentResource,
} from '@zarvo/content-domain/resources'
import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import { relationAnchors } from '@zarvo/contracts/daemon/content/relation-evidence'
import { markdownQuote, type TextQuote } from '@zarvo/contracts/daemon/mermaid'
import { LINKS_TO, NATIVE_PREDICATES } from '../relations/predicates.ts'
import type { Derivation } from './index.ts'

export interface Link {
  subject: ContentReference
  predicate: string
  object: ContentReference
  /** Which other content the link follows from; absent for relations and links in texts. */
  provenance?: RelationProvenance
  /** Where the subject's text has it first. */
  quote?: TextQuote
}

export const linkRows: Derivation = {
  write(file, item, position) {
    linkRows.erase(file, position)
    for (const [id, link] of linksOf(item)) {
      file.database.run(
        `INSERT INTO links (position, id, subject, predicate, object, link)
          VALUES (?, ?, ?, ?, ?, ?)`,
        position,
        id,
        link.subject.resourceId,
        link.predicate,
        link.object.resourceId,
        JSON.stringify(link),
      )
    }
  },
  erase({ database }, position) {
    database.run('DELETE FROM links WHERE position = ?', position)
  },
  clear({ database }) {
    database.run('DELETE FROM links')
  },
}

/** The links that an item makes, by their ids: however often it says so, each is one. */
function linksOf(item: ContentResource): Map<string, Link> {
  if (item.kind === 'relation') {
    const { id, subject, predicate, object } = item
    return new Map([[id, { subject, predicate, object }]])
  }
  const links = new Map<string, Link>()
  for (const link of [...textLinks(item), ...nativeLinks(item)]) {
    const isSelf = link.subject.resourceId === link.object.resourceId
    const id = linkId(link, item.id)
    if (!isSelf && !links.has(id)) links.set(id, link)
  }
  return links
}

/** A link has the same id wherever it is worked out, and one for each item that makes it. */
export function linkId({ subject, predicate, object, provenance }: Link, makerId: string): string {
  const ends = [subject.resourceId, predicate, object.resourceId]
  return derivedId('link', ...ends, provenance ?? '', makerId)
}

/** Texts name items by their ids alone, which may lie in another store. */
function textLinks(item: ContentResource): Link[] {
  const { text, links } = relationAnchors(item) ?? { text: '', links: [] }
  return links.map(({ targetId, start, end }) => ({
    subject: here(item, item.id),
    predicate: LINKS_TO,
    object: here(item, targetId),
    quote: markdownQuote(text, start, end),
  }))
}

function nativeLinks(item: ContentResource): Link[] {
  switch (item.kind) {
    case 'task':
      return item.dependencies.map(({ targetId }) =>
        native('task-dependency', here(item, item.id), here(item, targetId)),
      )
    case 'canvas':
      return canvasLinks(item)
    case 'calendar-event':
      return eventLinks(item)
    default:
      return []
  }
}

function canvasLinks(canvas: CanvasResource): Link[] {
  const { cards, connections } = canvas.graph
  const shown = new Map(cards.map(({ id, target }) => [id, target]))
  return [
    ...cards.map(({ target }) => native('canvas-card', here(canvas, canvas.id), target)),
    ...connections.flatMap(({ from, to }) => {
      const [subject, object] = [shown.get(from), shown.get(to)]
      return subject && object ? [native('canvas-connection', subject, object)] : []
    }),
  ]
}

function eventLinks(event: CalendarEventResource): Link[] {
  const subject = here(event, event.id)
  return [
    ...event.tasks.map(({ taskId, storeId = event.homeStoreId }) =>
      native('calendar-task', subject, { storeId, resourceId: taskId }),
    ),
    ...(event.desks ?? []).map((deskId) => native('calendar-desk', subject, here(event, deskId))),
  ]
}

export function native(
  provenance: RelationProvenance,
  subject: ContentReference,
  object: ContentReference,
): Link {
  return { subject, predicate: NATIVE_PREDICATES[provenance].code, object, provenance }
}

function here({ homeStoreId }: Pick<ContentResource, 'homeStoreId'>, resourceId: string) {
  return { storeId: homeStoreId, resourceId }
}
