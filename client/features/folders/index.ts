/** A folder of this computer as a tab of the window. */
import { defineAsyncComponent } from 'vue'

export const FolderWorkspace = defineAsyncComponent(() => import('./FolderWorkspace.vue'))
export { nameOf as folderName } from './paths.ts'
