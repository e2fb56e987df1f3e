/*
 * Puts operations through a real store and checks what is saved, what is refused and with which
 * code. Before each test a fresh personal store is made in memory, with its General work as the
 * parent for notes and a mock that counts announcements. Tests that expect a refusal call apply
 * and look at the outcome, while save is used where the change has to succeed. Two tests need to
 * reach below the store, to its file or a raw transaction, and make their own with storeInFile.
 */
import { randomUUID } from 'node:crypto'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { beforeEach, expect, type Mock, test, vi } from 'vitest'
import { createStore } from './index.ts'
import { inboxIdOf } from './store/file.ts'
import type { Store, StoreServices } from './surface.ts'
import { storeInFile } from './test/store-in-file.ts'
import { operationFor, save, servicesInMemory } from './testing.ts'

const viewer = {}
let store: Store
let inboxId: string
let committed: Mock<StoreServices['committed']>

beforeEach(() => {
  committed = vi.fn()
  const storeId = randomUUID()
  inboxId = inboxIdOf(storeId)
  const identity = { kind: 'personal', storeId, role: 'origin' } as const
  store = createStore(':memory:', identity, servicesInMemory({ committed }))
})

function newNote(title = 'A note', parentId = inboxId) {
  return {
    type: 'create-page',
    id: randomUUID(),
    parentId,
    title,
    document: contentDocument(),
  } as const
}

test('an operation sent again after a lost answer changes the store once', () => {
  const operation = operationFor(store, [newNote()])
  const first = store.apply(operation, { viewer })
  // The second call finds the saved row and answers with its receipt. Nothing is committed, so the
  // mock stays at one call.
  expect(store.apply(operation, { viewer })).toEqual(first)
  expect(committed).toHaveBeenCalledTimes(1)

  // The operationId stays the same, but newNote draws a new id, so the digest of the commands
  // differs from the saved one.
  const other = { ...operation, commands: [newNote()] }
  expect(store.apply(other, { viewer })).toMatchObject({ error: { code: 'invalid' } })
})

test('a discarded operation is never carried out', () => {
  const operation = operationFor(store, [newNote()])
  const { operationId, storeId } = operation
  // The discard comes before the operation was ever applied, so the store has to remember an id it
  // has not seen.
  store.request({ method: 'discard-pending', storeId, operationId }, viewer)
  expect(store.apply(operation, { viewer })).toMatchObject({ error: { code: 'invalid' } })
})

test('an operation that fails at its end leaves nothing of its beginning', () => {
  const note = newNote()
  // No item has this id. The rename therefore fails after the command before it has already
  // created the note.
  const rename = { type: 'rename', id: randomUUID(), title: 'Nobody' } as const
  const outcome = store.apply(operationFor(store, [note, rename]), { viewer })
  expect(outcome).toMatchObject({ status: 'refused', error: { code: 'invalid' } })
  // Sequence 1 is the making of the store itself.
  expect(store.sequence).toBe(1)
  expect(store.search({ text: 'note', kinds: ['page'], limit: 10 }, viewer)).toEqual([])
  // The same note with the same id can still be created, which shows that the failed attempt did
  // not use up the id.
  save(store, [note])
})

test('what comes out as it was has not changed', () => {
  const note = newNote('Plan')
  save(store, [note])
  const rename = (title: string) => ({ type: 'rename', id: note.id, title }) as const
  // The title is trimmed before it is compared, so ' Plan ' comes out as 'Plan' and no revision is
  // raised.
  expect(save(store, [rename(' Plan ')]).revisions).toEqual({})
  expect(save(store, [rename('Other'), rename('Plan')]).revisions).toEqual({})
  // Two renames in one operation raise the revision once, from 1 to 2.
  expect(save(store, [rename('Other'), rename('Last')]).revisions).toEqual({ [note.id]: 2 })
})

test('a failure of the engine is told apart from a refusal, so that the window tries again', () => {
  const bytes = {
    // A plain Error is not a Refusal, so it goes to fault and comes back as 'busy' instead of
    // 'invalid'. Making the store stores no bytes, so only the upload runs into it.
    put: () => {
      throw new Error('No space.')
    },
    get: () => undefined,
    has: () => false,
  }
  const fault = vi.fn()
  const storeId = randomUUID()
  const services = servicesInMemory({ bytes, fault })
  const broken = createStore(':memory:', { kind: 'personal', storeId, role: 'origin' }, services)
  const upload = { mediaType: 'text/plain', base64: 'aGVsbG8=' }
  const parentId = inboxIdOf(storeId)
  const file = { type: 'create-file', id: randomUUID(), parentId, title: 'a.txt', upload } as const
  const outcome = broken.apply(operationFor(broken, [file]), { viewer })
  expect(outcome).toMatchObject({ status: 'refused', error: { code: 'busy' } })
  expect(fault).toHaveBeenCalledOnce()
})

