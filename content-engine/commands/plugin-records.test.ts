/*
 * Takes records of a plugin's type through a store in memory, from creating, changing and renaming
 * to deleting and reading in pages. Before each test the hook builds a new store with one Desk and
 * puts it into the variables that the helpers below share. Commands go in through `made`, which
 * answers the id for later steps, or through `refusal`, which answers the message that a person
 * would see. What was stored is then read back with `store.request`, so the tests see only what a
 * caller of the store sees.
 */
import { randomUUID } from 'node:crypto'
import type { JsonObject } from '@zarvo/basics/json'
import type { RecordsQuery } from '@zarvo/contracts/daemon/content/content-queries'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { beforeEach, expect, test } from 'vitest'
import { createStore } from '../index.ts'
import type { DeclaredRecordType, Store } from '../surface.ts'
import { operationFor, save, servicesInMemory } from '../testing.ts'

const kind = 'plugin:acme.tools/issue'
const issue: DeclaredRecordType = {
  kind,
  titleField: 'title',
  searchFields: ['repo'],
  schema: {
    type: 'object',
    required: ['title'],
    additionalProperties: false,
    properties: {
      title: { type: 'string', minLength: 1, maxLength: 300 },
      repo: { type: 'string' },
      number: { type: 'integer', minimum: 1 },
    },
  },
}

let store: Store
let storeId: string
let desk: string
let recordTypes: DeclaredRecordType[]

beforeEach(() => {
  storeId = randomUUID()
  recordTypes = [issue]
  // `declarations` reads `recordTypes` each time it is called. A test can therefore take the
  // plugin away by assigning an empty list, with the store and its records left as they are.
  store = createStore(
    ':memory:',
    { kind: 'personal', storeId, role: 'origin' },
    servicesInMemory({ declarations: () => ({ recordTypes, predicates: [] }) }),
  )
  desk = made({ type: 'create-work', id: randomUUID(), title: 'Desk' })
})

function made(command: ContentCommand): string {
  save(store, [command])
  return command.id
}

const create = (fields: JsonObject, parentId = desk) =>
  ({ type: 'create-record', id: randomUUID(), parentId, kind, fields }) as const

function refusal(command: ContentCommand): string {
  const outcome = store.apply(operationFor(store, [command]), { viewer: {} })
  return outcome.status === 'refused' ? outcome.error.message : 'saved'
}

const read = (resourceId: string) =>
  store.request({ method: 'read', reference: { storeId, resourceId } }, {})

const records = (query: Partial<RecordsQuery> = {}) =>
  store.request(
    { method: 'records', query: { storeId, workIds: 'all', kinds: [kind], ...query } },
    {},
  )

test('a plugin’s record holds what its type declares, and outlives the plugin', () => {
  const id = made(create({ title: ' Leak\nin  pipe ', repo: 'house' }))
  // The title is tidied from the field: the line break and the double space become single spaces,
  // and the ends are trimmed.
  expect(read(id)).toMatchObject({ title: 'Leak in pipe', workId: desk })
  made({ type: 'update-record', id, fields: { number: 4 } })
  made({ type: 'rename', id, title: 'Pipe' })
  // The update named only `number` and the rename only the title, yet all three fields are there,
  // as both merge into what was stored.
  expect(read(id)).toMatchObject({ fields: { title: 'Pipe', repo: 'house', number: 4 } })
  expect(refusal({ type: 'update-record', id, fields: { number: 0 } })).toBe(
    '“number” is at least 1.',
  )
  expect(refusal(create({ repo: 'house' }))).toBe('This record needs “title”.')

  recordTypes = []
  expect(refusal(create({ title: 'Another' }))).toMatch('isn’t installed')
  // Renaming works without the type, where creating does not. Only the item's title changes then,
  // since nobody can tell which field it came from.
  expect(refusal({ type: 'rename', id, title: 'Old pipe' })).toBe('saved')
  expect(records().resources).toMatchObject([{ title: 'Old pipe' }])
})

test('records lie in Desks or under their like, and go with what holds them', () => {
  const parent = made(create({ title: 'Parent' }))
  const child = made(create({ title: 'Child' }, parent))
  const base = made({ type: 'create-work', id: randomUUID(), title: 'Base', container: 'base' })
  const folder = made({ type: 'create-folder', id: randomUUID(), parentId: desk, title: 'Folder' })
  // Each is refused for a reason of its own: the base is a Desk by kind but a base all the same,
  // and the folder is neither a Desk nor a record.
  for (const place of [base, folder]) {
    expect(refusal(create({ title: 'A' }, place))).toBe(
      'A record’s parent is its Desk or another record of its type.',
    )
  }
  // Only the parent is named, and the child is deleted with it.
  made({ type: 'delete', id: parent })
  expect(read(child)).toHaveProperty('deletedAt')
})

test('records of many Desks are read in pages that go on after any of them', () => {
  const other = made({ type: 'create-work', id: randomUUID(), title: 'Other' })
  // The third record, “Roof”, goes into the other Desk, the first two into the usual one.
  const ids = ['Tap', 'Pipe', 'Roof'].map((title, at) =>
    made(create({ title, repo: 'Garage' }, at === 2 ? other : desk)),
  )
  // All three records say “Garage”, so the second word decides. One word is found in a search
  // field and the other in the title, whatever their case.
  expect(records({ text: 'garage roof' })).toMatchObject({
    resources: [{ title: 'Roof' }],
    owners: [{ workId: other, title: 'Other' }],
  })
  expect(records({ workIds: [other] }).resources).toHaveLength(1)

  // Pages go by id, and the ids are random, so the expected order has to be sorted and not taken
  // from the order of creation.
  const order = ids.toSorted()
  const first = records({ limit: 1 })
  expect(first).toMatchObject({ resources: [{ id: order[0] }], next: order[0] })
  // The record that the first page ended with is deleted before reading on. The two others must
  // still come, and `next` is null after them.
  made({ type: 'delete', id: order[0]! })
  const rest = records({ after: order[0] })
  expect([rest.resources.map(({ id }) => id), rest.next]).toEqual([order.slice(1), null])
})
