/**
 * The folders that clients have open, each with a process of its own, and this computer's environment.
 */

import { randomUUID } from 'node:crypto'
import { isAbsolute } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import { Refusal } from '@zarvo/basics/refusal'
import { MINUTE } from '@zarvo/basics/time'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import type { Context } from '../base/context.ts'
import type { FolderCall, StartModule } from '../base/host-module.ts'
import { environmentId, openState } from '../base/state.ts'
import { within } from '../base/within.ts'
import { folderAt } from '../files/index.ts'
import type { FolderAnswer, FolderAnswers } from '../folder-worker/index.ts'
import { findGit } from '../git/index.ts'
import { openLaunch } from '../launch/index.ts'
import { OpenFolder } from './open-folder.ts'

/** A window that is loaded anew comes back within moments. */
const KEPT_OPEN = MINUTE
/** Shorter than what windows wait for an answer. */
const SWITCH_PATIENCE = 100_000

export function foldersModule(context: Context): StartModule {
  return (listeners) => {
    const { system } = context
    const launch = context.use(openLaunch)
    const folders = new Map<string, OpenFolder>()
    const leaving = new Map<OpenFolder, NodeJS.Timeout>()
    let writes = 0

    const environment: WorkspaceTarget = {
      workspace: {
        // The same directory may be open as a folder too, which has nothing to do with this.
        daemonFolderId: digestOf(`environment:${environmentId(context.use(openState))}`),
        // What runs in it ends with the host.
        generation: randomUUID(),
      },
      project: launch.places.environment,
      environment: true,
    }

    /** Leaves a folder some time after the last client has. */
    function mind(folder: OpenFolder) {
      clearTimeout(leaving.get(folder))
      leaving.delete(folder)
      if (folder.clients.size > 0) return
      const leave = () => {
        leaving.delete(folder)
        folders.delete(folder.id)
        void folder.close()
      }
      leaving.set(folder, setTimeout(leave, KEPT_OPEN))
    }

    async function open(path: string): Promise<WorkspaceTarget> {
      const root = await realFolder(path)
      const id = digestOf(root)
      const folder = folders.get(id) ?? new OpenFolder(root, system, listeners)
      folders.set(id, folder)
      folder.opened += 1
      mind(folder)
      return folder.target()
    }

    function folderOf({ target }: FolderCall): OpenFolder {
      const folder = folders.get(target.workspace.daemonFolderId)
      if (folder) return folder
      throw new Refusal('Connect an authorized folder before using source tools.')
    }

    const ask = <Method extends keyof FolderAnswers>(method: Method, call: FolderCall) =>
      folderOf(call).ask(method, call)
    async function askGit<Method extends keyof FolderAnswers>(
      method: Method,
      call: FolderCall,
    ): Promise<FolderAnswer<Method>> {
      return folderOf(call).ask(method, call, await findGit(launch))
    }

    /** The host is not replaced while files are being written. */
    async function writing<Result>(work: Promise<Result>): Promise<Result> {
      writes += 1
      try {
        return await work
      } finally {
        writes -= 1
      }
    }

    return {
      runtimes: { open, environment: async () => environment },
      handlers: {
        session: (call) => folderOf(call).session(),
        listDirectory: (call) => ask('listDirectory', call),
        readProjectFile: (call) => ask('readProjectFile', call),
        saveProjectFile: (call) => writing(ask('saveProjectFile', call)),
        mutateProjectFile: (call) => writing(ask('mutateProjectFile', call)),
        projectFileHistory: (call) => ask('projectFileHistory', call),
        sourceRecovery: (call) => ask('sourceRecovery', call),
        async retrySourceRecovery(call) {
          await writing(ask('retrySourceRecovery', call))
          return folderOf(call).session()
        },
        workCheckout: (call) => askGit('workCheckout', call),
        gitBranches: (call) => askGit('gitBranches', call),
        async switchBranch(call) {
          const folder = folderOf(call)
          let asker: string | undefined = call.client
          const switched = writing(askGit('switchBranch', call)).then((generation) =>
            folder.move(generation, asker),
          )
          if (await within(SWITCH_PATIENCE, switched)) return folder.session()
          // The window is told like all others once it has the files of the other branch.
          asker = undefined
          throw new Refusal('There are many files to change. The folder follows when it is done.')
        },
        async resolveSourceRecovery(call) {
          await writing(ask('resolveSourceRecovery', call))
          return folderOf(call).session()
        },
      },
      activity: () => ({ operations: writes }),
      attached(client, { workspace }) {
        const folder = folders.get(workspace.daemonFolderId)
        folder?.clients.add(client)
        if (folder) mind(folder)
      },
      released(client, folderId) {
        for (const folder of folders.values()) {
          if (folderId !== undefined && folder.id !== folderId) continue
          if (folder.clients.delete(client)) mind(folder)
        }
      },
      async close() {
        for (const timer of leaving.values()) clearTimeout(timer)
        await Promise.all([...folders.values()].map((folder) => folder.close()))
      },
    }
  }
}

/** The path that leads to a folder without links, under which it is the same for everyone. */
async function realFolder(path: string): Promise<string> {
  if (!isAbsolute(path)) throw new Refusal('Choose a folder by its full path.')
  const root = await folderAt(path)
  if (root === undefined) throw new Refusal(`There is no folder at “${path}”.`)
  return root
}
