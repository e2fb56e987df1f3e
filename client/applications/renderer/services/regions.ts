/**
 * The mounted parts of the window that services and commands act on. Each is there while it is in the
 * page; the component that draws it hands it in.
 */
import { shallowReactive } from 'vue'

/** The tabs in which content opens. */
export interface TabWorkspace {
  /** Home is the active tab. */
  readonly homeActive: boolean
  showHome(): void
}

export interface Regions {
  activities?: { openWorkspace(): void; openTerminals(): void; openEnvironments(): void }
  workspace?: TabWorkspace
}

export const createRegions = (): Regions => shallowReactive<Regions>({})
