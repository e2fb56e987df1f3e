/**
 * Writes to an open folder that could not be finished. The local service retains them with the
 * versions that they touch, until they are exported or the person has settled the conflict.
 */

export interface SourceRecoveryEntry {
  id: string
  state: 'pending' | 'conflict' | 'exported' | 'resolved'
  /** A short text that names the retained operation. */
  method: string
  files: string[]
  error?: string
  /** Present on a conflict; its resolution must name it. */
  conflictId?: string
}

/** The texts of a file by its path; a version that lacks the file has none for it. */
type VersionTexts = Record<string, string | null>

export interface SourceRecoveryReview {
  id: string
  conflictId?: string
  files: string[]
  baseline: VersionTexts
  accepted: VersionTexts
  disk: VersionTexts
  /** Why a file could not be read from disk, by its path. */
  diskErrors?: Record<string, string>
}

export interface SourceRecoveryResolution {
  /** Stays the same over every retry. */
  operationId: string
  id: string
  conflictId: string
  choice: 'accepted' | 'disk'
}
