/**
 * The icons of files and folders, by their names. Those are a large table, which the window loads with
 * the first icon that it shows.
 */
import { defineAsyncComponent, h } from 'vue'

export { clientFileIcons } from './client-file-icons.ts'
export { fileIconData } from './file-icon-data.ts'
export { fileIconMatch, fileIconUrl, type FileIconEntry } from './file-icons.ts'

export const FileIcon = defineAsyncComponent({
  loader: () => import('./FileIcon.vue'),
  // Keeps the place, so that names beside it don't move.
  loadingComponent: () => h('span', { class: 'editor-icon' }),
  delay: 0,
})
