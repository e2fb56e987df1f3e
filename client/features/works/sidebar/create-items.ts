/** The entries of a Desk's +, in their order: what the application makes, and what plugins add. */
import type { EditorMenuItem } from '@zarvo/ui/menu'
import { useLocale, useMessages } from '@zarvo/ui/messages'
import { computed, type ComputedRef } from 'vue'
import { docsActions, useSavedViews } from '../../content/index.ts'
import { worksMessages } from '../messages/index.ts'
import { usePluginItems } from './plugin-items.ts'

/**
 * Built-in actions come first, then canvas, saved views and plugin entries.
 */
export function useDeskCreateItems(): ComputedRef<EditorMenuItem[]> {
  const locale = useLocale()
  const texts = useMessages(worksMessages)
  const savedViews = useSavedViews()
  const pluginItems = usePluginItems()

  // The separator comes only with entries to follow it, so an empty group leaves no stray line;
  // the default covers saved views that are absent.
  const after = (id: string, items: readonly EditorMenuItem[] = []): EditorMenuItem[] =>
    items.length > 0 ? [{ type: 'separator', id }, ...items] : []

  // Being computed, the menu follows changes of locale, saved views and plugins.
  return computed(() => [
    ...docsActions(locale.value),
    ...after('made', [{ id: 'canvas', label: texts.value.sidebar.newCanvas, icon: 'board' }]),
    ...after('views', savedViews?.menu.value),
    ...after('more', pluginItems.value),
  ])
}
