/** Has the contents of folders ready before they are copied. */
import type { ContentResource } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import type { ContentNavigation } from '../navigation/index.ts'

/**
 * Loads what the folders among the items hold. Without that their copies would be empty, so whoever
 * gets `false` copies nothing; the reason shows in the navigation's error.
 */
export async function loadContents(
  navigation: ContentNavigation,
  items: readonly ContentResource[],
  /** The reason where a folder was shared without its Desk, which can't be listed then. */
  unavailable: string,
): Promise<boolean> {
  const desks = new Set(items.flatMap(({ kind, workId }) => (kind === 'folder' ? workId : [])))
  try {
    await Promise.all([...desks].map((id) => navigation.loadWork(id)))
    if (![...desks].every((id) => navigation.hasCatalogue(id))) throw new Error(unavailable)
    return true
  } catch (failure) {
    navigation.error = errorMessage(failure)
    return false
  }
}