test('a change waits, with the reason, once a newer version has the file', () => {
  const storeId = randomUUID()
  const { store, file } = storeInFile({ kind: 'personal', storeId, role: 'origin' })
  // Raises the schema version past the store's own migrations while the store is already open, so
  // the refusal has to come from the write and not from opening.
  file.database.exec('PRAGMA user_version = 99')
  const note = newNote('Late', inboxIdOf(storeId))
  expect(store.apply(operationFor(store, [note]), { viewer })).toMatchObject({
    error: { code: 'busy', message: expect.stringContaining('newer version of Zarvo') },
  })
})

test('an agent is named as the editor until a person changes the item', () => {
  const note = newNote()
  save(store, [note])
  const read = () =>
    store.request(
      { method: 'read', reference: { storeId: store.identity.storeId, resourceId: note.id } },
      viewer,
    )
  const by = { kind: 'agent', label: 'Scribe' } as const
  save(store, [{ type: 'rename', id: note.id, title: 'By an agent' }], { viewer, by })
  expect(read()).toMatchObject({ editedBy: by })
  // Without `by` the change counts as a person's, and the property is then left out altogether.
  save(store, [{ type: 'rename', id: note.id, title: 'By a person' }])
  expect(read()).not.toHaveProperty('editedBy')
})

test('revisions refuse a change made without seeing another, and nothing else', () => {
  const storeId = randomUUID()
  const { store, write } = storeInFile({ kind: 'personal', storeId, role: 'origin' })
  // Changes the document through editText instead of an operation. This raises the note's
  // revision, but counts as typing, which a rename doesn't have to have seen.
  const type = (id: string, text: string) =>
    write((transaction) => {
      transaction.editText(id, 'page').document = contentDocument(text)
    })
  const folder = {
    type: 'create-folder',
    id: randomUUID(),
    parentId: inboxIdOf(storeId),
    title: 'F',
  } as const
  const note = newNote('N', folder.id)
  save(store, [folder, note])
  save(store, [{ type: 'rename', id: note.id, title: 'Renamed' }])
  type(note.id, 'one')
  type(note.id, 'two')
  // The note now stands at revision 4, and at 2 but for what was typed.

  const outcome = (
    command: Parameters<typeof save>[1][number],
    revisions: Record<string, number | null>,
  ) => {
    const answer = store.apply(operationFor(store, [command], revisions), { viewer })
    return answer.status === 'saved' ? 'saved' : answer.error.code
  }
  const rename = () => ({ type: 'rename', id: note.id, title: randomUUID() }) as const
  const rewrite = { type: 'set-page', id: note.id, document: contentDocument('whole') } as const
  // The first rename made revision 2, so a sender who has only seen 1 would overwrite a title
  // unknown to them.
  expect(outcome(rename(), { [note.id]: 1 })).toBe('conflict')
  // Replacing the whole document would lose typed text, so here the typing counts too: the note is
  // at 4 and the sender saw 3.
  expect(outcome(rewrite, { [note.id]: 3 })).toBe('conflict')
  // The note never reached 9, and a revision from nowhere is refused like an old one.
  expect(outcome(rename(), { [note.id]: 9 })).toBe('conflict')
  expect(outcome(rename(), { [randomUUID()]: 1 })).toBe('conflict')
  // Revision 4 was only typing, so 3 is recent enough for a rename. The note moves to 5, which the
  // rewrite below names, and that makes it 6.
  expect(outcome(rename(), { [note.id]: 3 })).toBe('saved')
  expect(outcome(rewrite, { [note.id]: 5 })).toBe('saved')

  // What only holds something is not compared: it never changes with its contents.
  expect(outcome(newNote('Second', folder.id), { [folder.id]: 77 })).toBe('saved')
  const known = newNote('Known', folder.id)
  // Null says that the sender expects no item with this id. That holds once; on the next line the
  // item exists.
  expect(outcome(known, { [known.id]: null, [folder.id]: 1 })).toBe('saved')
  expect(outcome(known, { [known.id]: null })).toBe('conflict')

  // Deleting a folder is refused when something in it changed that the sender has not seen.
  const remove = { type: 'delete', id: folder.id } as const
  expect(outcome(remove, { [folder.id]: 1, [note.id]: 1 })).toBe('conflict')
  // The note is at 6 after its creation, a rename, two rounds of typing, another rename and the
  // rewrite.
  expect(outcome(remove, { [folder.id]: 1, [note.id]: 6 })).toBe('saved')
  // The folder is deleted by now. Its contents would not matter to the comparison, but its being
  // gone does.
  expect(outcome(newNote('Late', folder.id), { [folder.id]: 1 })).toBe('conflict')
})
