/**
 * The content engine keeps one store of Desks, notes, files and everything else that people write
 * in one SQLite file. Operations, requests and searches go in; receipts, answers and a change feed
 * come out. It knows no network, no timer and no clock of its own, and everything is synchronous.
 *
 * How it is laid out, each folder using only those above it:
 *
 * - `store/`: tables, and items between their rows and the records that others see;
 * - `recurrence/`: when series of tasks and events repeat, and what their occurrences are;
 * - `tasks/`: which settings tasks follow, and what these allow;
 * - `relations/`: the kinds of relation between items, and the quotes that show why one holds;
 * - `documents/`: what several people write at once, and how it becomes an item's content;
 * - `derive/`: rows that follow from items, which searches and lists look at;
 * - `apply/`: the transaction that the commands of one operation share, its fences and its commit;
 * - `commands/`: what each command does, a file for each family;
 * - `queries/`: what each read answers, a file for each family;
 * - `sync/`: what an origin tells the copies of it, how a copy follows its origin, and the road on which
 *   operations run again;
 * - `operations.ts` and `requests.ts`: the roads that operations and requests take through these;
 *   `across.ts` and `relations-across.ts`: what is spread over several stores.
 *
 * To add a family of commands, write `commands/<family>.ts` with a map from command type to a
 * function on the open `Transaction`, and name it in `commands/index.ts`; a rule that holds only
 * once a whole operation is through goes there too, as an end-state check. Reads go the same way:
 * a map in `queries/<family>.ts`, named in `queries/index.ts`, or in `requests.ts` when it looks at
 * several stores. Rows that queries filter or sort by are a `Derivation`, with their tables in
 * `store/schema.ts`. A command that replaces a value as a whole, which two devices may do at the same
 * time, has a line in `sync/whole-values.ts`. Every family adds its steps to the random walk in
 * `test/walk-steps.ts`.
 */

export { type Bytes, openBytes } from './bytes.ts'
export { bytesInUse, keepUpStores } from './folder-upkeep.ts'
export { storeIdsIn, storePath, waitingStore } from './folder.ts'
export { createReplica, createStore, openStore } from './open.ts'
export { ContentRefusal } from './refusal.ts'
export { contentRequest } from './requests.ts'
export type * from './surface.ts'
export { namedBytes } from './upkeep.ts'
