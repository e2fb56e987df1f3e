/*
 * Keeps the wording of task checkboxes and table cells per locale; `task` becomes the checkbox's
 * `aria-label`.
 */
import { defineMessages } from '../messages/index.ts'

export const markdownMessages = defineMessages({
  'en-US': {
    task: 'Task',
    cell: (row: number, column: number) => `Table cell, row ${row}, column ${column}`,
  },
  'pt-BR': {
    task: 'Tarefa',
    cell: (row: number, column: number) => `Célula da tabela, linha ${row}, coluna ${column}`,
  },
})
