/**
 * What the page asks of the local service's host, one entry a call. Both bridges, the shell's
 * channels and the client of the host are made from this table, so a new call is an entry here and a
 * handler of the same name in a module of the host.
 */

import type { AccountAnswer, AccountCommand } from './account.ts'
import type { AgentBrowserCommand } from './agent-browser-commands.ts'
import type { AgentBrowserResults } from './agent-browsers.ts'
import type { BackupCommand } from './backup-command.ts'
import type { CheckoutAnswer, CheckoutRequest, GitBranches } from './checkouts.ts'
import type { CalendarSyncAnswer, CalendarSyncCommand } from './content/calendar-sync.ts'
import type { FileChannelCalls } from './content/file-channel.ts'
import type { ImportAnswers, ImportCommand } from './content/imports.ts'
import type { ServiceResult } from './execution-cause.ts'
import type {
  ProjectEntry,
  ProjectFile,
  ProjectFileMutation,
  ProjectFileSave,
  ProjectFileVersion,
} from './project-files.ts'
import type { SourceRecoveryResolution, SourceRecoveryReview } from './source-recovery.ts'
import type { VaultAnswer, VaultCommand } from './vault.ts'
import type { EnvironmentOpened, RuntimeReattach, SourceSession } from './workspace-events.ts'

export type Answer<Value = unknown> = Promise<ServiceResult<Value>>

/** One argument, one answer. What is not typed is between the feature that asks and the service. */
type Ask<Argument = unknown, Value = unknown> = (argument: Argument) => Answer<Value>

/** The client of the calls gives the operation an id unless the page already has one. */
type Identified<Argument extends { operationId: string }> = Omit<Argument, 'operationId'> &
  Partial<Pick<Argument, 'operationId'>>

/** Asks for one thing of several, each with an answer of its own. */
type Commands<
  Command extends { type: string },
  Answers extends Record<Command['type'], unknown>,
> = <Given extends Command>(command: Given) => Answer<Answers[Given['type']]>

type FileChannel = <Method extends keyof FileChannelCalls>(request: {
  method: Method
  params: FileChannelCalls[Method]['params']
}) => Answer<FileChannelCalls[Method]['answer']>

interface Traits {
  /** Opens a folder session, and is therefore sent without one. */
  opens?: true
  /** Is about the execution environment, and not about the folder opened for source tools. */
  environment?: true
  /** Carries an operation id, so that a repeated request is done only once. */
  identified?: true
  /** Changes files of its folder, and waits for the changes that were asked for before it. */
  writes?: true
}

/** How a call travels; `Page` is the function that a page calls, and exists as a type only. */
export interface WorkspaceCall<Page = unknown> extends Traits {
  /** The message channel from the page to the shell. */
  channel: string
  /** Where the host answers what is the person's; all other calls are about an opened folder. */
  route?: string
  page?: Page
}

function call<Page>(channel: string, traits?: Traits): WorkspaceCall<Page> {
  return { channel, ...traits }
}

/** A service of the person, with no folder and no session. */
function service<Page>(channel: string, route: string): WorkspaceCall<Page> & { route: string } {
  return { channel, route }
}

