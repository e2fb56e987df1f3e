/*
 * Runs a store in memory through what happens when several windows, agents and uploads change the
 * same document. Each test starts with a fresh store and identity from beforeEach, which the
 * helpers read from shared variables. An OpenDocument plays an editor: typing gathers in its
 * unsaved updates, save() sends them to the store, and read() brings in what others saved. The
 * tests then compare the window with what the store answers, down to revisions, versions, bytes
 * and encoded states.
 */
import { randomUUID } from 'node:crypto'
import type { ContentResource } from '@zarvo/content-domain/resources'
import type { ContentCommand, ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument, contentDocumentText } from '@zarvo/contracts/daemon/content/rich-document'
import { $getRoot, $getSelection, $isRangeSelection } from 'lexical'
import { beforeEach, expect, test } from 'vitest'
import { applyUpdate, Doc, encodeStateAsUpdate, XmlText } from 'yjs'
import { createStore } from '../index.ts'
import { inboxIdOf } from '../store/file.ts'
import type { Store, StoreIdentity } from '../surface.ts'
import { OpenDocument } from '../test/open-document.ts'
import { operationFor, save, servicesInMemory } from '../testing.ts'

const viewer = {}
let identity: StoreIdentity
let store: Store
let parentId: string

beforeEach(() => {
  const storeId = randomUUID()
  identity = { kind: 'personal', storeId, role: 'origin' }
  store = createStore(':memory:', identity, servicesInMemory())
  // The inbox's id follows from the store's id, so no request is needed to learn it. It is the
  // parent of what the tests create, and has an Overview to write in.
  parentId = inboxIdOf(storeId)
})

function newPage(text: string): string {
  const id = randomUUID()
  save(store, [
    { type: 'create-page', id, parentId, title: 'Page', document: contentDocument(text) },
  ])
  return id
}

function newFile(bytes: Buffer, mediaType = 'text/plain'): string {
  const id = randomUUID()
  const upload = { mediaType, base64: bytes.toString('base64') }
  save(store, [{ type: 'create-file', id, parentId, title: 'a.txt', upload }])
  return id
}

const referenceTo = (resourceId: string) => ({ storeId: identity.storeId, resourceId })

function read(id: string): ContentResource {
  return store.request({ method: 'read', reference: referenceTo(id) }, viewer)
}

function textOf(id: string): string {
  const item = read(id)
  if (item.kind === 'work') return contentDocumentText(item.overview)
  return contentDocumentText('document' in item ? item.document : undefined)
}

function bytesOf(id: string): Buffer {
  const item = read(id)
  if (item.kind !== 'file') throw new Error('Only files have bytes.')
  // A download names a version, so the item is read first to learn its current one.
  const reference = { ...referenceTo(id), versionId: item.currentVersion.id }
  return Buffer.from(store.request({ method: 'download', reference }, viewer).base64, 'base64')
}

/**
 * The second parameter lets the last test ask another store, which works because both share one
 * identity.
 */
const stateOf = (id: string, of = store) =>
  of.request({ method: 'document-state', storeId: identity.storeId, id }, viewer)

/** How the store answers one change, or that it saved it. */
function outcomeOf(...commands: ContentCommand[]): string {
  // A refusal comes back in the outcome, so that tests can compare its code, such as "invalid".
  const outcome = store.apply(operationFor(store, commands), { viewer })
  return outcome.status === 'saved' ? 'saved' : outcome.error.code
}

test('what two windows type is merged, and the item says so', () => {
  const id = newPage('one two')
  // Both windows open before either types, so neither knows of the other's change. Offset 3 is the
  // end of "one" and 7 the end of "one two", which makes "one and two three".
  const [mine, yours] = [new OpenDocument(store, id), new OpenDocument(store, id)]
  mine.type('one', 3, ' and')
  yours.type('one', 7, ' three')
  mine.save()
  yours.save()
  // The new page has revision 1, and each of the two saves adds one.
  expect([textOf(id), read(id).revision]).toEqual(['one and two three', 3])
  mine.read()
  yours.read()
  expect([mine.page, yours.page]).toEqual(['one and two three', 'one and two three'])
  // The page was created without "and two", so this finds it only if the search rows were
  // rewritten with the update.
  expect(store.search({ text: 'and two', kinds: ['page'], limit: 1 }, viewer)).toHaveLength(1)
})

