/**
 * The content engine: keeps one store of Desks, notes, files and everything else people write in
 * one SQLite file. Operations, requests and searches go in; receipts, answers and a change feed
 * come out.
 */

export type * from './surface.ts'
