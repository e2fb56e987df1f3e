export { default as EditorMenu } from './EditorMenu.vue'
export { focusEntry, reachedByKey } from './entries.ts'
export { focusWhenReady } from './focus-when-ready.ts'
export { groupItems, isEntry } from './items.ts'
export type {
  EditorMenuAction,
  EditorMenuEntry,
  EditorMenuItem,
  EditorMenuSeparator,
} from './items.ts'
