/**
 * The tabs of one home store as this device keeps them. Keeping them is best effort: what can't be read
 * or doesn't fit leaves the dock empty, and what can't be written changes nothing.
 */
import { fieldsOf, jsonObject } from '@zarvo/basics/json'
import type { Dock, DockTab } from '@zarvo/ui/dock'
import { minimumOf, type TabContent, tabContent } from './tab-kinds.ts'

const keyOf = (storeId: string) => `zarvo:content-tabs:${storeId}`

export function saveLayout(storeId: string, dock: Dock<TabContent>): void {
  const panels = [...dock.tabs.values()].map(({ id, title, content }) => [
    id,
    { contentComponent: content.component, params: content.params, title, renderer: 'always' },
  ])
  const layout = { grid: dock.save(), panels: Object.fromEntries(panels) }
  try {
    localStorage.setItem(keyOf(storeId), JSON.stringify(layout))
  } catch {
    // A full or closed storage keeps the earlier layout.
  }
}

/** Whether there was a layout to go by, even one without tabs. */
export function restoreLayout(storeId: string, dock: Dock<TabContent>): boolean {
  try {
    const saved: unknown = JSON.parse(localStorage.getItem(keyOf(storeId)) ?? 'null')
    if (Array.isArray(saved)) {
      for (const id of saved) openResource(dock, id)
      return true
    }
    if (!jsonObject(saved) || !('grid' in saved && 'panels' in saved)) return false
    const tabs = isSupported(saved) && readPanels(saved['panels'])
    if (tabs) dock.load(saved['grid'], tabs)
    return Boolean(tabs)
  } catch {
    dock.clear()
    return false
  }
}

/** An earlier form of the layout listed the open items. */
function openResource(dock: Dock<TabContent>, id: unknown): void {
  const content = typeof id === 'string' && tabContent(id, 'content', undefined)
  if (content) dock.add({ id: id as string, title: '', content, minimum: minimumOf(content) })
}

function isSupported({
  floatingGroups,
  popoutGroups,
  edgeGroups,
}: Record<string, unknown>): boolean {
  const isEmpty = (groups: unknown) =>
    groups === undefined || (Array.isArray(groups) && groups.length === 0)
  return isEmpty(floatingGroups) && isEmpty(popoutGroups) && (edgeGroups ?? null) === null
}

/** The saved tabs; one that does not agree with its id refuses them all. */
function readPanels(panels: unknown): DockTab<TabContent>[] | undefined {
  if (!jsonObject(panels)) return undefined
  const saved = Object.entries(panels)
  const tabs = saved.flatMap(([id, panel]) => {
    const { contentComponent, params, title } = fieldsOf(panel)
    const content = tabContent(id, contentComponent, params)
    const name = typeof title === 'string' ? title : ''
    return content ? [{ id, title: name, content, minimum: minimumOf(content) }] : []
  })
  return tabs.length === saved.length ? tabs : undefined
}
