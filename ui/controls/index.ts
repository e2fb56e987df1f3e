export { default as EditorSwitch } from './EditorSwitch.vue'
export { default as EditorTab } from './EditorTab.vue'
export { default as PasswordInput } from './PasswordInput.vue'
export { default as StatusIndicator } from './StatusIndicator.vue'
