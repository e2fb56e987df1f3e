export { default as EditorAvatar } from './EditorAvatar.vue'