export const WORKSPACE_CALLS = {
  /** A process that a plugin runs. */
  pluginProcess: call<Ask>('zarvo:plugin:process'),
  /** Restarts into the pending update that the person reviewed, given the instance that it ends. */
  restartWorkspace: call<Ask<string, SourceSession | null>>('zarvo:workspace:restart', {
    opens: true,
  }),
  /** What Git says of the folder: which files changed, and how one of them differs. */
  workCheckout: call<Ask<CheckoutRequest, CheckoutAnswer>>('zarvo:work:checkout'),
  sourceRecovery: call<Ask<string, SourceRecoveryReview>>('zarvo:source:recovery'),
  retrySourceRecovery: call<Ask<string, SourceSession>>('zarvo:source:retry-recovery', {
    writes: true,
  }),
  resolveSourceRecovery: call<Ask<SourceRecoveryResolution, SourceSession>>(
    'zarvo:source:resolve-recovery',
    { writes: true },
  ),
  gitBranches: call<() => Answer<GitBranches>>('zarvo:git:branches'),
  /** Answers the folder's new session. */
  switchBranch: call<Ask<{ branch: string }, SourceSession>>('zarvo:git:switch-branch'),
  workAgent: call<Ask>('zarvo:work:agent', { environment: true }),
  agentConnections: service<Ask>('zarvo:agent:connections', '/connections'),
  vault: service<Ask<VaultCommand, VaultAnswer>>('zarvo:vault', '/vault'),
  backups: service<Ask<BackupCommand>>('zarvo:backups', '/backups'),
  agentBrowsers: service<Commands<AgentBrowserCommand, AgentBrowserResults>>(
    'zarvo:agent:browsers',
    '/browsers',
  ),
  account: service<Ask<AccountCommand, AccountAnswer>>('zarvo:account', '/account'),
  imports: service<Commands<ImportCommand, ImportAnswers>>('zarvo:imports', '/import'),
  calendarSync: service<Ask<CalendarSyncCommand, CalendarSyncAnswer>>(
    'zarvo:calendar-sync',
    '/calendar-sync',
  ),
  /** This computer's files. */
  serverFiles: service<FileChannel>('zarvo:server-files', '/files'),
  listDirectory: call<Ask<string, ProjectEntry[]>>('zarvo:project:list-directory'),
  /** Answers the entry as it is after the change. */
  mutateProjectFile: call<Ask<ProjectFileMutation, ProjectEntry>>('zarvo:project:mutate-file', {
    writes: true,
  }),
  readProjectFile: call<Ask<string, ProjectFile>>('zarvo:project:read-file'),
  /** Answers the file as it is on disk after the save. */
  saveProjectFile: call<Ask<Identified<ProjectFileSave>, { file: ProjectFile }>>(
    'zarvo:project:save-file',
    { identified: true, writes: true },
  ),
  projectFileHistory: call<Ask<{ file: string }, { versions: ProjectFileVersion[] }>>(
    'zarvo:project:file-history',
    { identified: true, writes: true },
  ),
  codeIntelligence: call<Ask>('zarvo:project:intelligence'),
  openProject: call<Ask<string, SourceSession>>('zarvo:project:open', { opens: true }),
  openExecutionEnvironment: call<(reattach?: RuntimeReattach) => Answer<EnvironmentOpened>>(
    'zarvo:execution:open-environment',
    { opens: true, environment: true },
  ),
  session: call<() => Answer<SourceSession>>('zarvo:source:session', { opens: true }),
}

export type WorkspaceMethod = keyof typeof WORKSPACE_CALLS

/** The calls as a page makes them. */
export type WorkspaceCalls = {
  [Method in WorkspaceMethod]: NonNullable<(typeof WORKSPACE_CALLS)[Method]['page']>
}

/** What the page gets when a call succeeds. */
export type WorkspaceAnswer<Method extends WorkspaceMethod> = Extract<
  Awaited<ReturnType<WorkspaceCalls[Method]>>,
  { ok: true }
>['value']

/** The calls that are served for the person, with no folder and no session. */
export type ServiceMethod = {
  [Method in WorkspaceMethod]: (typeof WORKSPACE_CALLS)[Method] extends { route: string }
    ? Method
    : never
}[WorkspaceMethod]

export const workspaceMethods = Object.keys(WORKSPACE_CALLS) as WorkspaceMethod[]

/** The channels of the calls, and of the two events that the host sends about opened folders. */
export const IPC = {
  ...(Object.fromEntries(
    workspaceMethods.map((method) => [method, WORKSPACE_CALLS[method].channel]),
  ) as Record<WorkspaceMethod, string>),
  filesChanged: 'zarvo:project:files-changed',
  agentActivity: 'zarvo:agent:activity',
}

/** Terminal commands travel beside the workspace calls, and have no entry. */
function entry(method: string): WorkspaceCall | undefined {
  return (WORKSPACE_CALLS as Record<string, WorkspaceCall>)[method]
}

/** Whether a method opens a folder session, and is therefore sent without one. */
export function folderBootstrap(method: string): boolean {
  return entry(method)?.opens === true
}

/** Where the host answers a method. */
export function hostPath(method: string): string {
  return entry(method)?.route ?? `/rpc/${method}`
}

/** Whether a method is served for the person, with no folder and no session. */
export function endpointScoped(method: string): boolean {
  return entry(method)?.route !== undefined
}

/** The methods that carry an operation id, so that a repeated request is done only once. */
export const sourceMutations: ReadonlySet<string> = new Set(
  workspaceMethods.filter((method) => entry(method)?.identified),
)

/** Whether a method is about the execution environment, as all commands of terminals are. */
export function environmentScoped(method: string): boolean {
  return entry(method)?.environment ?? method.startsWith('terminal')
}
