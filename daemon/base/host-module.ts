/**
 * Where the host meets the modules that do its work. A module registers what it answers, says what
 * runs in it, and hears which clients come and go; none of them knows the host.
 */

import type { TerminalMethod } from '@zarvo/contracts/daemon/bridge'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import type {
  ServiceMethod,
  WorkspaceAnswer,
  WorkspaceMethod,
} from '@zarvo/contracts/daemon/workspace-calls'
import type { WorkspaceTarget } from '@zarvo/contracts/daemon/workspace-events'
import type { ChannelMethods } from './channel-method.ts'
import type { MayClose } from './closable.ts'

/** What a restart of the host would end. */
export interface Activity {
  /** Running terminals and agents. */
  terminals: number
  /** Applications and browsers that are connected. */
  clients: number
  /** Writing runs, plugin processes and file writes under way. */
  operations: number
}

/** One request of a client. It goes on when the client leaves, unless it minds the signal. */
export interface Call {
  client: string
  argument: unknown
  /** Aborts when the client closes the request. */
  signal: AbortSignal
}

/** A request about a folder or the environment that the client has open. */
export interface FolderCall extends Call {
  target: WorkspaceTarget
}

/** What a module answers, by the names of `WORKSPACE_CALLS` and of the terminals' commands. */
export type Handlers = {
  [Method in WorkspaceMethod]?: (
    call: Method extends ServiceMethod ? Call : FolderCall,
  ) => WorkspaceAnswer<Method> | Promise<WorkspaceAnswer<Method>>
} & { [Method in TerminalMethod]?: (call: FolderCall) => unknown }

/** One line of a client's event stream, told apart by `type`. */
export type HostLine = { type: string } & Record<string, unknown>

/** Who hears a line: one client, everyone attached to a folder, or all clients. */
export interface Audience {
  client?: string
  folderId?: string
}

/** How a module reaches the clients. */
export interface Listeners {
  tell(line: HostLine, audience?: Audience): void
  /**
   * A folder's session changed. Everyone who has it attached goes on with the new one; the client
   * that asked for the change, if one did, learns it from its answer.
   */
  moved(workspace: DaemonFolderSession, asker?: string): void
}

/** Opens folders and the environment, and keeps what runs in them. */
export interface Runtimes {
  open(path: string): Promise<WorkspaceTarget>
  environment(): Promise<WorkspaceTarget>
}

/**
 * A part of the service that lives in the host. `close` ends what runs in it; all modules together
 * have a few seconds for that.
 */
export interface HostModule extends MayClose<void | Promise<void>> {
  handlers?: Handlers
  /** What it answers to the person's other devices. */
  channel?: ChannelMethods
  /** Takes what all modules answer to other devices, and lets those ask. */
  serveDevices?(methods: ChannelMethods): void
  runtimes?: Runtimes
  activity?(): Partial<Activity>
  /** The client has a folder or the environment open from now on. */
  attached?(client: string, target: WorkspaceTarget): void
  /** The client has released one folder, or left and with that released all. */
  released?(client: string, folderId?: string): void
}

/** Makes a module when the host starts. */
export type StartModule = (listeners: Listeners) => HostModule | Promise<HostModule>
