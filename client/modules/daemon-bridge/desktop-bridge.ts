/**
 * The objects that the shell's bridge scripts put into its pages. They are a page's only way to the
 * shell; a page in an ordinary browser has none of them and uses the local web bridge instead.
 */
import type { AccountAnswer, AccountCommand } from '@zarvo/contracts/daemon/account'
import type { AgentBrowserCommand } from '@zarvo/contracts/daemon/agent-browser-commands'
import type { AgentBrowserResults } from '@zarvo/contracts/daemon/agent-browsers'
import type { BackupCommand } from '@zarvo/contracts/daemon/backup-command'
import type {
  CalendarSyncAnswer,
  CalendarSyncCommand,
} from '@zarvo/contracts/daemon/content/calendar-sync'
import type { FileChannelCalls } from '@zarvo/contracts/daemon/content/file-channel'
import type { ImportAnswers, ImportCommand } from '@zarvo/contracts/daemon/content/imports'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type {
  ExecutionAnnouncement,
  ExecutionAnswers,
  ExecutionRequest,
} from '@zarvo/contracts/daemon/execution-registry'
import type {
  PluginStorageEvent,
  PluginStorageRequest,
} from '@zarvo/contracts/daemon/plugin-storage'
import type { ProjectEntry, ProjectFileMutation } from '@zarvo/contracts/daemon/project-files'
import type {
  AppInfo,
  AppUpdateState,
  BrowserCommand,
  BrowserPageEvent,
  BrowserTabState,
  LocalReview,
  OpenLink,
  RecordingAccess,
  RecordingChannel,
  TitleBarReport,
  TranscriberEvent,
  UpdateChannel,
} from '@zarvo/contracts/daemon/shell'
import type {
  SourceRecoveryResolution,
  SourceRecoveryReview,
} from '@zarvo/contracts/daemon/source-recovery'
import type {
  TerminalCommands,
  TerminalEvent,
  TerminalSubscription,
} from '@zarvo/contracts/daemon/terminals'
import type { AgentActivityEvent, FileChanges } from '@zarvo/contracts/daemon/workspace-events'

export type { AgentActivityEvent, FileChanges }
export type { ExecutionAnnouncement, ExecutionRequest, PluginStorageEvent, PluginStorageRequest }

/** Ends a subscription. */
export type Remove = () => void

/** What opening a folder or the execution environment answers. */
export interface WorkspaceOpened {
  workspace: DaemonFolderSession
}

/** The runtime that a window attached before and wants again, and no other. */
export interface RuntimeReattach {
  instanceId: string
  generation: string
}

export interface EnvironmentOpened extends WorkspaceOpened {
  project: string
  environment: true
  instanceId: string
}

type Answer<Value = unknown> = Promise<ServiceResult<Value>>

/** Asks for one thing of several, each with an answer of its own. */
type Commands<
  Command extends { type: string },
  Answers extends Record<Command['type'], unknown>,
> = <Given extends Command>(command: Given) => Answer<Answers[Given['type']]>

/**
 * Folders, files, branches, agents' work and the services of the person's account. Every answer is
 * the result envelope. What is not typed here is between the feature that asks and the service.
 */
export interface SourceBridge {
  pluginProcess(request: unknown): Answer
  restartWorkspace(instanceId: string): Answer<WorkspaceOpened | null>
  workCheckout(request: unknown): Answer
  gitBranches(): Answer
  switchBranch(request: unknown): Answer<WorkspaceOpened>
  sourceRecovery(id: string): Answer<SourceRecoveryReview>
  retrySourceRecovery(id: string): Answer<WorkspaceOpened>
  resolveSourceRecovery(resolution: SourceRecoveryResolution): Answer<WorkspaceOpened>
  workAgent(request: unknown): Answer
  agentConnections(command: unknown): Answer
  vault(command: unknown): Answer
  backups(command: BackupCommand): Answer
  agentBrowsers: Commands<AgentBrowserCommand, AgentBrowserResults>
  account(command: AccountCommand): Answer<AccountAnswer>
  imports: Commands<ImportCommand, ImportAnswers>
  calendarSync(command: CalendarSyncCommand): Answer<CalendarSyncAnswer>
  serverFiles<Method extends keyof FileChannelCalls>(request: {
    method: Method
    params: FileChannelCalls[Method]['params']
  }): Answer<FileChannelCalls[Method]['answer']>
  listDirectory(directory: string): Answer<ProjectEntry[]>
  /** Answers the entry as it is after the change. */
  mutateProjectFile(request: ProjectFileMutation): Answer<ProjectEntry>
  readProjectFile(file: string): Answer
  saveProjectFile(request: object): Answer
  projectFileHistory(request: object): Answer
  codeIntelligence(request: unknown): Answer
  openProject(folder: string): Answer<WorkspaceOpened>
  openExecutionEnvironment(reattach?: RuntimeReattach): Answer<EnvironmentOpened>
  session(): Answer<WorkspaceOpened>
  onFilesChanged(listener: (changes: FileChanges) => void): Remove
  onAgentActivity(listener: (event: AgentActivityEvent) => void): Remove
}

