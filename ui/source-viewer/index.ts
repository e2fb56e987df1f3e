export { default as SourceViewer } from './SourceViewer.vue'
