/*
 * Drives a store through its public commands and requests and checks what can be read back. Each
 * test gets a new store in memory with one Desk, beside the General desk that the store brings
 * along. Small helpers make items and answer their ids, so that a test reads as a sequence of
 * steps. The tests cover creation, Desks and agents, the trash, moves, web links, canvases,
 * shortcuts and file versions. Refused operations are told apart by message or merely by not being
 * saved.
 */
import { randomUUID } from 'node:crypto'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { defaultRuzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import { beforeEach, describe, expect, test } from 'vitest'
import { createStore } from '../index.ts'
import { inboxIdOf } from '../store/file.ts'
import type { Store } from '../surface.ts'
import { operationFor, save, servicesInMemory } from '../testing.ts'

const viewer = {}
const document = contentDocument()
let store: Store
let storeId: string
let inboxId: string
let deskId: string

beforeEach(() => {
  storeId = randomUUID()
  // The id of General follows from the id of the store, so tests can address it without listing
  // anything.
  inboxId = inboxIdOf(storeId)
  store = createStore(':memory:', { kind: 'personal', storeId, role: 'origin' }, servicesInMemory())
  deskId = randomUUID()
  save(store, [{ type: 'create-work', id: deskId, title: 'Desk' }])
})

/**
 * Deleted items can still be read and then carry deletedAt. After a purge the request throws.
 */
function read(resourceId: string): ContentResource {
  return store.request({ method: 'read', reference: { storeId, resourceId } }, viewer)
}

/**
 * A parent of null lists the Desks at the top.
 */
function titles(parentId: string | null): string[] {
  return store.request({ method: 'list', storeId, parentId }, viewer).resources.map((r) => r.title)
}

/**
 * Lists what was deleted by itself. Things that went along with a folder or Desk do not appear.
 */
function trash(): string[] {
  return store.request({ method: 'trash', storeId }, viewer).map(({ title }) => title)
}

/**
 * All commands go into one operation, so they are saved or refused together. The result is the
 * message of the refusal, or the word saved.
 */
function refusal(...commands: ContentCommand[]): string {
  const outcome = store.apply(operationFor(store, commands), { viewer })
  return outcome.status === 'refused' ? outcome.error.message : 'saved'
}

/** Makes an item and answers its id. */
const make = {
  // The container is left out, not set to undefined, when the caller names none.
  desk: (title: string, container?: 'base') =>
    made({ type: 'create-work', id: randomUUID(), title, ...(container && { container }) }),
  // The default is evaluated at each call, so it picks up the Desk that beforeEach made for the
  // current test.
  folder: (title: string, parentId = deskId) =>
    made({ type: 'create-folder', id: randomUUID(), parentId, title }),
  note: (title: string, parentId = deskId) =>
    made({ type: 'create-page', id: randomUUID(), parentId, title, document }),
  canvas: (title: string, parentId = deskId) =>
    made({ type: 'create-canvas', id: randomUUID(), parentId, title, preset: 'blank' }),
  link: (url: string, title: string) =>
    made({ type: 'create-web-link', id: randomUUID(), parentId: deskId, title, url }),
}

function made(command: ContentCommand): string {
  save(store, [command])
  return command.id
}

/**
 * Moves stay within this store; the test that needs another one writes out its own destination.
 */
const move = (id: string, resourceId: string) =>
  ({ type: 'move', id, destination: { storeId, resourceId } }) as const

test('new items are saved just as a window shows them before', () => {
  const overview = document
  // The spaces around the name are there on purpose: every item that takes this title has to be
  // saved as plain Name.
  const common = { parentId: deskId, title: ' Name ' }
  const url = 'https://a.example/'
  const upload = { mediaType: 'text/plain', base64: 'QQ==' }
  const view = { layout: 'list', sort: 'created' } as const
  const target = { storeId, resourceId: deskId }
  const id = () => randomUUID()
  // Pairs a command with the fields in which its result differs from the common ones. They are
  // spread last below, so a new Desk can override parentId and policySource, and a shortcut its
  // title.
  const created: [command: ContentCommand, own: object][] = [
    [{ type: 'create-folder', id: id(), ...common }, { kind: 'folder' }],
    [
      { type: 'create-page', id: id(), ...common, document },
      { kind: 'page', document },
    ],
    [
      { type: 'create-canvas', id: id(), ...common, preset: 'research' },
      { kind: 'canvas', preset: 'research', graph: { cards: [], connections: [] } },
    ],
    [
      { type: 'create-web-link', id: id(), ...common, url },
      { kind: 'web-link', url },
    ],
    [
      { type: 'create-work-view', id: id(), ...common, source: 'records', view },
      { kind: 'work-view', source: 'records', ...view },
    ],
    [
      { type: 'create-file', id: id(), ...common, upload },
      { kind: 'file', currentVersion: expect.objectContaining({ number: 1, size: 1 }) },
    ],
    [
      { type: 'create-shortcut', id: id(), parentId: deskId, target },
      { kind: 'shortcut', title: '', target },
    ],
    [
      { type: 'create-work', id: id(), title: 'Name ' },
      { kind: 'work', parentId: null, policySource: 'own', overview },
    ],
  ]
  // All the new items are expected to share the policy of the existing Desk, even the new Desk,
  // whose policySource is own.
  const { policyId } = read(deskId)
  for (const [command, own] of created) {
    const { savedAt } = save(store, [command])
    // toEqual also fails on a defined field that is not listed here, so anything extra that gets
    // saved shows up.
    expect(read(command.id)).toEqual({
      id: command.id,
      homeStoreId: storeId,
      workId: command.type === 'create-work' ? command.id : deskId,
      parentId: deskId,
      policyId,
      policySource: 'parent',
      title: 'Name',
      revision: 1,
      createdAt: savedAt,
      updatedAt: savedAt,
      ...own,
    })
  }
})

describe('Desks', () => {
  test('General stays as it is', () => {
    const agent = { server: 'here' }
    const commands: ContentCommand[] = [
      { type: 'rename', id: inboxId, title: 'Mine' },
      { type: 'archive-work', id: inboxId },
      { type: 'delete-work', id: inboxId },
      { type: 'delete', id: inboxId },
      { type: 'set-work-agent', id: inboxId, agent },
      move(inboxId, deskId),
    ]
    // The type is passed as a message, so that a failure tells which command went through.
    for (const command of commands) expect(refusal(command), command.type).not.toBe('saved')
    // Revision 1 shows that none of the attempts left a trace, not even one that keeps the title.
    expect(read(inboxId)).toMatchObject({ title: 'General', revision: 1 })
  })

  test('a deleted Desk takes everything from view and gives all of it back', () => {
    const note = make.note('Inside')
    // Archived first, to see below that restoring brings the Desk back to the open ones and not to
    // the archive.
    save(store, [{ type: 'archive-work', id: deskId }])
    save(store, [{ type: 'delete-work', id: deskId }])
    expect(titles(null)).toEqual(['General'])
    expect(titles(deskId)).toEqual([])
    expect(trash()).toEqual(['Desk'])
    // The note was never deleted by name; it carries the mark because its Desk does. Commands on
    // it are refused for as long as that lasts.
    expect(read(note)).toHaveProperty('deletedAt')
    expect(refusal({ type: 'rename', id: note, title: 'Ghost' })).not.toBe('saved')

    save(store, [{ type: 'restore-work', id: deskId }])
    expect(read(deskId)).not.toHaveProperty('archivedAt')
    // Restoring the Desk is enough, and the note needs no command of its own.
    expect(titles(deskId)).toEqual(['Inside'])
  })

  test('only an ordinary Desk becomes an agent', () => {
    // Earlier versions sent a field that profiles no longer have.
    const agent = { server: 'here', memoryId: 'folder' }
    const base = make.desk('Base', 'base')
    // A base is a Desk too, but not one that can become an agent.
    expect(refusal({ type: 'set-work-agent', id: base, agent })).not.toBe('saved')
    save(store, [{ type: 'set-work-agent', id: deskId, agent }])
    // The value is compared as a whole, so this fails if memoryId is saved along with the server.
    expect(read(deskId)).toHaveProperty('agent', { server: 'here' })
    save(store, [{ type: 'archive-work', id: deskId }])
    // The Desk is archived by now. An agent that exists can still be changed there.
    save(store, [{ type: 'set-work-agent', id: deskId, agent: { server: 'there' } }])
    expect(read(deskId)).toMatchObject({ agent: { server: 'there' } })
    save(store, [{ type: 'set-work-agent', id: deskId, agent: null }])
    // The same command worked before the Desk was archived. With the agent taken away, an archived
    // Desk cannot become one anew.
    expect(refusal({ type: 'set-work-agent', id: deskId, agent })).not.toBe('saved')
  })
})

describe('the trash', () => {
  test('brings back exactly what went together', () => {
    const folder = make.folder('Folder')
    const first = make.note('First', folder)
    const second = make.note('Second', folder)
    // The order matters: the first note goes by itself, before its folder, and so makes an entry
    // of its own in the trash.
    save(store, [{ type: 'delete', id: first }])
    save(store, [{ type: 'delete', id: folder }])
    // The latest deletion comes first. The second note is missing because it went with the folder.
    expect(trash()).toEqual(['Folder', 'First'])

    // The same command restores folders and notes as well as Desks.
    save(store, [{ type: 'restore-work', id: folder }])
    // The first note stays in the trash, since it was not deleted together with the folder.
    expect(titles(folder)).toEqual(['Second'])
    expect(read(second)).not.toHaveProperty('deletedAt')
    save(store, [{ type: 'restore-work', id: first }])
    expect(titles(folder)).toEqual(['First', 'Second'])
  })

  test('returns a note whose folder is gone to the top of its Desk', () => {
    const folder = make.folder('Folder')
    const note = make.note('Note', folder)
    save(store, [{ type: 'delete', id: note }])
    // When the note is restored, its former parent is still in the trash, so it cannot go back
    // there.
    save(store, [{ type: 'delete', id: folder }])
    save(store, [{ type: 'restore-work', id: note }])
    expect(titles(deskId)).toEqual(['Note'])
  })

  test('erases what it lists for good, and nothing else', () => {
    const folder = make.folder('Folder')
    const note = make.note('Secret plan', folder)
    const kept = make.note('Kept')
    // Answers a function, so that expect can call it and catch what it throws.
    const purge = (workId: string) => () =>
      store.request({ method: 'purge', storeId, workId }, viewer)
    // Something that was not deleted cannot be purged.
    expect(purge(kept)).toThrow()
    save(store, [{ type: 'delete', id: folder }])
    // The note is deleted, but only as part of its folder, so the trash does not list it and it
    // cannot be purged alone.
    expect(purge(note)).toThrow()
    purge(folder)()
    expect(trash()).toEqual([])
    // Purging twice is no error: the second call answers null like a call that has nothing left to
    // do.
    expect(purge(folder)()).toBeNull()
    expect(() => read(note)).toThrow()
    expect(refusal({ type: 'restore-work', id: folder })).not.toBe('saved')

    // Reads the history from its very beginning, which includes the operation that created the
    // note with its title.
    const { changes } = store.request({ method: 'changes', storeId, after: 0 }, viewer)
    const entries = changes.flatMap(({ resources }) => resources)
    const tombstone = entries.find(({ id }) => id === note)
    // The entry for the note remains with its kind, Desk and revision, while its title must not be
    // found anywhere in the history.
    expect(tombstone).toMatchObject({ kind: 'page', workId: deskId, revision: 2 })
    expect(JSON.stringify(changes)).not.toContain('Secret')
  })
})

describe('moving', () => {
  test('takes what lies inside along to the other Desk, the deleted included', () => {
    const other = make.desk('Other')
    const folder = make.folder('Folder')
    const note = make.note('Note', folder)
    const deleted = make.note('Deleted', folder)
    save(store, [{ type: 'delete', id: deleted }])
    const { revisions } = save(store, [move(folder, other)])
    // The operation counts a revision for each item in the folder, also for the note in the trash.
    // Both lists are sorted because their order has no meaning here.
    expect(Object.keys(revisions).toSorted()).toEqual([folder, note, deleted].toSorted())
    // Only the Desk changes for the note; its parent is still the folder that was moved.
    expect(read(note)).toMatchObject({ workId: other, parentId: folder })
    // The deleted note went along to the other Desk, so it returns to its folder there.
    save(store, [{ type: 'restore-work', id: deleted }])
    expect(titles(folder)).toEqual(['Note', 'Deleted'])
  })

  test('keeps things where they belong', () => {
    const folder = make.folder('Folder')
    const inner = make.folder('Inner', folder)
    const note = make.note('Note')
    const canvas = make.canvas('Canvas')
    const base = make.desk('Base', 'base')
    const elsewhere = { storeId: randomUUID(), resourceId: deskId }
    // In turn: a folder into its own subfolder, into itself and into a note, a canvas into a
    // folder, a folder into a base, a Desk into another Desk, and a note into another store.
    for (const command of [
      move(folder, inner),
      move(folder, folder),
      move(folder, note),
      move(canvas, folder),
      move(folder, base),
      move(deskId, inboxId),
      { type: 'move', id: note, destination: elsewhere } as const,
    ]) {
      expect(refusal(command)).not.toBe('saved')
    }
  })

  test('a record that leaves its base is a plain note again', () => {
    const base = make.desk('Base', 'base')
    const fields = { name: 'value' }
    const ruzavure = {
      ...defaultRuzavure('Person'),
      fields: [{ id: 'name', name: 'Name', type: 'text' as const }],
    }
    const ruzavures = [made({ type: 'create-ruzavure', id: randomUUID(), baseId: base, ruzavure })]
    const record = randomUUID()
    const place = { parentId: base, title: 'Record', document }
    // The values are keyed by the id of a field, here name, and the record refers to the ruzavure
    // by its id.
    save(store, [{ type: 'create-page', id: record, ...place, ruzavures, fields }])
    expect(read(record)).toMatchObject({ ruzavures, fields })
    save(store, [move(record, deskId)])
    // Both properties have to be gone altogether; toHaveProperty would also find an empty one.
    expect(read(record)).not.toHaveProperty('ruzavures')
    expect(read(record)).not.toHaveProperty('fields')
  })
})

test('a web link is named after its content until a person names it', () => {
  const preview = (url: string, title: string) => ({ url, title, readAt: new Date().toISOString() })
  const link = make.link('https://a.example/', 'a.example')
  const read1 = () => read(link)
  const see = (url: string, title: string) =>
    save(store, [{ type: 'set-web-link-preview', id: link, preview: preview(url, title) }])
  // The preview was read from an address that the link does not have. The command is accepted but
  // changes nothing, so the revision stays at 1.
  see('https://elsewhere.example/', 'Wrong page')
  expect(read1()).toMatchObject({ title: 'a.example', revision: 1 })
  see('https://a.example/', 'Page A')
  expect(read1()).toMatchObject({ title: 'Page A' })
  // With a new address the old preview no longer fits and goes. Until another one arrives, the
  // title is the address without its scheme.
  save(store, [{ type: 'set-web-link', id: link, url: 'https://b.example/x' }])
  expect(read1()).toMatchObject({ title: 'b.example/x' })
  expect(read1()).not.toHaveProperty('preview')
  // Renaming marks the link as named. The next preview is still stored, but leaves the title
  // alone.
  save(store, [{ type: 'rename', id: link, title: 'Mine' }])
  see('https://b.example/x', 'Page B')
  expect(read1()).toMatchObject({ title: 'Mine', named: true, preview: { title: 'Page B' } })
})

test('a canvas keeps connections between the cards that it has', () => {
  const id = make.canvas('Plan')
  const layout = { x: 0, y: 0, width: 300, height: 300 }
  const card = () => ({ id: randomUUID(), target: { storeId, resourceId: deskId }, layout })
  const [one, two] = [card(), card()]
  const connection = { id: randomUUID(), from: one.id, to: two.id, label: '' }
  const connect = { type: 'add-canvas-connection', id, connection } as const
  // Alone in its operation, the connection has no cards to join by the end and is refused.
  expect(refusal(connect)).toBe('A connection joins two cards of this page.')
  // The same connection comes first again, but now both cards follow in one operation. The two
  // presentations go to the same card, to see that the second adds to the first.
  save(store, [
    connect,
    { type: 'add-canvas-card', id, card: one },
    { type: 'add-canvas-card', id, card: two },
    { type: 'present-canvas-card', id, cardId: one.id, presentation: { compact: true } },
    { type: 'present-canvas-card', id, cardId: one.id, presentation: { fontSize: 20 } },
    { type: 'label-canvas-connection', id, connectionId: connection.id, label: 'leads to' },
  ])
  expect(refusal({ type: 'add-canvas-card', id, card: one })).not.toBe('saved')
  expect(read(id)).toMatchObject({
    graph: {
      cards: [{ id: one.id, compact: true, fontSize: 20 }, { id: two.id }],
      connections: [{ label: 'leads to' }],
    },
  })
  // Removing one card takes the connection along, or the operation would be refused for the end
  // that it lost.
  save(store, [{ type: 'remove-canvas-card', id, cardId: one.id }])
  expect(read(id)).toMatchObject({ graph: { cards: [{ id: two.id }], connections: [] } })
})

test('a shortcut stands for an original that can have one', () => {
  const note = make.note('Note')
  const shortcut = (
    resourceId: string,
    parentId = deskId,
    place?: { storeId: string; resourceId: string },
  ) =>
    ({
      type: 'create-shortcut',
      id: randomUUID(),
      parentId,
      target: { storeId, resourceId },
      ...(place && { place }),
    }) as const
  const first = made(shortcut(note))
  // Made from a shortcut and not from the note, yet it has to point at the note itself, so
  // shortcuts do not form chains.
  const second = made(shortcut(first, inboxId))
  expect(read(second)).toMatchObject({ target: { resourceId: note }, title: '' })
  // Canvases and bases cannot have a shortcut.
  expect(refusal(shortcut(make.canvas('Canvas')))).not.toBe('saved')
  expect(refusal(shortcut(make.desk('Base', 'base')))).not.toBe('saved')
  // A place in some other store is refused for a shortcut on an ordinary Desk and accepted for one
  // in General.
  const place = { storeId: randomUUID(), resourceId: randomUUID() }
  expect(refusal(shortcut(note, deskId, place))).not.toBe('saved')
  expect(refusal(shortcut(note, inboxId, place))).toBe('saved')
})

test('a file keeps its versions, each with its own bytes', () => {
  const id = randomUUID()
  // The texts differ in length, three and four bytes, so that the sizes tell the versions apart.
  const upload = (text: string) => ({
    mediaType: 'text/plain',
    base64: Buffer.from(text).toString('base64'),
  })
  save(store, [
    { type: 'create-file', id, parentId: deskId, title: 'a.txt', upload: upload('one') },
  ])
  save(store, [{ type: 'replace-file', id, upload: upload('two!') }])
  const reference = { storeId, resourceId: id }
  const versions = store.request({ method: 'versions', reference }, viewer)
  // The newest version comes first, and the file names that one as its current version.
  expect(versions).toMatchObject([
    { number: 2, size: 4 },
    { number: 1, size: 3 },
  ])
  expect(read(id)).toMatchObject({ currentVersion: versions[0] })
  // Each version is downloaded by its own id, which shows that the first bytes are still there
  // after the replacement.
  const texts = versions.map((version) => {
    const exact = { ...reference, versionId: version.id }
    const { base64 } = store.request({ method: 'download', reference: exact }, viewer)
    return Buffer.from(base64, 'base64').toString()
  })
  expect(texts).toEqual(['two!', 'one'])
})
