/** What the page of a plugin's view finds as the global `zarvo`. */
import type { JsonObject } from '@zarvo/basics/json'
import type { DockCard, HeaderAction, PluginDockState } from './view-records.ts'

/** Stops the listener. */
type Leave = () => void

export interface ViewTheme {
  colorScheme: 'light' | 'dark'
  /** Every colour and typeface of the window, by the names in its style sheets. */
  tokens: Record<string, string>
  /** Menus and dialogs are laid out as bottom sheets. */
  sheets: boolean
}

/** An icon of the application's set, on a grid of 24 by 24. */
export interface ViewIcon {
  /** Drawn filled with the colour of the text; otherwise as strokes. */
  filled: boolean
  paths: { d: string; fill?: string; stroke?: string; opacity?: string }[]
}

export interface ViewPerson {
  name: string
  firstName: string
}

/** What the other docks of a note tell this one, or ask of it. */
export type DockEvent =
  | { type: 'collapse' }
  | { type: 'expand'; card?: string }
  | { type: 'action'; id: string }
  | { type: 'cards'; cards: (DockCard & { from: string })[] }
  | { type: 'height'; height: number }

export type DictationEvent =
  | { type: 'text'; text: string; final: boolean }
  | { type: 'end'; error?: string }

export interface PluginViewApi {
  readonly context: { read(): unknown }
  readonly browser: {
    request(command: JsonObject): Promise<unknown>
    onChange(listener: (state: unknown) => void): Leave
    onPage(listener: (event: unknown) => void): Leave
  }
  readonly agentBrowsers: {
    request(command: JsonObject): Promise<unknown>
    onChange(listener: (browsers: unknown[]) => void): Leave
  }
  /** The file that the view shows. */
  readonly file: {
    read(): Promise<Uint8Array>
    onChange(listener: () => void): Leave
  }
  readonly fileIcons: {
    read(names: string[]): Promise<Record<string, { src: string; known: boolean }>>
  }
  readonly tablerIcons: {
    /** Null for a name that the set does not have. */
    read(names: string[]): Promise<Record<string, ViewIcon | null>>
  }
  /** The web link that the view shows. */
  readonly webLink: {
    read(): Promise<unknown>
    request(command: JsonObject): Promise<unknown>
    onChange(listener: (link: JsonObject) => void): Leave
  }
  readonly dictation: {
    available(): boolean
    start(): void
    stop(): void
    onEvent(listener: (event: DictationEvent) => void): Leave
  }
  /** To and from the plugin's worker. */
  postMessage(message: unknown): void
  onMessage(listener: (message: unknown) => void): Leave
  /** Closes a view that is a dialog. */
  close(): void
  readonly header: {
    set(actions: HeaderAction[]): void
    /** The button's place in the view, in pixels, for what opens from it. */
    onAction(listener: (id: string, anchor: { left: number; width: number }) => void): Leave
  }
  readonly dock: {
    set(state: PluginDockState): void
    onEvent(listener: (event: DockEvent) => void): Leave
    show(): void
    act(from: string, id: string): void
  }
  readonly section: { set(state: { height: number }): void }
  readonly theme: {
    /** Null for a view that does not take the window's look. */
    read(): ViewTheme | null
    onChange(listener: (theme: ViewTheme) => void): Leave
  }
  readonly locale: { read(): string; onChange(listener: (locale: string) => void): Leave }
  readonly person: {
    read(): ViewPerson | null
    onChange(listener: (person: ViewPerson | null) => void): Leave
  }
}
