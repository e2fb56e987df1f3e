/** One open folder as the host knows it: who has it open, and the process that works on it. */

import { basename, join } from 'node:path'
import { digestOf } from '@zarvo/basics/node/digest'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import type { SourceSession, WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import { type Child, ChildEnded, startChild } from '../base/child.ts'
import type { System } from '../base/context.ts'
import type { FolderCall, Listeners } from '../base/host-module.ts'
import type {
  FolderAnswer,
  FolderAnswers,
  FolderNews,
  FolderQuestion,
  FolderState,
} from '../folder-worker/index.ts'
import type { GitProgram } from '../git/index.ts'

/** What may have been done although the answer was lost. All else can be asked again. */
const ONCE = new Set<keyof FolderAnswers>(['mutateProjectFile', 'switchBranch'])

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
  readonly #listeners: Listeners
  /** Under which the windows have it open. */
  #generation: string | undefined
  #running: Promise<Running> | undefined
  #child: Child | undefined

  constructor(root: string, { programs }: System, listeners: Listeners) {
    this.root = root
    this.id = digestOf(root)
    this.#program = join(programs, 'source-worker.js')
    this.#listeners = listeners
  }

  async target(): Promise<WorkspaceTarget> {
    const { state } = await this.#run()
    return { workspace: this.#workspace(state), project: this.root }
  }

  /** Everything else that a window asks may wait behind this, so it needs no disk. */
  async session(): Promise<SourceSession> {
    const { state } = await this.#run()
    const name = basename(this.root) || this.root
    return {
      workspace: this.#workspace(state),
      project: { root: this.root, name },
      fileWatching: state.fileWatching,
      sourceRecovery: state.sourceRecovery,
      checkouts: [{ id: 'home', name, archived: false }],
    }
  }

  async ask<Method extends keyof FolderAnswers>(
    method: Method,
    { argument, client }: Pick<FolderCall, 'argument' | 'client'>,
    git?: GitProgram,
  ): Promise<FolderAnswer<Method>> {
    const asker = { typist: `${client} ${this.opened}`, ...(git && { git }) }
    const question: FolderQuestion = { method, argument, asker }
    const attempt = async () => (await this.#run()).child.ask(question)
    const answer = attempt().catch((failure: unknown) => {
      if (failure instanceof ChildEnded && !ONCE.has(method)) return attempt()
      throw failure
    })
    return answer as Promise<FolderAnswer<Method>>
  }

  /** All windows go on under a new generation; the client that asked for it reads it in its answer. */
  async move(generation: string, asker?: string): Promise<void> {
    const { state } = await this.#run()
    state.generation = generation
    this.#generation = generation
    this.#listeners.moved(this.#workspace(state), asker)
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
      state = (await child.ask({
        method: 'state',
        argument: null,
        asker: { typist: '' },
      } satisfies FolderQuestion)) as FolderState
    } catch (failure) {
      child.letGo()
      throw failure
    }
    // The process before may have ended while it changed to another branch.
    const isOther = this.#generation !== undefined && this.#generation !== state.generation
    if (isOther) this.#listeners.moved(this.#workspace(state))
    this.#generation = state.generation
    return { child, state }
  }

  #workspace({ generation }: FolderState): DaemonFolderSession {
    return { daemonFolderId: this.id, generation }
  }

  #tellWindows(changes: FolderNews): void {
    const line = { type: 'files', changes: { project: this.root, ...changes } }
    this.#listeners.tell(line, { folderId: this.id })
  }
}
