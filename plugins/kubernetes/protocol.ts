/** What the plugin's worker and its pages tell each other. */

/** Where a command goes: chosen in the sidebar, and captured with every request. */
export interface Target {
  context: string
  /** `*` for all namespaces. */
  namespace: string
  /** Empty for the tool's own default. */
  kubeconfig: string
}

export const TABS = ['explore', 'manifest', 'helm', 'sessions', 'tools'] as const
export type Tab = (typeof TABS)[number]

export interface Health {
  tone: 'success' | 'warning' | 'danger' | 'info' | 'neutral'
  label: string
}

export interface ResourceRow {
  type: string
  name: string
  /** Empty for what belongs to the cluster as a whole. */
  namespace: string
  status: string
  ready: string
  restarts: number
  created: string
  containers: string[]
  health: Health
}

export interface ResourcePage {
  items: ResourceRow[]
  total: number
  page: number
  /** The listing that the page is of; others follow from it. */
  snapshot: string
}

export const PAGE_ROWS = 100

/** A program that runs until it ends or is stopped. */
export interface Session {
  id: string
  label: string
  /** It has a terminal. */
  pty: boolean
  /** The last of what it wrote. */
  output: string
  running: boolean
  exitCode?: number | null
  error?: boolean
}

export const SESSION_OUTPUT = 32_768

export interface ToolResult {
  stdout: string
  stderr: string
  exitCode: number
}

export interface Navigation {
  tab: Tab
  kind: string
  title: string
  /** The higher one is the later one. */
  sequence: number
  target: Target | null
  targetVersion: number
}

export interface CustomKind {
  type: string
  title: string
  namespaced: boolean
}

export interface Ready {
  settings: Target | null
  navigation: Navigation
  sessions: Session[]
}

/** A page's request, beside the fields of its action. */
export interface Asked extends Record<string, unknown> {
  action: string
  /** The page that asks, among all open ones. */
  client: string
  request: number
}

export type Told =
  | {
      type: 'response'
      client: string
      request: number
      chunk?: string
      error?: string
      done: boolean
    }
  | ({ type: 'navigate' } & Navigation)
  | { type: 'target'; target: Target | null; targetVersion: number }
  | {
      type: 'stream'
      id: string
      label?: string
      pty?: boolean
      data: string
      running: boolean
      exitCode?: number | null
      error?: boolean
    }
