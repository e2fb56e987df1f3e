/** The window's content for whatever links to it: documents, dialogs and, later, plugins. */
import {
  type ContentNavigation,
  contentExtensionsKey,
  createWorkContentServices,
  useContentMentionKinds,
  type WorkContentServices,
  workContentKey,
} from '@zarvo/features/content'
import { NoteDock, NoteSection, type PluginManager, searchMentions } from '@zarvo/features/plugins'
import { provideMentionKinds } from '@zarvo/ui/mention'
import { provide } from 'vue'

/**
 * Call it during a component's setup: Vue's provide binds to the component being set up, and its
 * descendants inject what is provided here.
 */
export function createWorkContent(
  content: ContentNavigation,
  plugins: () => PluginManager,
): WorkContentServices {
  // plugins() is called inside this callback, not before it, so createWorkContentServices decides
  // when the manager is first asked for.
  const services = createWorkContentServices(content, () => {
    const manager = plugins()
    return {
      // Reads the list afresh on each call; a disabled plugin maps to an empty array, which
      // flatMap drops.
      enabled: () => manager.list().flatMap(({ enabled, manifest }) => (enabled ? [manifest] : [])),
      openView: (...view) => manager.openView(...view),
      searchMentions: (workId, text) => searchMentions(manager, workId, text),
    }
  })
  provide(workContentKey, services)
  provide(contentExtensionsKey, { noteDock: NoteDock, noteSection: NoteSection })
  provideMentionKinds(useContentMentionKinds(content))
  return services
}
