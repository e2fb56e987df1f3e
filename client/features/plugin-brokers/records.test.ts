/*
 * Lets a plugin keep its own kinds of records through the records broker, over a content service
 * in memory, and checks trees, revisions, page sizes and the limits of its reach. In start(), the
 * types are declared to the service under their full kind and to the plugin under a short name,
 * and both have to match for a request to arrive. Changes made with service.saveElsewhere bypass
 * the window, which learns of them when it follows the announcement or reads again.
 */
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test } from 'vitest'
import { newContentId, useRecordsStore } from '../content/index.ts'
import { openWindow } from '../content/testing/index.ts'
import { openPluginRecords } from './records.ts'
import { openBrokers } from './testing.ts'

const fields = { title: { type: 'string' }, text: { type: 'string' } }
/**
 * The title is required and unknown fields are forbidden, which the last test uses to have a
 * record refused by its content.
 */
const schema = {
  type: 'object',
  required: ['title'],
  additionalProperties: false,
  properties: fields,
}
/**
 * The task is a builtin type and no record of the plugin, so asking this broker for it is refused
 * even though the plugin declares it.
 */
const resources = [
  { type: 'issue', title: 'Issue', schema, titleField: 'title' },
  { type: 'label', title: 'Label', schema, titleField: 'title' },
  { type: 'task', title: 'Task', builtin: 'task' },
]
const kind = 'plugin:acme.notes/issue'

async function start() {
  const declared = ['issue', 'label'].map((type) => ({
    kind: `plugin:acme.notes/${type}` as const,
    titleField: 'title',
    searchFields: ['text'],
    schema,
  }))
  const declarations = () => ({ recordTypes: declared, predicates: [] })
  const service = contentServiceInMemory({ services: { declarations } })
  const opened = await openBrokers(openWindow(service.bridge, journalInMemory()).navigation)
  const desk = opened.navigation.home!.inboxId
  const open = (core = false) => opened.run(openPluginRecords, { core, contributes: { resources } })
  const plugin = open()
  const make = async (title: string, parentId?: string, text = '') => {
    const given = ['create', desk, 'issue', { title, text }, parentId]
    // Without a parent the list is cut to four, so that the request has no fifth argument at all
    // instead of an undefined one.
    const { status, id } = await plugin.ask(...(given.slice(0, parentId ? 5 : 4) as ['create']))
    expect(status).toBe('saved')
    return id as string
  }
  return { ...opened, service, desk, open, plugin, make }
}

// The child goes from revision 1 to 2 with the new text and to 3 with its new name. The update in
// between still names 1 and changes nothing.
test('a plugin keeps records in a tree, and deletes none that changed meanwhile', async () => {
  const { service, navigation, desk, plugin, make } = await start()
  const { ask } = plugin
  const top = await make('Top')
  const child = await make('Child', top)
  const grandchild = await make('Grandchild', child)
  expect(await ask('read', desk, child)).toEqual({
    id: child,
    workId: desk,
    type: 'issue',
    parentId: top,
    title: 'Child',
    fields: { title: 'Child', text: '' },
    revision: 1,
    createdAt: expect.any(String),
    updatedAt: expect.any(String),
  })
  expect(await ask('update', desk, child, { text: 'Peas' }, 1)).toEqual({
    status: 'saved',
    id: child,
  })
  expect(await ask('update', desk, child, { text: 'Beans' }, 1)).toMatchObject({
    status: 'needs-attention',
  })
  expect(await ask('rename', desk, child, 'Second', 2)).toMatchObject({ status: 'saved' })
  // Null as the parent puts the record directly into the Desk. Moving it out and back takes it
  // from revision 1 to 3, with the same place in the tree as before.
  expect(await ask('move', desk, grandchild, null, 1)).toMatchObject({ status: 'saved' })
  expect(await ask('move', desk, grandchild, child, 2)).toMatchObject({ status: 'saved' })
  const titles = (await ask('list', desk, 'issue')).map(({ title }: { title: string }) => title)
  // Sorted, because the order of the list is not what is tested here.
  expect(titles.toSorted()).toEqual(['Grandchild', 'Second', 'Top'])

  // Somebody else changes what would go with the record, and this window has not heard of it yet.
  const change = { type: 'update-record', id: grandchild, fields: { text: 'New' } } as const
  const announcement = service.saveElsewhere([change])
  // The revision of the top record is right. The refusal comes from the grandchild, which the
  // service has at 4 while this window still knows it at 3, so the new text is not deleted unseen.
  expect(await ask('delete', desk, top, 1)).toMatchObject({ status: 'needs-attention' })
  plugin.events.length = 0
  // Following the announcement brings the window up to date, and the plugin is told. The same
  // delete, with the same revision, then goes through.
  await navigation.follow(announcement)
  expect(plugin.events).toEqual([{ type: 'changed' }])
  expect(await ask('delete', desk, top, 1)).toMatchObject({ status: 'saved' })
  // Deleting leaves the cached list of three as it was. The next list request reads again and
  // finds that the whole tree is gone.
  expect(useRecordsStore().cached(desk, kind), 'until it is read again').toHaveLength(3)
  expect(await ask('list', desk, 'issue')).toEqual([])
})

