export { default as MarkdownEditor } from './MarkdownEditor.vue'
export { markdownMessages } from './messages.ts'
export { markdownBlocks, renderMarkdown, type MarkdownBlock } from './render.ts'
