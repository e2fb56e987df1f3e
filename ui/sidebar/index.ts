export { default as ResizeSash } from './ResizeSash.vue'
export { default as SidebarCard } from './SidebarCard.vue'
export { default as SidebarHeading } from './SidebarHeading.vue'
