/** What the editors of documents and of titles have in common. */
import {
  COLLABORATION_TAG,
  HISTORIC_TAG,
  type PasteCommandType,
  type UpdateListenerPayload,
} from 'lexical'

/**
 * The name that every editor of the application goes by. The framework pastes what was copied whole,
 * mentions and all, only between editors of the same name.
 */
export const EDITOR_NAME = 'zarvo'

/** Changes that follow one another faster than this are undone together. In milliseconds. */
export const UNDO_PAUSE = 300

/** Some browsers paste through an input event. */
export function pastedData(event: PasteCommandType): DataTransfer | null {
  if (event instanceof ClipboardEvent) return event.clipboardData
  return event instanceof InputEvent ? event.dataTransfer : null
}

/** Whether text was written here and now: neither by somebody else nor by undoing. */
export function isWritten({ dirtyLeaves, tags }: UpdateListenerPayload): boolean {
  return dirtyLeaves.size > 0 && !tags.has(HISTORIC_TAG) && !tags.has(COLLABORATION_TAG)
}
