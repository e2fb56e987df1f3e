export { default as EditorSelect } from './EditorSelect.vue'
export type { EditorSelectOption } from './options.ts'
