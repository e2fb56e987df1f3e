/** The tabs in which the files of a folder are open, and which come back with the folder. */
import { createDock, type DockPlace } from '@zarvo/ui/dock'
import { useEnvironmentsStore } from '../environments/index.ts'
import { nameOf } from './paths.ts'
import { savedTabs, saveTabs } from './saved-tabs.ts'

/** What a tab shows: a file, or without one the folder's Git changes. */
export interface FileTab {
  file?: string
}

const MINIMUM = { width: 180, height: 100 }
const CHANGES = 'changes'
export const tabOf = (file: string): string => `file:${file}`

export function useFileTabs() {
  const dock = createDock<FileTab>()
  const store = useEnvironmentsStore()
  /** The folder whose tabs these are. */
  let folder: string | undefined

  const files = () =>
    dock.groups.flatMap(({ tabs }) => tabs.flatMap((id) => dock.tabs.get(id)?.content.file ?? []))
  const endpointId = () => store.local?.endpointId ?? ''

  function add(file: string, place?: DockPlace): void {
    const id = tabOf(file)
    if (dock.tabs.has(id)) dock.activate(id)
    else dock.add({ id, title: nameOf(file), content: { file }, minimum: MINIMUM }, place)
  }

  function save(): void {
    if (folder === undefined) return
    const changes = dock.tabs.has(CHANGES)
    saveTabs(endpointId(), folder, { files: files(), changes, active: dock.active })
  }

  function addChanges(): void {
    if (dock.tabs.has(CHANGES)) dock.activate(CHANGES)
    else dock.add({ id: CHANGES, title: '', content: {}, minimum: MINIMUM })
  }

  return {
    dock,
    save,
    /** The files of a folder that is open now, with the tabs of its last time unless they are here. */
    restore(root: string): string[] {
      if (folder !== root) {
        const saved = savedTabs(endpointId(), root)
        folder = root
        dock.clear()
        for (const file of saved.files) add(file)
        if (saved.changes) addChanges()
        if (saved.active !== undefined) dock.activate(saved.active)
      }
      return files()
    },
    show(file: string): void {
      add(file)
      save()
    },
    hasChanges: () => dock.tabs.has(CHANGES),
    /** Brings the changes to the front, and takes them away once they are there. */
    toggleChanges(): void {
      if (dock.active === CHANGES) dock.close(CHANGES)
      else addChanges()
      save()
    },
    rename(before: string, after: string): void {
      const id = tabOf(before)
      const group = dock.groupOf(id)
      if (!group) return
      const { active } = dock
      add(after, { group: group.id, before: id })
      dock.close(id)
      if (active !== undefined && active !== id) dock.activate(active)
      save()
    },
    close(ids: readonly string[]): void {
      for (const id of ids) dock.close(id)
      save()
    },
  }
}
