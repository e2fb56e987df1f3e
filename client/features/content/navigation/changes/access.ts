/** Who may see and change items of workspace stores. */

import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { type NavigationState, newContentId } from '../state.ts'
import type { AccessChanges, ContentWriting } from '../surface.ts'

export function createAccessChanges(
  { bridge }: NavigationState,
  apply: ContentWriting['apply'],
): AccessChanges {
  /** Sends one command about an item, over the revision that the person saw. */
  const change = (
    { id, revision, homeStoreId: storeId }: ContentResource,
    command: ContentCommand,
  ) => apply([command], { [id]: revision }, { storeId })

  return {
    async policy(resourceId, storeId) {
      const reference = { storeId, resourceId }
      // A policy that can't be read is one that this person has no say in.
      const record = await bridge.request({ method: 'read', reference }).catch(() => undefined)
      return record?.kind === 'policy' ? record : undefined
    },

    restrict: (target, grants) =>
      change(target, { type: 'restrict', id: target.id, policyId: newContentId(), grants }),

    setGrants: (record, grants) => change(record, { type: 'set-grants', id: record.id, grants }),

    inheritAccess: (target) => change(target, { type: 'inherit', id: target.id }),

    placeWork: (target, teamspace) =>
      change(target, { type: 'place-work', id: target.id, teamspace }),
  }
}