test('changes that arrive in the wrong order end in the same text', () => {
  const id = newPage('')
  const window = new OpenDocument(store, id)
  for (const [at, word] of ['one', 'two', 'three'].entries()) window.write(at, word)
  // The newest update now comes first and is saved alone, before those it builds on. The rest
  // follow later, still in reverse.
  window.unsaved.reverse()
  const [last, ...earlier] = window.unsaved
  window.unsaved = [last!]
  window.save()
  // It waits for what it follows, and nothing of it is lost meanwhile.
  expect([textOf(id), read(id).revision]).toEqual(['', 1])
  window.unsaved = earlier
  window.save()
  expect(textOf(id)).toBe('one\ntwo\nthree')
  // A window opened afresh has nothing but the store's state to go by, so it shows whether that
  // state is complete.
  expect(new OpenDocument(store, id).page).toBe(window.page)
})

test('what an agent writes over a page appears in an open window, with the caret in place', () => {
  const id = newPage('first\nsecond\nthird')
  const window = new OpenDocument(store, id)
  window.type('third', 0, 'my ')
  window.editor.update(
    () => {
      // The second text node is "second", so the caret stands between "sec" and "ond". The update
      // is discrete, which commits it before the agent writes.
      $getRoot().getAllTextNodes()[1]!.select(3, 3)
    },
    { discrete: true },
  )
  // The agent doesn't know of "my ", which is still unsaved in the window. Its text adds a line,
  // changes one and repeats the others as they were.
  const document = contentDocument('new\nfirst, changed\nsecond\nthird')
  const by = { kind: 'agent', label: 'Scribe' } as const
  save(store, [{ type: 'set-page', id, document }], { viewer, by })
  expect(read(id)).toMatchObject({ document, editedBy: by })
  // Reading comes before saving, so the agent's change has to merge into a window that still holds
  // typing of its own.
  window.read()
  window.save()
  // The window puts a blank line between paragraphs where the store's text has a single line
  // break.
  expect(window.page).toBe('new\n\nfirst, changed\n\nsecond\n\nmy third')
  expect(textOf(id)).toBe('new\nfirst, changed\nsecond\nmy third')
  const caret = window.editor.read(() => {
    const selection = $getSelection()
    return (
      $isRangeSelection(selection) && [
        selection.anchor.getNode().getTextContent(),
        selection.anchor.offset,
      ]
    )
  })
  // "second" has moved from the second paragraph to the third, and the caret went with it instead
  // of staying at a fixed place in the page.
  expect(caret).toEqual(['second', 3])
})

test('an Overview and a folder are written together like a page', () => {
  const id = randomUUID()
  // The folder is created without a document, so writing has to work from nothing.
  save(store, [{ type: 'create-folder', id, parentId, title: 'Folder' }])
  for (const item of [id, parentId]) {
    const window = new OpenDocument(store, item)
    window.write(0, 'typed')
    window.save()
    expect(textOf(item)).toBe('typed')
  }
  const overview = contentDocument('written over')
  save(store, [{ type: 'set-overview', id: parentId, overview }])
  expect(new OpenDocument(store, parentId).page).toBe('written over')
})

test('a text file comes back byte for byte, but for what was typed', () => {
  const id = newFile(Buffer.from('\ufeffone\r\ntwo\r\n'))
  const [mine, yours] = [new OpenDocument(store, id), new OpenDocument(store, id)]
  expect(stateOf(id).format).toBe('text-1')
  // Offsets count the byte order mark and both characters of a line end: 4 is right after "one"
  // and 9 right after "two".
  mine.text.insert(4, '!')
  yours.text.insert(9, '?')
  mine.save()
  yours.save()
  expect(bytesOf(id)).toEqual(Buffer.from('\ufeffone!\r\ntwo?\r\n'))
  const upload = { mediaType: 'text/plain', base64: Buffer.from('one\nmore').toString('base64') }
  save(store, [{ type: 'replace-file', id, upload }])
  // This window hasn't read the replacement yet. What it types in front of the old text must still
  // end up in front of the new one.
  mine.text.insert(0, '> ')
  mine.save()
  mine.read()
  expect([mine.text.toString(), bytesOf(id).toString()]).toEqual(['> one\nmore', '> one\nmore'])
})

