/** The folder of this computer that is open in a tab. The window opens it again at its next start. */
import { type EnvironmentNavigation, useEnvironmentsStore } from '@zarvo/features/environments'
import { remember, remembered } from '@zarvo/modules/device-memory'
import { shallowReactive, watch } from 'vue'
import type { Regions } from './regions.ts'

const FOLDER_KEY = 'zarvo:folder-tab'

export function createFolder(environments: EnvironmentNavigation, regions: Regions) {
  const store = useEnvironmentsStore()
  /** What is typed in the open folder is saved before it goes; the person may want to stay. */
  const leave = async () => (await regions.folder?.leave()) ?? true

  const state = shallowReactive({
    directory: remembered(FOLDER_KEY),
    /** Goes up with each folder that is opened; the path of one may still become its real one. */
    visit: 0,

    async open(directory: string): Promise<void> {
      if (directory !== state.directory) {
        if (!(await leave())) return
        environments.closeFolder()
        state.directory = directory
        state.visit += 1
      }
      regions.workspace?.showFolder()
    },
    /**
     * Opens the folder for who needs it before its tab has shown, which does so otherwise. Answers
     * whether it is open now.
     */
    async reach(): Promise<boolean> {
      if (state.directory === undefined || !store.canOpenRuntime) return false
      const session = await environments.openFolder(state.directory).catch(() => undefined)
      if (!session) return false
      store.observedSource()
      store.sourceSession = session
      return true
    },
    async close(): Promise<void> {
      if (!(await leave())) return
      regions.workspace?.closeFolder()
      environments.closeFolder()
      state.directory = undefined
    },
  })

  watch(
    () => store.folder,
    (folder) => {
      if (folder !== undefined) state.directory = folder
    },
    { flush: 'sync' },
  )
  watch(
    () => state.directory,
    (directory) => remember(FOLDER_KEY, directory),
  )
  return state
}
