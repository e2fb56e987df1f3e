export { default as AgentLookButton } from './AgentLookButton.vue'
export { ownIcon, webLinkMark } from './marks.ts'
export { default as ResourceIcon } from './ResourceIcon.vue'
export { default as ResourceIconPicker } from './ResourceIconPicker.vue'
