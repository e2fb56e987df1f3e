import type { LocaleInput } from '@zarvo/ui/messages'
import { contentMessages } from '../messages/index.ts'

/** What can be made in a Desk or a folder, for its menu. */
export function docsActions(locale: LocaleInput) {
  const { newFolder, newPage, newFile, newWebLink, upload } = contentMessages(locale).tree
  return [
    { id: 'folder', label: newFolder, icon: 'folder-plus' },
    { id: 'page', label: newPage, icon: 'file-text' },
    { id: 'file', label: newFile, icon: 'file-plus' },
    { id: 'web-link', label: newWebLink, icon: 'world' },
    { id: 'upload', label: upload, icon: 'upload' },
  ]
}
