/** An opened folder, or this computer's environment of terminals and agents, and what happens there. */

import type { DaemonFolderSession } from './daemon-folder.ts'
import type { SourceRecoveryEntry } from './source-recovery.ts'

export interface WorkspaceTarget {
  workspace: DaemonFolderSession
  /** The path of the folder's root. */
  project: string
  /** Told of the environment, of which a computer has one. */
  environment?: true
}

/** What opening a folder or the environment answers. */
export interface WorkspaceOpened {
  workspace: DaemonFolderSession
}

/**
 * How far the service hears by itself of changes in a folder. With a `mode` it does not hear of all:
 * what is shown has to be read again each time.
 */
export interface FileWatching {
  state: 'ready'
  mode?: 'partial' | 'off'
}

/** An opened folder as the tools for its files see it. */
export interface SourceSession extends WorkspaceOpened {
  project: { root: string; name: string }
  fileWatching: FileWatching
  /** Writes that wait for the person. */
  sourceRecovery: SourceRecoveryEntry[]
  /** The folder's own working tree, called "home", and further ones. */
  checkouts: { id: string; name: string; archived: boolean }[]
}

export interface EnvironmentOpened extends WorkspaceOpened {
  project: string
  environment: true
  instanceId: string
}

/** The environment that a window attached before and wants again, and no other. */
export interface RuntimeReattach {
  instanceId: string
  generation: string
}

/** Changes in an open folder; without `files` anything under it may have changed. */
export interface FileChanges {
  project: string
  files: string[] | null
  tree?: boolean
  /** Why the folder cannot be followed any more. */
  error?: string
  /** Told when these changed, as the session has them. */
  fileWatching?: FileWatching
  sourceRecovery?: SourceRecoveryEntry[]
}

/** What the agents of a Desk are doing in a folder; the views of agents read a snapshot's fields. */
export type AgentActivityEvent =
  | { type: 'reset'; project: string }
  | ({ type: 'snapshot'; project: string; workId: string } & Record<string, unknown>)
