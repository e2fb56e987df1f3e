export { default as FileIcon } from './FileIcon.vue'
export { fileIconData } from './file-icon-data.ts'
export { clientFileIcons, fileIconMatch, fileIconUrl, type FileIconEntry } from './file-icons.ts'
