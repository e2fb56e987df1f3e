export { default as FileIcon } from './FileIcon.vue'
export { clientFileIcons, fileIconMatch, fileIconUrl, type FileIconEntry } from './file-icons.ts'
