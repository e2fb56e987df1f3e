export { type FileIconEntry, fileIconUrl } from './entry-icons.ts'
export { default as FileIcon } from './FileIcon.vue'
export { fileIconData } from './file-icon-data.ts'
export { clientFileIcons, fileIconMatch } from './file-icons.ts'
