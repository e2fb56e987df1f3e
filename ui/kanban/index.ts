export { default as KanbanBoard } from './KanbanBoard.vue'
export { default as KanbanCardBody } from './KanbanCardBody.vue'
export { kanbanMoveItems, type KanbanCard, type KanbanColumn, type KanbanTone } from './records.ts'