test('a record goes with more below it than an operation can name', async () => {
  const { service, desk, plugin, make } = await start()
  const top = await make('Top')
  // Five batches of 250 put 1,250 records below the top one. They are made behind the window's
  // back, and the delete passes no revision but that of the top.
  for (let batch = 0; batch < 5; batch++) {
    service.saveElsewhere(
      Array.from({ length: 250 }, () => ({
        type: 'create-record',
        id: newContentId(),
        parentId: top,
        kind,
        fields: { title: 'Below' },
      })),
    )
  }
  expect(await plugin.ask('delete', desk, top, 1)).toMatchObject({ status: 'saved' })
  expect(await plugin.ask('list', desk, 'issue')).toEqual([])
})

test('pages over Desks shrink to what one message carries', async () => {
  const { service, desk, open, plugin, make } = await start()
  const other = newContentId()
  service.saveElsewhere([{ type: 'create-work', id: other, title: 'Other' }])
  // Nine texts of 150,000 characters make 1,350,000, too much for one message. The first page
  // carries five of them, or 750,000, and the second the remaining four.
  for (let count = 0; count < 9; count++) await make(`${count}`, undefined, 'x'.repeat(150_000))
  // With no Desks named, the query covers more than one. The empty Desk is not among the owners,
  // since no record on the page is from there.
  const page = await plugin.ask('query', { types: ['issue'] })
  expect([page.records.length, page.next, page.owners]).toEqual([
    5,
    page.records[4].id,
    [{ workId: desk, title: 'General' }],
  ])
  // The next value is the id of the last record given, and the following page begins after it.
  // Null says that there is nothing more.
  const rest = await plugin.ask('query', { types: ['issue'], after: page.next })
  expect([rest.records.length, rest.next]).toEqual([4, null])
  expect((await open(true).ask('query', { types: ['issue'] })).records).toHaveLength(9)
  // A list has no pages to shrink, so it fails as a whole where a query would give less. A core
  // plugin gets all nine either way.
  await expect(plugin.ask('list', desk, 'issue')).rejects.toThrow('too large to return at once')
  expect(await open(true).ask('list', desk, 'issue')).toHaveLength(9)
})

test('a plugin reaches no records but its own', async () => {
  const { service, desk, plugin, make } = await start()
  const { ask } = plugin
  const id = await make('Top')
  // A label is a record of this plugin, yet of another type than an issue. It may therefore not be
  // the parent of one, neither in a move nor when an issue is made.
  const label = (await ask('create', desk, 'label', { title: 'Red' })).id
  const folder = newContentId()
  // The folder exists in the same Desk but is no record, so it gets the answer of something that
  // is not there.
  service.saveElsewhere([{ type: 'create-folder', id: folder, parentId: desk, title: 'F' }])
  const gone = newContentId()
  // A row holds the method, its arguments and a part of the sentence. The values 201 and 1001 are
  // one above what is allowed, and a type named twice is refused like an empty list.
  for (const [method, args, sentence] of [
    ['list', [desk, 'task'], 'Choose one of this plugin’s record types.'],
    ['list', [gone, 'issue'], 'This Desk’s records are unavailable.'],
    ['list', [desk], 'Unsupported record request.'],
    ['read', [desk, folder], 'This record is unavailable.'],
    ['read', [desk, 'a'], 'Content identities must be opaque UUIDs.'],
    ['update', [desk, folder, {}, 1], 'This record is unavailable.'],
    ['update', [desk, id, {}, 0], 'Pass the record’s revision.'],
    ['move', [desk, id, label, 1], 'another record of its type'],
    ['create', [desk, 'issue', { title: 'a' }, label], 'another record of its type'],
    ['query', [{ types: ['issue'], order: 1 }], 'Unsupported record query option.'],
    ['query', [{ types: [] }], 'Choose one to 4'],
    ['query', [{ types: ['issue', 'issue'] }], 'Choose one to 4'],
    ['query', [{ types: ['issue'], workIds: [] }], 'or 1 to 500 named Desks'],
    ['query', [{ types: ['issue'], workIds: [gone] }], 'This Desk’s records are unavailable.'],
    ['query', [{ types: ['issue'], text: 'a'.repeat(201) }], 'Search at most 200'],
    ['query', [{ types: ['issue'], after: 1 }], 'Pass the page’s next value.'],
    ['query', [{ types: ['issue'], limit: 1001 }], 'Ask for 1 to 1000 records.'],
  ] as const) {
    const asked = ask(method, ...args)
    await expect(asked, `${method} ${JSON.stringify(args)}`).rejects.toThrow(sentence)
  }
  // Fields that break the schema are no misuse of the method, so the plugin gets a status to act
  // on instead of an error.
  expect(await ask('create', desk, 'issue', { text: 'no title' })).toMatchObject({
    status: 'needs-attention',
  })
})
