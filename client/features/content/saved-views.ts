/**
 * Saved views stand among notes and files, but list what plugins know of. Whoever has the plugins says
 * which views there are, and draws them.
 */
import type { WorkViewSource } from '@zarvo/contracts/daemon/content/work-views'
import type { EditorMenuEntry } from '@zarvo/ui/menu'
import { type Component, type ComputedRef, inject, type InjectionKey } from 'vue'

/** What the entry of a new view is called in the menus that make things. */
const NEW_VIEW_PREFIX = 'view:'

export interface SavedViews {
  /** Draws a view, given the `navigation` and the `view`. */
  panel: Component
  /** What a view of this source lists, if anything can list it now. */
  find: (source: WorkViewSource) => { title: string; iconPath?: string; icon?: string } | undefined
  /** The entries that make a new view. */
  menu: ComputedRef<EditorMenuEntry[]>
}

export const savedViewsKey: InjectionKey<SavedViews> = Symbol('zarvo-saved-views')

export const useSavedViews = () => inject(savedViewsKey, undefined)

export const newViewId = (source: WorkViewSource) => `${NEW_VIEW_PREFIX}${source}`

/** The source that an entry names; nothing for entries that make something else. */
export function newViewSource(id: string): WorkViewSource | undefined {
  const source = id.startsWith(NEW_VIEW_PREFIX) && id.slice(NEW_VIEW_PREFIX.length)
  return source ? (source as WorkViewSource) : undefined
}
