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
  | { action: 'rename'; file: string; name: string }
  | { action: 'delete'; file: string }
  /** `data` is the whole file in base64. */
  | { action: 'upload'; directory: string; name: string; data: string }
)
