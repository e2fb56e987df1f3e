import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentNavigation } from '../navigation/index.ts'

/** An item as it is saved; nothing when it was deleted or can't be read. */
export async function readItem(
  { bridge }: ContentNavigation,
  storeId: string,
  resourceId: string,
): Promise<ContentResource | undefined> {
  const reference = { storeId, resourceId }
  const item = await bridge.request({ method: 'read', reference }).catch(() => undefined)
  return item?.deletedAt === undefined ? item : undefined
}
