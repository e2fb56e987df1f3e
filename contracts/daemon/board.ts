/** Dragging a file of a folder onto a board. */

import { relativeEntry } from './entry-paths.ts'

/** The type under which the drag carries the JSON of a `BoardFileDrag`. */
export const BOARD_FILE_DRAG = 'application/x-zarvo-board-file'

export interface BoardFileDrag {
  /** The root folder that the file belongs to. */
  project: string
  file: string
}

/** The dragged file's path within a project, when it belongs to that project and lies inside it. */
export function draggedProjectFilePath(
  drag: BoardFileDrag | null | undefined,
  project: string,
): string | null {
  if (drag?.project !== project) return null
  const path = relativeEntry(drag.file, project)
  const parts = path?.split('/') ?? []
  return parts.some((part) => ['', '.', '..'].includes(part)) ? null : path
}
