export { default as ConnectionPickerDialog } from './ConnectionPickerDialog.vue'
export type { OfferedConnection } from './offered-connection.ts'
