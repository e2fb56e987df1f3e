/** Copies and shortcuts, planned as the commands that make them. */

import type { ContentReference } from '@zarvo/contracts/daemon/content/identity'
import type { ContentCommandOf } from '@zarvo/contracts/daemon/content/operation'
import type { ContentHome, ContentResource } from './resources.ts'

/**
 * Makes a shortcut in a container. To an item of another store it becomes an overlay instead: it
 * lives in the person's General, shows in the container, and nobody else sees it.
 */
export function shortcutCommand(
  target: ContentReference,
  container: Pick<ContentResource, 'id' | 'homeStoreId'>,
  personal: Pick<ContentHome, 'storeId' | 'inboxId'> | undefined,
  id: string = crypto.randomUUID(),
): ContentCommandOf<'create-shortcut'> {
  const { id: parentId, homeStoreId: storeId } = container
  const isOverlay = personal && storeId !== personal.storeId && target.storeId !== storeId
  return isOverlay
    ? {
        type: 'create-shortcut',
        id,
        parentId: personal.inboxId,
        target,
        place: { storeId, resourceId: parentId },
      }
    : { type: 'create-shortcut', id, parentId, target }
}
