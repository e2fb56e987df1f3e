/** Moves a Desk to the trash; answers why when it stays. */
import type { WorkResource } from '@zarvo/content-domain/resources'
import type { ContentNavigation } from '../content/index.ts'
import { worksMessages } from './messages/index.ts'

export async function deleteWork(
  content: ContentNavigation,
  work: WorkResource,
  locale: string,
): Promise<string | undefined> {
  const { removal } = worksMessages(locale)
  if (content.hasDrafts(work)) return removal.unsavedDrafts
  return (await content.deleteWork(work)) ? undefined : content.error || removal.failed
}
