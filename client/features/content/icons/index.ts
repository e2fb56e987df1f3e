export { ownIcon, webLinkMark } from './marks.ts'
export { default as ResourceIcon } from './ResourceIcon.vue'
