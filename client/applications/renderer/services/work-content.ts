/** The window's content for whatever links to it: documents, dialogs and, later, plugins. */
import {
  type ContentNavigation,
  createWorkContentServices,
  useContentMentionKinds,
  type WorkContentServices,
  workContentKey,
} from '@zarvo/features/content'
import { provideMentionKinds } from '@zarvo/ui/mention'
import { provide } from 'vue'

export function createWorkContent(content: ContentNavigation): WorkContentServices {
  const services = createWorkContentServices(content)
  provide(workContentKey, services)
  provideMentionKinds(useContentMentionKinds(content))
  return services
}
