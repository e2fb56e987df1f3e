/** A holder of one file that keeps what is written right away. */
import type { Ref } from 'vue'
import type { FileEditorServices } from '../index.ts'

export const oneFile = (source: Ref<string>, onSave: () => void): FileEditorServices => ({
  homeProject: () => undefined,
  file: () => ({ revision: '1', source: source.value }),
  draft: () => undefined,
  error: () => undefined,
  readOnly: () => false,
  saving: () => false,
  load: async () => {},
  reload: async () => {},
  edit: (_, code) => (source.value = code),
  save: async () => onSave(),
  discard() {},
  composing() {},
  open: async () => {},
})
