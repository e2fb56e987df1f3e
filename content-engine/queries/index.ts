/** Every method that one store answers by itself, each in the file of its family. */

import type { ContentAnswers } from '@zarvo/content-domain/answers'
import type { StoreSearchQuery } from '@zarvo/contracts/cloud/search'
import type { ContentParameters } from '@zarvo/contracts/daemon/content/request'
import { Access } from '../access.ts'
import { rebuildDerived } from '../derive/index.ts'
import { hasSharedDocument } from '../documents/index.ts'
import type { StoreFile } from '../store/file.ts'
import type { StoreMethod, Viewer } from '../surface.ts'
import { baseRecordQueries } from './base-records.ts'
import { calendarQueries } from './calendar.ts'
import { changeQueries } from './changes.ts'
import { commentQueries } from './comments.ts'
import { connectedQueries } from './connected.ts'
import { documentQueries } from './documents.ts'
import { itemQueries } from './items.ts'
import { listQueries } from './list.ts'
import { pluginRecordQueries } from './plugin-records.ts'
import { predicateQueries } from './predicates.ts'
import type { Queries, Reading } from './reading.ts'
import { relationQueries } from './relations.ts'
import { search, searchQueries } from './search.ts'
import { taskQueries } from './tasks.ts'
import { purge, trashQueries } from './trash.ts'

/**
 * Joins the query families into one table and sends each request to the function kept under its
 * method name. Methods that write have a table of their own, and the table that a method is found
 * in helps decide whether the work runs under `database.write` or `database.read`. Names must
 * differ between families, since a later spread replaces an earlier entry of the same name.
 */
const QUERIES = {
  ...baseRecordQueries,
  ...calendarQueries,
  ...changeQueries,
  ...commentQueries,
  ...connectedQueries,
  ...documentQueries,
  ...itemQueries,
  ...listQueries,
  ...pluginRecordQueries,
  ...predicateQueries,
  ...relationQueries,
  ...searchQueries,
  ...taskQueries,
  ...trashQueries,
}

/** Methods that write, though they are no operations. */
const ACTIONS: Queries<'purge' | 'discard-pending' | 'rebuild-links'> = {
  purge,

  // Another window may still hold the operation and must not bring it back.
  'discard-pending'({ file }, { operationId }) {
    // Discarding the same operation again leaves the first row as it is and does not fail.
    file.database.run('INSERT OR IGNORE INTO discarded (operationId) VALUES (?)', operationId)
    return null
  },

  'rebuild-links'({ file }) {
    rebuildDerived(file)
    return null
  },
}

/**
 * The tables mix functions with different parameters, so their types are widened to this one. The
 * casts are sound as long as each function stands under its own method name.
 */
type Answer = (reading: Reading, parameters: unknown) => ContentAnswers[StoreMethod]

/** Each function is kept under the one method whose parameters it takes. */
const ANSWERS = new Map(Object.entries(QUERIES) as [string, Answer][])
const WRITING = new Map(Object.entries(ACTIONS) as [string, Answer][])

export function answerRequest<Method extends StoreMethod>(
  file: StoreFile,
  request: { method: Method } & ContentParameters[Method],
  viewer: Viewer,
): ContentAnswers[Method] {
  const { method } = request
  const action = WRITING.get(method)
  const answer = action ?? ANSWERS.get(method)
  if (!answer) throw new Error(`Nothing answers the request ${method}.`)
  // Wrapped in a function so that the access rules are set up and the answer worked out inside the
  // same read or write.
  const work = () => answer({ file, access: new Access(file, viewer) }, request)
  const { database } = file
  // A method may count as a query and still have to write, as when it makes a shared document.
  const writes = action !== undefined || makesDocument(file, request)
  return (writes ? database.write(work) : database.read(work)) as ContentAnswers[Method]
}

/** Asking for a shared document makes it, the first time. */
function makesDocument(file: StoreFile, request: { method: StoreMethod; id?: string }): boolean {
  const { method, id } = request
  // Once the document exists, later requests for it run as plain reads.
  return method === 'document-state' && id !== undefined && !hasSharedDocument(file, id)
}

/**
 * Search takes a query of its own type, so it goes around the tables, but it gets the same kind of
 * `Access` for its viewer.
 */
export function searchStore(file: StoreFile, query: StoreSearchQuery, viewer: Viewer) {
  return file.database.read(() => search({ file, access: new Access(file, viewer) }, query))
}
