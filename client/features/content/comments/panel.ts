import type { InjectionKey } from 'vue'

/** Where threads are read and written. Without it pages offer no comments. */
export interface CommentsPanel {
  isEnabled(): boolean
  open(): void
}

/** The application provides it once there is such a panel. */
export const commentsPanelKey: InjectionKey<CommentsPanel> = Symbol('zarvo-comments-panel')
