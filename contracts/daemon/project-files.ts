/** The files of a folder that is open in the window, as the service lists and changes them. */

export interface ProjectEntry {
  /** The whole path. */
  file: string
  /** What the folder's tree shows. */
  name: string
  kind: 'file' | 'directory' | 'symlink'
}

/** A change that the person asks for in the folder's tree. `project` is the open folder's path. */
export type ProjectFileMutation = { project: string } & (
  | { action: 'create'; directory: string; name: string; kind: 'file' | 'directory' }
  /** `directory` is the folder that the entry moves to, unless it stays in its own. */
  | { action: 'rename'; file: string; name: string; directory?: string }
  | { action: 'delete'; file: string }
  /** `data` is the whole file in base64. */
  | { action: 'upload'; directory: string; name: string; data: string }
)

/** The largest file whose text or picture is read or saved whole, in bytes. */
export const MAX_PROJECT_FILE_BYTES = 16 * 1024 * 1024

/** A file as it lay on disk. What is neither text nor an image, or too large, has a revision alone. */
export interface ProjectFile {
  file: string
  /** Names exactly this content. */
  revision: string
  source?: string
  image?: { dataUrl: string; bytes: number }
}

/**
 * What was typed into a file, with the text that it began from and that one's revision: the file may
 * have changed since, and then keeps both changes.
 */
export interface ProjectFileSave {
  file: string
  revision: string
  source: string
  baseSource: string
  operationId: string
}

/** A text that was retained for a file and is not open for recovery any more. */
export interface ProjectFileVersion {
  id: string
  savedAt: string
  source: string
}
