import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentNavigation } from '../navigation/index.ts'

/** What the person calls an item. A shortcut has its original's name. */
export function displayedName(
  navigation: Pick<ContentNavigation, 'resourceTitle'>,
  item: ContentResource,
): string {
  const id = item.kind === 'shortcut' ? item.target.resourceId : item.id
  return navigation.resourceTitle(id) ?? item.title
}
