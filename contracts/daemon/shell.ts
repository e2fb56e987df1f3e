/** What the desktop shell itself tells its pages and takes from them, beside the local service. */

/** A link into Zarvo that the system handed over. */
export interface OpenLink {
  storeId: string
  resourceId: string
  commentId?: string
}

/**
 * The event by which the shell has the page finish what it holds, before the window closes. Its detail
 * is a list that takes the promises to wait for.
 */
export const LEAVING_EVENT = 'zarvo:leaving'

export interface AppInfo {
  version: string
  packaged: boolean
  /** The platform and processor as the runtime names them: `darwin`, `arm64` and so on. */
  os: string
  arch: string
  telemetry: 'default' | 'off'
}

/** The colours and height of the page's own title bar, so that the window's buttons match it. */
export interface TitleBarReport {
  color: string
  symbolColor: string
  height?: number
}

export const UPDATE_CHANNELS = ['stable', 'beta'] as const
export type UpdateChannel = (typeof UPDATE_CHANNELS)[number]

export interface AppUpdateState {
  version: string
  channel: UpdateChannel
  status: 'unavailable' | 'idle' | 'checking' | 'downloading' | 'ready' | 'error'
  /** Why no updates are to be had; only with `unavailable`. */
  reason?: 'development' | 'platform' | 'unconfigured'
  /** The version found, while it is downloaded and until it is installed. */
  available?: string
  percent?: number
  checkedAt?: string
  failure?: { kind: 'no-release' } | { kind: 'updater'; message: string }
}

/** What stopping the local service would end; null when it does not run. */
export type LocalReview = { instanceId: string; terminals: number } | null

export const RECORDING_CHANNELS = ['microphone', 'system'] as const
export type RecordingChannel = (typeof RECORDING_CHANNELS)[number]

export type RecordingPermission = 'granted' | 'denied' | 'not-determined' | 'restricted' | 'unknown'

/** What this computer lets Zarvo record, and how it would capture the computer's own sound. */
export interface RecordingAccess {
  microphone: RecordingPermission
  system: {
    source: 'loopback' | 'audio-capture' | 'screen-recording' | 'none'
    permission: RecordingPermission
  }
}

/** What the recording pill shows. */
export interface MiniRecorderState {
  /** How loud the call is, from 0 to 1. */
  level: number
  /** The pill's accessible name and tooltip. */
  label: string
  /** Milliseconds since the epoch. */
  startedAt: number
}

/** What the transcriber reports. Its own fields pass through the shell unread. */
export type TranscriberEvent =
  | { type: 'model'; state: { status: string } & Record<string, unknown> }
  | {
      type: 'segment'
      id: string
      segment: { id: string; text: string; final: boolean; startMs: number; endMs: number }
    }
  | { type: 'stopped'; id: string }
  | { type: 'failed'; id: string; message: string }

export interface BrowserBounds {
  x: number
  y: number
  width: number
  height: number
}

/** What a plugin's view asks of the browser tabs that are shown over it. */
export type BrowserCommand =
  | { type: 'layout'; id: string | null; bounds: BrowserBounds | null }
  | { type: 'open'; id: string; url: string; pageEvents?: true }
  | { type: 'navigate'; id: string; url: string }
  | { type: 'back' | 'forward' | 'reload' | 'stop' | 'close'; id: string }

export interface BrowserTabState {
  id: string
  url: string
  title: string
  loading: boolean
  canGoBack: boolean
  canGoForward: boolean
  /** Whether the tab is a native view, or a frame in the page where there are none. */
  mode: 'native' | 'embedded'
  error: string | null
  favicon?: string
}

/** What the page of a tab asked for; only for tabs opened with `pageEvents`. */
export type BrowserPageEvent =
  | { type: 'open'; id: string; url: string; background: boolean }
  | {
      type: 'menu'
      id: string
      x: number
      y: number
      link: { url: string; text: string }
      snapshot: string
    }
