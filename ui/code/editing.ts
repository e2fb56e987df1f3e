/** What every editor of a text file takes, whichever way it shows the text. */
import type { Awareness } from 'y-protocols/awareness'
import type { Text, UndoManager } from 'yjs'

/** A place to put the caret, both counted from 1. A new record asks again for the same place. */
export interface CodeLocation {
  line: number
  column: number
  token?: unknown
}

/** A text that several people and windows edit at once. */
export interface CodeCollaboration {
  text: Text
  /** Who else is there: each client's `user` and `cursor`. */
  awareness: Awareness
  undoManager: UndoManager
}
