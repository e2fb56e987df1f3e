/** The most that one request or answer of the sync exchange carries. */
export const SYNC_LIMITS = {
  commitsPerAppend: 100,
  commitBytes: 4 * 1024 * 1024,
  appendBytes: 16 * 1024 * 1024,
  /** Expected revisions in one commit. */
  fencesPerCommit: 1000,
  /** One page of a store's log. */
  logCommits: 500,
  /** One page of a store's log, or of a policy's state. */
  logBytes: 8 * 1024 * 1024,
  /** One page of a policy's state. */
  stateResources: 500,
  /** One file, with room beyond the largest content. */
  blobBytes: 20 * 1024 * 1024,
  people: 2000,
} as const
