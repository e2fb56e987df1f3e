/** Editors of text files: one for source, and one that shows Markdown as it reads. */
export { default as CodeEditor } from './CodeEditor.vue'
export { default as MarkdownFileEditor } from './MarkdownFileEditor.vue'
export { codeToolsKey } from './script-intelligence/index.ts'
