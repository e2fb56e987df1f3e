/** Access policies as items. Each is itself under its own grants, and belongs to no Desk. */

import type { ContentGrants, TeamspacePlacement } from '@zarvo/contracts/daemon/content/grants'
import type { StoreIdentity } from '../surface.ts'
import { storeWideWorkId } from './file.ts'
import type { NewItem } from './items.ts'

export function newPolicy(
  identity: StoreIdentity,
  policyId: string,
  grants: ContentGrants,
): NewItem<'policy'> {
  return {
    id: policyId,
    kind: 'policy',
    workId: storeWideWorkId(identity),
    parentId: null,
    policyId,
    policySource: 'own',
    title: '',
    grants,
  }
}

/** Who belongs to the teamspace decides here; the grants only say so to whoever reads them. */
export function newTeamspacePolicy(
  identity: StoreIdentity,
  { id, policyId }: TeamspacePlacement,
): NewItem<'policy'> {
  return { ...newPolicy(identity, policyId, { [`teamspace:${id}`]: 'editor' }), teamspace: id }
}
