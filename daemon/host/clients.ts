/**
 * The clients that are connected to the host: each has one stream on which it hears what happens,
 * and the folders that it has attached. What a client started goes on when it leaves.
 */

import type { ServerResponse } from 'node:http'
import { jsonObject } from '@zarvo/basics/json'
import type { Log } from '@zarvo/basics/log'
import { Refusal } from '@zarvo/basics/refusal'
import {
  assertFolderSession,
  type DaemonFolderSession,
  isDaemonFolderSession,
} from '@zarvo/contracts/daemon/daemon-folder'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import type { Audience, HostLine } from '../base/host-module.ts'
import { checked } from '../base/refusal.ts'
import type { Modules } from './modules.ts'

/** Keeps systems between the two from closing a silent stream, in milliseconds. */
const SIGN_OF_LIFE = 20_000

/** Clients give up on a stream whose line grows longer. */
const MAX_LINE = 1_000_000

/** A client that leaves more than this unread is asleep; it attaches anew when it wakes. */
const MOST_UNREAD = 32 * 1024 * 1024

/** Stands for what a client has not attached; its session equals no other. */
const NOTHING: WorkspaceTarget = { workspace: { daemonFolderId: '', generation: '' }, project: '' }

export class Clients {
  readonly #streams = new Map<string, ServerResponse>()
  /** By client, then by folder. */
  readonly #attached = new Map<string, Map<string, WorkspaceTarget>>()
  readonly #modules: Pick<Modules, 'attached' | 'released'>
  readonly #log: Log

  constructor(modules: Pick<Modules, 'attached' | 'released'>, log: Log) {
    this.#modules = modules
    this.#log = log
  }

  get count(): number {
    return this.#streams.size
  }

  /** Opens the one stream of a client. A second one ends the first. */
  connect(client: string, stream: ServerResponse): void {
    this.detach(client)
    this.#streams.set(client, stream)
    stream.writeHead(200, { 'Content-Type': 'application/x-ndjson', 'Cache-Control': 'no-store' })
    stream.write(lineText({ type: 'ready' }))
    const alive = setInterval(() => {
      // One that was ended stays open until its client has read the rest, which may take long.
      if (!stream.writableEnded) stream.write('\n')
    }, SIGN_OF_LIFE)
    stream.on('close', () => {
      clearInterval(alive)
      if (this.#streams.get(client) === stream) this.detach(client)
    })
  }

  detach(client: string): void {
    const stream = this.#streams.get(client)
    this.#streams.delete(client)
    this.#attached.delete(client)
    if (!stream) return
    stream.end()
    this.#modules.released(client)
  }

  detachAll(): void {
    for (const client of this.#streams.keys()) this.detach(client)
  }

  /** Refuses a client that has left meanwhile: nobody would ever release what it attached. */
  attach(client: string, target: WorkspaceTarget): void {
    if (!this.#streams.has(client)) throw new Refusal('This client is not connected any more.')
    const folders = this.#attached.get(client) ?? new Map<string, WorkspaceTarget>()
    const isNew = !folders.has(target.workspace.daemonFolderId)
    this.#attached.set(client, folders.set(target.workspace.daemonFolderId, target))
    if (isNew) this.#modules.attached(client, target)
  }

  release(client: string, folderId: string): void {
    if (this.#attached.get(client)?.delete(folderId)) this.#modules.released(client, folderId)
  }

  /** What a client has attached under this session; refuses one that is not the live one. */
  target(client: string, session: unknown): WorkspaceTarget {
    const id = isDaemonFolderSession(session) ? session.daemonFolderId : ''
    const target = this.#attached.get(client)?.get(id) ?? NOTHING
    checked((given) => assertFolderSession(target.workspace, given), session)
    return target
  }

  /** A folder has a new session: everyone who has it attached goes on with that one. */
  moved(workspace: DaemonFolderSession, asker?: string): void {
    for (const [client, folders] of this.#attached) {
      const target = folders.get(workspace.daemonFolderId)
      if (!target) continue
      folders.set(workspace.daemonFolderId, { ...target, workspace })
      // The client that asked for the change reads the new session in its answer.
      if (client === asker) continue
      this.tell({ type: 'workspace', workspace }, { client })
      const changes = { project: target.project, files: null, tree: true }
      this.tell({ type: 'files', changes }, { client })
    }
  }

  tell(line: HostLine, { client, folderId }: Audience = {}): void {
    const text = lineText(line)
    if (text.length > MAX_LINE) {
      // It would cost every client its stream, again and again.
      return this.#log.fault(new Error(`A line is too long to be told: ${line.type}.`))
    }
    for (const [name, stream] of this.#streams) {
      const hears =
        (client === undefined || name === client) &&
        (folderId === undefined || this.#attached.get(name)?.has(folderId))
      if (!hears) continue
      stream.write(text)
      if (stream.writableLength > MOST_UNREAD) stream.destroy()
    }
  }
}

function lineText(line: HostLine): string {
  const text = `${JSON.stringify(line)}\n`
  if (text.length <= MAX_LINE || line.type !== 'files' || !jsonObject(line.changes)) return text
  // Without a list, anything in the folder may have changed.
  return `${JSON.stringify({ ...line, changes: { ...line.changes, files: null } })}\n`
}
