/*
 * Checks parseContentRequest from outside, with whole requests going in and either an equal copy
 * or one exact sentence coming out. Sound requests cover the optional parts and upper limits of
 * several methods. Faulty ones are split in two: those wrong in the method or its direct
 * parameters, and those whose single query is wrong. The constants are shared by both and spread
 * into variants, so a case shows just what it changes.
 */
import { describe, expect, it } from 'vitest'
import { parseContentRequest } from './request.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
/**
 * A second identity is needed because a query across stores refuses the same store twice.
 */
const other = '9b1deb4d-3b7d-4bad-9bdd-2b0d7b3dcb6d'
const ref = { storeId: id, resourceId: other }
const window = { from: '2027-01-01T00:00:00.000Z', to: '2027-02-01T00:00:00.000Z' }
/**
 * The order of these keys matters: acrossStores compares the parts as JSON text, so a part with
 * the same values in another order counts as a different query.
 */
const tasks = { storeId: id, workIds: 'all', window, text: 'seed' }
const kinds = ['plugin:a.b/bed']
/**
 * Also the answer where an identity is left out: a list without parentId fails, as only an
 * explicit null stands for the top level, and so does a download without versionId.
 */
const uuid = 'Content identities must be opaque UUIDs.'
const across = "The stores' parts must be one query."

// The state vector of 87,384 characters sits at the limit: 64 KiB are 65,536 bytes, which base64
// writes as 21,846 groups of four.
describe('content requests', () => {
  it.each([
    { method: 'home' },
    { method: 'list', storeId: id, parentId: null },
    { method: 'download', reference: { ...ref, versionId: id } },
    { method: 'changes', storeId: id, after: 0 },
    { method: 'document-state', storeId: id, id, stateVector: 'A'.repeat(87_384) },
    { method: 'relations', query: { ref, direction: 'all', predicate: 'field:a', limit: 200 } },
    { method: 'connected', query: { ref, group: 'ruzavure:Ab-1', cursor: id } },
    { method: 'comments', query: { ...ref, resolved: true } },
    { method: 'records', query: { storeId: id, workIds: [other], kinds, text: '' } },
    { method: 'file-text', query: { storeId: id, ids: [], text: 'word' } },
    {
      method: 'tasks-across',
      queries: [
        { ...tasks, cursor: 'a' },
        { ...tasks, storeId: other },
      ],
    },
    {
      method: 'apply',
      operation: {
        operationId: id,
        storeId: id,
        revisions: {},
        commands: [{ type: 'delete', id }],
      },
    },
  ])('copies a sound request', (request) => {
    const parsed = parseContentRequest(request)
    expect(parsed).toEqual(request)
    // A new outer object must come back even when nothing is wrong with the one sent.
    expect(parsed).not.toBe(request)
  })

  // 'toString' is refused because isMethod asks for the table's own keys, not inherited ones. The
  // state vector is one base64 group over the limit. Across stores, a cursor on the second part is
  // refused, since the first alone may carry it.
  it.each<[unknown, string]>([
    [[], 'Choose a content request.'],
    [{}, 'Unknown content request.'],
    [{ method: 'toString' }, 'Unknown content request.'],
    [{ method: 'home', storeId: id }, 'Unsupported content fields.'],
    [{ method: 'list', storeId: id }, uuid],
    [{ method: 'download', reference: ref }, uuid],
    [{ method: 'read', reference: { ...ref, versionId: id } }, 'Unsupported content fields.'],
    [{ method: 'changes', storeId: id, after: 1.5 }, 'Invalid content change cursor.'],
    [
      { method: 'document-state', storeId: id, id, stateVector: 'A'.repeat(87_388) },
      'A state vector must be base64 (64 KiB maximum).',
    ],
    [
      {
        method: 'apply',
        operation: {
          operationId: id,
          storeId: id,
          revisions: {},
          commands: [{ type: 'set-calendar-external', id, external: null }],
        },
      },
      'Unknown content command.',
    ],
    [{ method: 'tasks-across', queries: [tasks] }, 'A query across stores names 2 to 32 stores.'],
    [{ method: 'tasks-across', queries: [tasks, tasks] }, 'Each store answers once.'],
    [
      { method: 'tasks-across', queries: [tasks, { ...tasks, storeId: other, cursor: 'a' }] },
      across,
    ],
    [
      {
        method: 'tasks-across',
        queries: [tasks, { text: 'seed', storeId: other, workIds: 'all', window }],
      },
      across,
    ],
  ])('refuses a faulty request', (request, sentence) => {
    // An Error rather than a string makes the whole message count; a string would pass on any part
    // of it.
    expect(() => parseContentRequest(request)).toThrow(new Error(sentence))
  })

  // Limits are tried one step outside: 201 and 0 for a page, 201 files, 501 characters. Where a
  // query has several faults, the sentence also fixes which is told first: the records query with
  // store 'x' is refused for its limit. Two equal kinds are refused although two are within the
  // count.
  it.each<[string, object, string]>([
    ['relations', { ref: { ...ref, versionId: id } }, 'Unsupported relation fields.'],
    ['relations', { ref }, 'Choose incoming, outgoing or all relations.'],
    ['relations', { ref, direction: 'all', predicate: 'A' }, 'Choose a predicate code.'],
    ['relations', { ref, direction: 'all', limit: 201 }, 'Choose a page of 1–200 relations.'],
    ['connected', { ref, group: 'people' }, 'Choose a connected group.'],
    ['connected', { ref, cursor: id }, 'A cursor pages one connected group.'],
    ['connected', { ref, limit: 0 }, 'Choose a page of 1–200 items.'],
    ['comments', { ...ref, other }, 'Unsupported comment fields.'],
    ['comments', { ...ref, resolved: 'yes' }, 'Say whether to include resolved threads.'],
    ['records', { storeId: 'x', limit: 0 }, 'Ask for 1 to 1000 records.'],
    [
      'records',
      { storeId: id, workIds: 'all', kinds: [...kinds, ...kinds] },
      'Choose one to 4 plugin record kinds.',
    ],
    ['file-text', { storeId: id, ids: Array(201).fill(id) }, 'Choose at most 200 files.'],
    ['file-text', { storeId: id, ids: [], text: '   ' }, 'Enter text to search for.'],
    [
      'file-text',
      { storeId: id, ids: [], text: 'a'.repeat(501) },
      'Content text must contain 0–500 characters.',
    ],
  ])('refuses a faulty query of %s', (method, query, sentence) => {
    // Going through the whole request also proves that each of these methods is tied to its own
    // query parser.
    expect(() => parseContentRequest({ method, query })).toThrow(new Error(sentence))
  })
})
