/**
 * The objects that the shell's bridge scripts put into its pages. They are a page's only way to the
 * shell; a page in an ordinary browser has none of them and uses the local web bridge instead.
 */
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import type {
  ExecutionAnnouncement,
  ExecutionAnswers,
  ExecutionRequest,
} from '@zarvo/contracts/daemon/execution-registry'
import type {
  PluginStorageEvent,
  PluginStorageRequest,
} from '@zarvo/contracts/daemon/plugin-storage'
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
  TerminalCommands,
  TerminalEvent,
  TerminalSubscription,
} from '@zarvo/contracts/daemon/terminals'
import type { Answer, WorkspaceCalls } from '@zarvo/contracts/daemon/workspace-calls'
import type { AgentActivityEvent, FileChanges } from '@zarvo/contracts/daemon/workspace-events'

export type { AgentActivityEvent, FileChanges }
export type { ExecutionAnnouncement, ExecutionRequest, PluginStorageEvent, PluginStorageRequest }

/** Ends a subscription. */
export type Remove = () => void

/** Folders, files, branches, agents' work and the services of the person's account. */
export interface SourceBridge extends WorkspaceCalls {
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
