/** Puts chosen files into a container, each as soon as it is read. */

import { MAX_CONTENT_FILE_BYTES } from '@zarvo/contracts/daemon'
import type { ContentResource } from '@zarvo/content-domain/resources'
import { errorMessage } from '@zarvo/modules/errors'
import { contentUpload, fileTitle } from '../../uploads/index.ts'
import { type NavigationState, newContentId } from '../state.ts'
import type { ContentReading, ContentWriting, NoteChanges } from '../surface.ts'

/** How much may be read and not be saved yet, so that a folder of films does not fill the memory. */
const MOST_WAITING = 4 * MAX_CONTENT_FILE_BYTES

/**
 * Files are read one after another while their saves run alongside. A file that cannot be read
 * does not stop the rest, and the answer is how many were saved.
 */
export function createUploading(
  { store, messages, translated, locale, error }: NavigationState,
  apply: ContentWriting['apply'],
  select: ContentReading['select'],
): NoteChanges['uploadChildren'] {
  return async function uploadChildren(
    files,
    container: ContentResource | undefined = store.parent,
  ) {
    if (!container) return 0
    const saving: Promise<string | undefined>[] = []
    const unread: { name: string; reason: string }[] = []
    let waiting = 0
    for (const file of files) {
      // `waiting` adds up sizes since the last full wait and does not shrink as single saves
      // finish. Four files of the largest size pass; the fifth waits for all saves so far, and
      // counting starts again at 0.
      if (waiting + file.size > MOST_WAITING) {
        await Promise.all(saving)
        waiting = 0
      }
      waiting += file.size
      const id = newContentId()
      try {
        const upload = await contentUpload(file, locale.value)
        const placed = { id, parentId: container.id, title: fileTitle(file) }
        const command = { type: 'create-file', ...placed, upload } as const
        // Gives the id only for a saved file, so the list can be filtered and counted below.
        saving.push(apply([command]).then((isSaved) => (isSaved ? id : undefined)))
      } catch (failure) {
        unread.push({ name: file.name, reason: translated(errorMessage(failure)) })
      }
    }
    const saved = (await Promise.all(saving)).filter((id) => id !== undefined)

    // The message names the first file with its reason and only counts the others: three failures
    // give that one and 2.
    const [first, ...others] = unread
    if (first) {
      error.value = messages().navigation.notUploaded(first.name, first.reason, others.length)
    }
    // Opens the file only when a single one was chosen and saved.
    const only = files.length === 1 && saved[0] ? store.resource(saved[0]) : undefined
    if (only) void select(only)
    return saved.length
  }
}
