export { default as AgentLookPanel } from './AgentLookPanel.vue'
export { default as AgentLookPicker } from './AgentLookPicker.vue'
