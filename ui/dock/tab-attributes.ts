/** What ties a tab, its label and its content together in the page. */

/** Goes onto the `EditorTab` that labels a tab. */
export interface TabAttributes {
  id: string
  role: 'tab'
  title: string
  tabindex: 0 | -1
  'data-panel-id': string
  'aria-selected': boolean
  'aria-controls': string
  onClose: () => void
}

/** The ids of tabs may hold spaces, which would part a list of references. */
export function elementId(prefix: string, part: 'tab' | 'panel', tab: string): string {
  return `${prefix}-${part}-${encodeURIComponent(tab)}`
}
