/**
 * The mounted parts of the window that services and commands act on. Each is there while it is in the
 * page; the component that draws it hands it in.
 */
import type { DockSide } from '@zarvo/ui/dock'
import { shallowReactive } from 'vue'

export interface Activities {
  openWorkspace(): void
  openTerminals(): void
  openEnvironments(): void
}

/** What the chosen Desk holds, and the ways to make something new in it. */
export interface DeskSidebar {
  newWork(): unknown
  newContent(kind: 'page' | 'folder' | 'file'): unknown
  newCanvas(): unknown
  /** Brings a Desk into sight. */
  revealWork(id: string): unknown
}

/** What belongs to whatever is in front. */
export interface Contextual {
  /** There is something to show. */
  readonly available: boolean
  openPanel(id: string): void
  reveal(id: string): void
}

/** The tabs in which content opens. */
export interface TabWorkspace {
  /** Home is the active tab. */
  readonly homeActive: boolean
  showHome(): void
  /** Shows a terminal of this computer, beside another one when a side is given. */
  showResource(paneId: string, referencePaneId?: string, side?: DockSide): void
  closeResource(paneId: string): void
  resourceActive(paneId: string): boolean
  showFolder(): void
  closeFolder(): void
}

/** The folder that is open in a tab. */
export interface OpenedFolder {
  /** Saves what is typed there. Whether the folder can be left. */
  leave(): Promise<boolean>
}

export interface Regions {
  activities?: Activities
  deskSidebar?: DeskSidebar
  workspace?: TabWorkspace
  contextual?: Contextual
  folder?: OpenedFolder
}

export const createRegions = (): Regions => shallowReactive<Regions>({})
