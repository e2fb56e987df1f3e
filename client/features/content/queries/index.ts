/**
 * Tasks, events, plugins' records and relations as the window reads them: by query, each shared by all
 * who ask the same. Whatever shows them reads through these stores, and whoever writes tells them, so
 * that no view shows the state from before a write.
 */
export {
  type AcrossStores,
  acrossStores,
  byStore,
  ownerGroups,
  type StoreGroup,
} from './across-stores.ts'
export { followQueries } from './follow-queries.ts'
export { followRelations } from './follow-relations.ts'
export { useCalendarStore, useTasksStore } from './planning.ts'
export { treeRevisions } from './record-tree.ts'
export { useRecordsStore } from './records-store.ts'
export { type RelationPage, useRelationsStore } from './relations-store.ts'
