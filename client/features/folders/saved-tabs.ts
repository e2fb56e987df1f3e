/** The files that were open in a folder, kept on this device for the next time. */
import { fieldsOf } from '@zarvo/basics/json'
import { withinEntry } from '@zarvo/contracts/daemon/entry-paths'
import { remember, remembered } from '@zarvo/modules/device-memory'

export interface SavedTabs {
  /** Their paths, in the order of the tabs. */
  files: string[]
  changes: boolean
  /** The id of the tab in front. */
  active?: string
}

const MAX_RESTORED = 32

const keyOf = (endpointId: string, directory: string) =>
  `zarvo:folder-tabs:${endpointId}:${directory}`

export function saveTabs(endpointId: string, directory: string, tabs: SavedTabs): void {
  remember(keyOf(endpointId, directory), JSON.stringify(tabs))
}

export function savedTabs(endpointId: string, directory: string): SavedTabs {
  const { files, changes, active } = fieldsOf(read(keyOf(endpointId, directory)))
  const isHere = (file: unknown): file is string =>
    typeof file === 'string' && withinEntry(file, directory)
  return {
    files: Array.isArray(files) ? files.filter(isHere).slice(0, MAX_RESTORED) : [],
    changes: changes === true,
    ...(typeof active === 'string' && { active }),
  }
}

function read(key: string): unknown {
  try {
    return JSON.parse(remembered(key) ?? 'null')
  } catch {
    return undefined
  }
}
