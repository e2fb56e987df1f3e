/** One open folder as the host knows it: who has it open, and the process that works on it. */

import { basename, join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import type { SourceSession, WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import { type Child, ChildEnded, startChild } from '../base/child.ts'
import type { System } from '../base/context.ts'
import type { FolderCall, Listeners } from '../base/host-module.ts'
import type {
  FolderAnswer,
  FolderAnswers,
  FolderNews,
  FolderState,
} from '../folder-worker/index.ts'

interface Running {
  child: Child
  /** Kept up to date by what the process tells. */
  state: FolderState
}

export class OpenFolder {
  readonly root: string
  readonly id: string
  /** Who has it open. */
  readonly clients = new Set<string>()
  /** How often it was opened: a window that opens it again has forgotten what was typed before. */
  opened = 0
  readonly #program: string
  readonly #tell: Listeners['tell']
  #running: Promise<Running> | undefined
  #child: Child | undefined

  constructor(root: string, { programs }: System, tell: Listeners['tell']) {
    this.root = root
    this.id = digestOf(root)
    this.#program = join(programs, 'source-worker.js')
    this.#tell = tell
  }

  async target(): Promise<WorkspaceTarget> {
    const { state } = await this.#run()
    const workspace = { daemonFolderId: this.id, generation: state.generation }
    return { workspace, project: this.root }
  }

  /** Everything else that a window asks may wait behind this, so it needs no disk. */
  async session(): Promise<SourceSession> {
    const { generation, ...state } = (await this.#run()).state
    const name = basename(this.root) || this.root
    return {
      workspace: { daemonFolderId: this.id, generation },
      project: { root: this.root, name },
      checkouts: [{ id: 'home', name, archived: false }],
      ...state,
    }
  }

  async ask<Method extends keyof FolderAnswers>(
    method: Method,
    { argument, client }: Pick<FolderCall, 'argument' | 'client'>,
  ): Promise<FolderAnswer<Method>> {
    const typist = `${client} ${this.opened}`
    const attempt = async () => (await this.#run()).child.ask({ method, argument, typist })
    const answer = attempt().catch((failure: unknown) => {
      // All others can be asked twice: a save is known by its id.
      if (failure instanceof ChildEnded && method !== 'mutateProjectFile') return attempt()
      throw failure
    })
    return answer as Promise<FolderAnswer<Method>>
  }

  /** Ends the process once everything that writes in it has ended. */
  async close(): Promise<void> {
    const child = this.#child
    this.#child = undefined
    this.#running = undefined
    child?.letGo()
    await child?.ended
  }

  /** A process that has ended is started anew for whoever asks next. */
  #run(): Promise<Running> {
    this.#running ??= this.#start()
    return this.#running
  }

  async #start(): Promise<Running> {
    let state: FolderState | undefined
    const child = startChild(this.#program, [this.root], (news) => {
      const changes = news as FolderNews
      const { fileWatching, sourceRecovery } = changes
      if (state && fileWatching) state.fileWatching = fileWatching
      if (state && sourceRecovery) state.sourceRecovery = sourceRecovery
      this.#tellWindows(changes)
    })
    this.#child = child
    void child.ended.then(() => {
      if (this.#child !== child) return
      this.#running = undefined
      // What changed meanwhile, nobody has seen.
      this.#tellWindows({ files: null, tree: true })
    })
    try {
      state = (await child.ask({ method: 'state' })) as FolderState
    } catch (failure) {
      child.letGo()
      throw failure
    }
    return { child, state }
  }

  #tellWindows(changes: FolderNews): void {
    const line = { type: 'files', changes: { project: this.root, ...changes } }
    this.#tell(line, { folderId: this.id })
  }
}