export interface DesktopTerminals extends TerminalCommands {
  /** Follows a terminal; a subscription that fails is told as an `error` event. */
  subscribe(target: TerminalSubscription, listener: (event: TerminalEvent) => void): Remove
}

/** The interface page's `zarvo`. */
export interface DesktopBridge extends SourceBridge {
  content: { request(request: ContentRequest): Promise<unknown> }
  execution: {
    request<Asked extends ExecutionRequest>(
      request: Asked,
    ): Answer<ExecutionAnswers[Asked['method']]>
    subscribe(listener: (event: ExecutionAnnouncement) => void): Remove
  }
  clientPlugins: {
    request(request: PluginStorageRequest): Answer
    subscribe(listener: (event: PluginStorageEvent) => void): Remove
  }
  terminal: DesktopTerminals
  reloadWindow(): void
  /** The page can be seen: the shell shows the window, which it keeps hidden until then. */
  windowReady(): void
  setLocale(locale: string): void
  setTitleBar(report: TitleBarReport): void
  appInfo(): Promise<AppInfo>
  updates: {
    state(): Promise<AppUpdateState>
    check(): Promise<AppUpdateState>
    setChannel(channel: UpdateChannel): Promise<AppUpdateState>
    review(): Answer<LocalReview>
    install(instanceId: string | null): Answer<null>
    onState(listener: (state: AppUpdateState) => void): Remove
  }
  transcription: {
    prepare(download: boolean): Promise<void>
    start(id: string): Promise<void>
    audio(id: string, channel: RecordingChannel, samples: Float32Array): void
    /** Settles once the transcriber has finished the recording's last words. */
    stop(id: string): Promise<void>
    onEvent(listener: (event: TranscriberEvent) => void): Remove
    access(): Promise<RecordingAccess>
    request(channel: RecordingChannel): Promise<RecordingAccess>
    openSettings(channel: RecordingChannel): Promise<void>
    relaunch(): Promise<void>
  }
  openLinks: {
    /** The link that waits for this page, if any. From then on new links reach `onLink`. */
    take(): Promise<OpenLink | undefined>
    onLink(listener: (link: OpenLink) => void): Remove
  }
}

/** The interface page's `zarvoBrowser`: web pages of plugins in native views over the page. */
export interface BrowserBridge {
  create(scope: string, pluginId: string): Promise<void>
  request(scope: string, command: BrowserCommand): Promise<BrowserTabState | null>
  dispose(scope: string): Promise<void>
  snapshot(scope: string): Promise<string | null>
  onChange(listener: (change: { scope: string; state: BrowserTabState }) => void): Remove
  onPage(listener: (page: { scope: string; event: BrowserPageEvent }) => void): Remove
}

/** The interface page's `zarvoMiniRecorder`: the small recording window, seen from the main one. */
export interface MiniRecorderBridge {
  state(recording: boolean, level: number): void
  /** The person clicked the small window and wants to see the meeting. */
  onOpen(listener: () => void): Remove
}

declare global {
  interface Window {
    readonly zarvo?: DesktopBridge
    readonly zarvoBrowser?: BrowserBridge
    readonly zarvoMiniRecorder?: MiniRecorderBridge
  }
}
