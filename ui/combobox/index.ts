export { default as EditorCombobox } from './EditorCombobox.vue'
export type { ComboboxOption } from './options.ts'