test('what is typed into a file within some minutes is one version of it', () => {
  const id = newFile(Buffer.from(''))
  const type = (text: string, time: string) => {
    // Each call opens a new window, so the text is added to the end of whatever the file holds by
    // then, an upload included.
    const window = new OpenDocument(store, id, { viewer, at: new Date(`2027-01-01T${time}Z`) })
    window.text.insert(window.text.length, text)
    window.save()
  }
  type('a', '10:01')
  type('b', '10:09')
  type('c', '10:11')
  const upload = { mediaType: 'text/plain', base64: btoa('new') }
  const at = new Date('2027-01-01T10:12Z')
  save(store, [{ type: 'replace-file', id, upload }], { viewer, at })
  type('!', '10:13')
  type('?', '10:14')
  const reference = referenceTo(id)
  const texts = store.request({ method: 'versions', reference }, viewer).map((version) => {
    const ofVersion = { ...reference, versionId: version.id }
    const { base64 } = store.request({ method: 'download', reference: ofVersion }, viewer)
    return [version.number, atob(base64)]
  })
  // "b" joins the version of "a" eight minutes later, but "c" starts another just two minutes
  // after "b", so further typing doesn't keep a version open. The upload is a version by itself:
  // "!" comes a minute later and still starts the fifth.
  expect(texts).toEqual([
    [5, 'new!?'],
    [4, 'new'],
    [3, 'abc'],
    [2, 'ab'],
    [1, ''],
  ])
})

test('what cannot be written together is refused', () => {
  const binary = newFile(Buffer.from([0, 1, 2]), 'application/octet-stream')
  expect(() => stateOf(binary)).toThrow('This file isn’t a text.')
  const text = newFile(Buffer.from('text'))
  // The window opens while the file is still a text, so the refusal has to come when it saves and
  // not just when a document is opened.
  const window = new OpenDocument(store, text)
  const upload = { mediaType: 'application/octet-stream', base64: 'AAEC' }
  save(store, [{ type: 'replace-file', id: text, upload }])
  window.text.insert(0, 'late')
  expect(() => window.save()).toThrow('This file isn’t a text.')

  const page = newPage('gone')
  save(store, [{ type: 'delete', id: page }])
  expect(() => stateOf(page)).toThrow('This item was deleted.')
  expect(() => stateOf(randomUUID())).toThrow('This item isn’t here any more.')
})

test('a change that no editor could show leaves the document as it was', () => {
  const id = newPage('sound')
  const before = stateOf(id)
  const doc = new Doc()
  applyUpdate(doc, Buffer.from(before.state, 'base64'))
  const unknown = new XmlText()
  // The update is sound for Yjs and fails only by its content, a type of node that no editor has.
  // The garbage below can't even be read as an update, and both give the same code.
  unknown.setAttribute('__type', 'unheard-of')
  doc.get('root', XmlText).insertEmbed(0, unknown)
  const update = Buffer.from(encodeStateAsUpdate(doc)).toString('base64')
  expect(outcomeOf({ type: 'update-document', id, update })).toBe('invalid')
  expect(outcomeOf({ type: 'update-document', id, update: btoa('garbage') })).toBe('invalid')
  // What fits goes too, when the rest of its operation does not.
  const other = new OpenDocument(store, id)
  other.type('sound', 0, 'un')
  const typed = other.unsaved[0]!
  // No item has this id, so the rename fails and must take the valid update before it down too.
  const rename = { type: 'rename', id: randomUUID(), title: 'Nobody' } as const
  expect(outcomeOf({ type: 'update-document', id, update: typed }, rename)).toBe('invalid')
  // The encoded state is compared besides the text, since a change could stay in the document
  // without showing in its text.
  expect([stateOf(id), textOf(id)]).toEqual([before, 'sound'])
  // The update is still among the unsaved ones, as only a copy was sent. That it can be saved now
  // shows that the rename was what failed.
  other.save()
  expect(textOf(id)).toBe('unsound')
})

test('the same operations make the same documents elsewhere', () => {
  const applied: ContentOperation[] = []
  // The same identity gives the same inbox, so the operations fit this store without any change.
  const there = createStore(':memory:', identity, servicesInMemory())
  const id = randomUUID()
  const page = { type: 'create-page', id, parentId, title: 'Page' } as const
  const at = new Date('2027-01-01T00:00:00Z')
  const apply = (...commands: ContentCommand[]) => {
    const operation = operationFor(store, commands)
    applied.push(operation)
    expect(store.apply(operation, { viewer, at }).status).toBe('saved')
  }
  apply({ ...page, document: contentDocument('one\ntwo') })
  const window = new OpenDocument(store, id)
  window.type('two', 3, ' three')
  // Taking the updates out of the window sends them through apply, which records them for the
  // replay; window.save() would leave them out of the list.
  const updates = window.unsaved.splice(0)
  for (const update of updates) apply({ type: 'update-document', id, update })
  apply({ type: 'set-page', id, document: contentDocument('one, changed\ntwo three\nfour') })
  for (const operation of applied) there.apply(operation, { viewer, at })
  // States hold the ids that Yjs gives to writers as well as the text, so an id picked by chance
  // while an operation is applied would make the two stores differ here.
  expect(stateOf(id, there)).toEqual(stateOf(id))
})
