/** A dock's layout as its owner keeps it: plain data, which is not to be trusted when it comes back. */
import { fieldsOf } from '@zarvo/basics/json'
import type { DockNode } from './layout.ts'

export interface DockLayout {
  root: DockNode | null
  /** The tab that the person worked in. */
  active: string | null
  maximized: boolean
}

/** The layout in a saved value. Fails unless it has a place for each of these tabs and no others. */
export function readLayout(value: unknown, tabs: readonly string[]): DockLayout {
  const { root, active, maximized } = fieldsOf(value)
  const left = new Set(tabs)
  const read = root === null ? undefined : readNode(root, left)
  if (left.size > 0) throw misfit()
  return {
    root: read ?? null,
    active: typeof active === 'string' ? active : null,
    maximized: maximized === true,
  }
}

/** Takes the tabs that it meets out of those left. A group without any is left out. */
function readNode(value: unknown, left: Set<string>): DockNode | undefined {
  const { id, tabs, active, direction, parts } = fieldsOf(value)
  if (typeof id !== 'string') throw misfit()
  if (Array.isArray(tabs)) {
    const isHeld = (tab: unknown): tab is string => left.delete(tab as string)
    if (!tabs.every(isHeld)) throw misfit()
    const [first] = tabs
    if (first === undefined) return undefined
    return { id, tabs: [...tabs], active: tabs.find((tab) => tab === active) ?? first }
  }
  if (!Array.isArray(parts) || (direction !== 'row' && direction !== 'column')) throw misfit()
  const kept = parts.flatMap((part: unknown) => {
    const { share, node } = fieldsOf(part)
    if (typeof share !== 'number' || !(share > 0) || share === Infinity) throw misfit()
    const read = readNode(node, left)
    return read ? [{ share, node: read }] : []
  })
  return kept.length > 1 ? { id, direction, parts: kept } : kept[0]?.node
}

const misfit = () => new Error('This layout does not fit the tabs that it is for.')
