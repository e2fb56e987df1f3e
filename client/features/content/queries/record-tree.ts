import type { RecordResource } from '@zarvo/content-domain/resources'
import { MAX_REVISIONS } from '@zarvo/contracts/daemon'
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { allBelow } from '../store/index.ts'

/**
 * A record is deleted with all below it: their revisions, as they were last read. Where an operation can't
 * name them all, the rest goes along without being looked at.
 */
export function treeRevisions(
  { id, revision }: Pick<RecordResource, 'id' | 'revision'>,
  records: readonly RecordResource[],
): ContentOperation['revisions'] {
  const below = allBelow(records, id).slice(0, MAX_REVISIONS - 1)
  return {
    [id]: revision,
    ...Object.fromEntries(below.map((record) => [record.id, record.revision])),
  }
}
