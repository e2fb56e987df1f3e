/** The window's activity bars with the sidebars that belong to them. */
export { default as ActivitySidebar } from './ActivitySidebar.vue'
export { default as CommandCenter } from './CommandCenter.vue'
export { useSidebarWidth, type SidebarWidth } from './use-sidebar-width.ts'
export { default as ContextualActivities } from './ContextualActivities.vue'
export type { ContextualPanel, PluginWithActivities, ViewReference } from './entries.ts'
export { default as SidebarView } from './SidebarView.vue'
export { default as WorkspaceActivities } from './WorkspaceActivities.vue'
