import type { RecordResource } from '@zarvo/content-domain/resources'
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { allBelow } from '../store/index.ts'

/** A record is deleted with all below it: their revisions, as they were last read. */
export function treeRevisions(
  { id, revision }: Pick<RecordResource, 'id' | 'revision'>,
  records: readonly RecordResource[],
): ContentOperation['revisions'] {
  const below = allBelow(records, id).map((record) => [record.id, record.revision] as const)
  return { [id]: revision, ...Object.fromEntries(below) }
}
