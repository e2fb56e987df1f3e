/** What Git says of an open folder: its branches, and how its files differ from what was committed. */

export const CHECKOUT_COMPARISONS = ['all', 'committed', 'staged', 'unstaged'] as const
export type CheckoutComparison = (typeof CHECKOUT_COMPARISONS)[number]

export interface ChangedFile {
  /** Relative to its repository, as `previousPath` is, from which it was renamed. */
  path: string
  previousPath?: string
  /** As `git status --porcelain` writes it; the other one is about the comparison alone. */
  status: string
  comparisonStatus?: string
  additions?: number
  deletions?: number
  binary?: true
}

export interface RepositoryChanges {
  repository: {
    /** Relative to the checkout's root, and empty for the repository that lies there. */
    path: string
    /** What it is compared with. */
    base: string
    /** The folder in it that alone is compared. */
    scope?: string
  }
  /** Absent while no branch is checked out. */
  branch?: string
  /** Why it could not be compared, or not whole. */
  error?: string
  files: ChangedFile[]
}

export interface CheckoutChanges {
  checkout: { repositoryRoot: string }
  repositories: RepositoryChanges[]
}

/** `id` names a checkout of the session; without one, the folder's own is meant. */
export type CheckoutRequest = { id?: string; mode: CheckoutComparison } & (
  | { action: 'changes' }
  | { action: 'diff'; repository: string; file: string }
)

export interface CheckoutAnswer {
  /** The folder lies in no repository and holds none. */
  notGit?: true
  changes?: CheckoutChanges
  /** The changes of one file as a unified diff. */
  diff?: string
}

export interface GitBranches {
  branches: { name: string; current: boolean }[]
}
