/** The relations of one item, with what stands at their other ends. */

import type { RelationEntry } from '@zarvo/content-domain/answers'
import type { RelationResource } from '@zarvo/content-domain/resources'
import { RELATION_LIMITS } from '@zarvo/contracts/daemon/content/relations'
import type { TextQuote } from '@zarvo/contracts/daemon/mermaid'
import { boundary } from '../refusal.ts'
import { holdsQuote } from '../relations/evidence.ts'
import { LINKS_TO } from '../relations/predicates.ts'
import { findItem, findNode } from '../store/items.ts'
import { endOf } from './ends.ts'
import { type FoundLink, linksAt, placeOfLink } from './links.ts'
import { cannotGoOn } from './pages.ts'
import { labelReader } from './predicates.ts'
import { goneSince, type Queries, type Reading } from './reading.ts'

/**
 * Answers which relations touch one item, a page at a time. The item is first checked for reading,
 * then the cursor is turned back into a place among the links, and the links after it are cut to
 * the page. Each link becomes an entry that describes both of its ends; labels and direction come
 * last, seen from the item asked about. A link made by a saved relation takes its details from
 * that relation, where evidence and revision depend on the viewer's access.
 */
export const relationQueries: Queries<'relations'> = {
  relations(reading, { query }) {
    const { ref, direction, predicate, cursor, limit = RELATION_LIMITS.page } = query
    requireReadable(reading, ref.resourceId)
    const after = cursor === undefined ? undefined : placeOfLink(reading, ref.resourceId, cursor)
    // Going on without a place would start again at the first link and repeat entries, so a cursor
    // that yields none is refused.
    if (cursor !== undefined && !after) throw cannotGoOn()
    // The limit isn't passed on, since a surplus is what shows that another page exists: with a
    // limit of 2 and links a, b and c, the page is a and b, and next is b's id. With just a and b,
    // next is null.
    const links = linksAt(reading, [ref.resourceId], { direction, predicate, after })
    const page = links.slice(0, limit)
    const labelsOf = labelReader(reading)
    // Direction looks at the subject alone, so a link from the item to itself is outgoing.
    return {
      items: page.map((link) => ({
        ...entryOf(reading, link),
        ...labelsOf(link.predicate),
        direction: link.subject.resourceId === ref.resourceId ? 'outgoing' : 'incoming',
      })),
      next: links.length > limit ? (page.at(-1)?.id ?? null) : null,
    }
  },
}

/** What is unknown here may be an occurrence that nobody has saved, or lie in another store. */
export function requireReadable({ file, access }: Reading, id: string): void {
  // An id without a node passes, so a caller can't take the return from here as proof that the
  // item exists.
  const item = findNode(file.database, file.storeId, id)
  if (item && !access.allows(item.node, 'viewer')) {
    throw boundary('You don’t have access to this item.')
  }
}

type LinkEntry = Omit<RelationEntry, 'label' | 'inverseLabel' | 'direction'>

function entryOf(reading: Reading, link: FoundLink): LinkEntry {
  const { id, subject, predicate, object, provenance, quote, makerId } = link
  const { database, storeId } = reading.file
  const common = {
    id,
    subject,
    object,
    predicate,
    ends: { subject: endOf(reading, subject), object: endOf(reading, object) },
  }
  // A maker that isn't found, or is no relation, falls through to the entry built from the link's
  // own fields. A quote carried there is reported as found without a look at its source.
  const maker = link.isRelation ? findItem(database, storeId, makerId) : undefined
  if (maker?.kind === 'relation') return { ...common, ...relationDetails(reading, maker) }
  return {
    ...common,
    addedBy: predicate === LINKS_TO ? 'document' : 'user',
    ...(provenance && { provenance }),
    ...(provenance === 'canvas-connection' && {
      via: endOf(reading, { storeId, resourceId: makerId }),
    }),
    ...(quote && { evidence: { source: subject, quote: shownQuote(quote), found: true } }),
  }
}

function relationDetails(
  reading: Reading,
  relation: RelationResource,
): Pick<LinkEntry, 'addedBy' | 'evidence' | 'revision'> {
  const { editedBy, evidence, revision } = relation
  const { database, storeId } = reading.file
  const source = evidence && findItem(database, storeId, evidence.source.resourceId)
  // A quote says what stands in its source, which is not for everybody who sees the relation.
  const isReadable =
    source && reading.access.allows(source, 'viewer') && goneSince(reading, source) === undefined
  // Evidence that can't be shown is left out whole; found is false only for a readable source that
  // doesn't hold the quote.
  return {
    addedBy: editedBy ? { label: editedBy.label } : 'user',
    ...(isReadable && {
      evidence: {
        source: evidence.source,
        quote: shownQuote(evidence.quote),
        found: holdsQuote(source, evidence.quote),
      },
    }),
    ...(reading.access.allows(relation, 'editor') && { revision }),
  }
}

function shownQuote({ exact, prefix, suffix }: TextQuote) {
  return { exact, prefix, suffix }
}
