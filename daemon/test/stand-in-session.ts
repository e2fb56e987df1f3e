import type { SourceSession, WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'

/** What a folder's tools are told of a folder that is not really there. */
export function standInSession({ workspace, project }: WorkspaceTarget): SourceSession {
  return {
    workspace,
    project: { root: project, name: 'A folder' },
    fileWatching: { state: 'ready' },
    sourceRecovery: [],
    checkouts: [],
  }
}
