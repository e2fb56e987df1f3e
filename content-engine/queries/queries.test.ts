/*
 * Tests what a store answers to readers: folder lists, the change feed, search, the trash and the
 * forgetting of old changes. Each test gets a new store in memory whose clock reads the shared
 * variable now, so moving that variable moves the store's time. Notes are saved a minute apart,
 * which gives them distinct times, and the feed's expected sequence numbers count every save since
 * the store was made.
 */
import { randomUUID } from 'node:crypto'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { beforeEach, describe, expect, test } from 'vitest'
import { createStore } from '../index.ts'
import { inboxIdOf } from '../store/file.ts'
import type { Store } from '../surface.ts'
import { newTask } from '../test/planning.ts'
import { save, servicesInMemory } from '../testing.ts'

const viewer = {}
let now: Date
let store: Store
let storeId: string
let inboxId: string

beforeEach(() => {
  now = new Date('2027-01-01T12:00:00Z')
  storeId = randomUUID()
  inboxId = inboxIdOf(storeId)
  const identity = { kind: 'personal', storeId, role: 'origin' } as const
  store = createStore(':memory:', identity, servicesInMemory({ clock: () => now }))
})

/** Each note is a minute younger than the one before. */
function note(
  title: string,
  text = '',
  parentId = inboxId,
  document = contentDocument(text),
): string {
  now = new Date(now.getTime() + 60_000)
  const id = randomUUID()
  save(store, [{ type: 'create-page', id, parentId, title, document }])
  return id
}

test('a long folder is listed in pages that go on even after an item that is gone', () => {
  // Twelve notes of 900,000 characters come to 10.8 million, more than the 8,388,608 units of
  // PAGE_SIZE, so one answer can't hold them all.
  const root = { type: 'root', version: 1, children: [], style: 'x'.repeat(900_000) }
  const large = { version: 1, editorState: JSON.stringify({ root }) } as const
  const ids = Array.from({ length: 12 }, (_, n) => note(`Note ${n}`, '', inboxId, large))
  const list = (after?: string) =>
    store.request({ method: 'list', storeId, parentId: inboxId, ...(after && { after }) }, viewer)
  const first = list()
  expect(first.next).toBeDefined()
  // The deleted note is the very one that the cursor names. The second page has to go on from its
  // place without finding the item itself.
  save(store, [{ type: 'delete', id: first.next ?? '' }])
  const second = list(first.next)
  expect([...first.resources, ...second.resources].map(({ id }) => id)).toEqual(ids)
  expect(second.next).toBeUndefined()
  // An id that the store never had is refused, unlike that of a deleted item.
  expect(() => list(randomUUID())).toThrow()
})

test('the feed gives every change once, in order, with items as they stand now', () => {
  const id = note('First name')
  // With these 120 renames the feed holds 122 changes: one that is there before the note, the
  // note's creation and the renames.
  for (let n = 0; n < 120; n++) save(store, [{ type: 'rename', id, title: `Name ${n}` }])
  const changes = (after: number) => store.request({ method: 'changes', storeId, after }, viewer)
  const first = changes(0)
  expect(first.changes).toHaveLength(100)
  const rest = changes(first.cursor)
  const sequences = [...first.changes, ...rest.changes].map(({ receipt }) => receipt.sequence)
  expect(sequences).toEqual(Array.from({ length: 122 }, (_, n) => n + 1))
  // The second change is the note's creation, yet it carries the note as it stands now: revision
  // 121 is 1 for the creation and 120 for the renames.
  expect(first.changes[1]!.resources).toMatchObject([{ id, title: 'Name 119', revision: 121 }])
  expect(changes(rest.cursor)).toEqual({ changes: [], cursor: 122 })
  // After 121 just one change is left, the last rename, so the answer has a single entry.
  const open = { method: 'changes' as const, storeId, after: 121, open: [id] }
  const [untold] = store.request(open, viewer).changes
  const document = { version: 1, editorState: '' }
  expect(untold?.resources).toMatchObject([{ id, title: 'Name 119', document }])
  expect(store.announcements(121)).toEqual([{ sequence: 122, workIds: [inboxId] }])
})

describe('a search', () => {
  const find = (text: string, kinds = ['work', 'page', 'folder', 'file']) =>
    store.search({ text, kinds, limit: 50 }, viewer).map(({ title }) => title)

  test('looks for every word, without regard to case, accents or what it might mean to the index', () => {
    note('Plano de Ação', 'Comprar maçãs para a avó')
    note('Groceries', 'Comprar pão; o plano fica para depois')
    // Quotes, AND, NEAR, the star and the minus could be read as operators by a full-text index.
    // Here they have to count as plain text, both in what is stored and in what is asked.
    note('Odd "quotes" AND* (such)', 'NEAR -not: this')
    expect(find('ACAO')).toEqual(['Plano de Ação'])
    expect(find('avo comprar')).toEqual(['Plano de Ação'])
    // A match in the title comes before one in the text, although Groceries was saved later.
    expect(find('plano')).toEqual(['Plano de Ação', 'Groceries'])
    expect(find('"quotes" and*')).toEqual(['Odd "quotes" AND* (such)'])
    expect(find('-not:')).toEqual(['Odd "quotes" AND* (such)'])
    // Every word has to match. In Groceries the first one begins "depois", but nothing there
    // begins with the second.
    expect(find('de aç')).toEqual(['Plano de Ação'])
    expect(find('%')).toEqual([])
    expect(find('   ')).toEqual([])
  })

  test('knows words of one and two characters, and signs with a plain form, in titles and texts', () => {
    note('Holidays', 'Our trip to Rome is in May')
    note('Reunião', 'Segue a ata da reunião de C#')
    note('旅行', '東京へ行く予定')
    note('Straße nach Łódź', 'Smørrebrød, œuvres')
    note('Κήπος', 'И ещё ёлка')
    note('Ana’s wishes', '２０２７年 – ﾃｽﾄ')
    // In the last of these, one word stands in the text and the other begins the title, so a match
    // may be spread over both.
    for (const text of ['trip to Rome', 'to', 'is holi']) expect(find(text)).toEqual(['Holidays'])
    expect(find('ata da reunião')).toEqual(['Reunião'])
    expect(find('c#')).toEqual(['Reunião'])
    // The last query asks for its parts in the reverse of their order in the text, and its second
    // part is found in the middle of a run without spaces.
    for (const text of ['旅行', '東京', '行く 京']) expect(find(text)).toEqual(['旅行'])
    // These letters don't lose a mark, they change into others: ß becomes ss, ł becomes l, ø
    // becomes o and œ becomes oe.
    for (const text of ['strasse', 'LODZ smorre', 'oeuvres']) {
      expect(find(text)).toEqual(['Straße nach Łódź'])
    }
    for (const text of ["ana's", '2027年', 'テスト']) expect(find(text)).toEqual(['Ana’s wishes'])
    for (const text of ['κηπος', 'елка']) expect(find(text)).toEqual(['Κήπος'])
  })

  test('lets no kind keep another one out, and begins with titles that begin alike', () => {
    // Sixty matching tasks would fill the limit of 50 by themselves, so the two pages can appear
    // among the hits only if each kind gets some room.
    for (let n = 0; n < 60; n++) {
      const task = newTask({ title: `Call Ana ${n}` })
      save(store, [{ type: 'create-task', id: randomUUID(), parentId: inboxId, task }])
    }
    for (const title of ['Ana’s birthday plan', 'Oh Ana', 'Ideas']) note(title)
    const hits = store.search({ text: 'ana', kinds: ['page', 'task'], limit: 50 }, viewer)
    expect(hits).toHaveLength(50)
    // The title that begins with the word goes first, although the other was saved after it.
    expect(hits.filter(({ kind }) => kind === 'page').map(({ title }) => title)).toEqual([
      'Ana’s birthday plan',
      'Oh Ana',
    ])
  })

  test('shows the text around the first match as it was written', () => {
    // Letters that take more or less room without their accents, over many stretches of the text.
    note('Diary', `${'전에 befo\u0301re é '.repeat(1000)}The Café was open. ${'after '.repeat(60)}`)
    const hit = store.search({ text: 'cafe', kinds: ['page'], limit: 5 }, viewer)[0]!
    // The match is found in folded text, where a letter with a separate accent takes one unit and
    // not two, so places differ from those in the written text. Finding the word at unit 40 of the
    // 200 shows that the place was carried back before the excerpt was cut.
    expect(hit.excerpt).toHaveLength(200)
    expect(hit.excerpt.indexOf('Café')).toBe(40)
    expect(hit).toMatchObject({ owner: 'General', workId: inboxId })
  })

  test('leaves out what is deleted, archived or in such a Desk', () => {
    const work = randomUUID()
    save(store, [{ type: 'create-work', id: work, title: 'Garden' }])
    const inside = note('Garden plan', '', work)
    expect(find('garden')).toEqual(['Garden', 'Garden plan'])
    // Just the Desk is changed here. The note in it stays as it was and still drops out of the
    // search.
    save(store, [{ type: 'archive-work', id: work }])
    expect(find('garden')).toEqual([])
    // Restoring brings both back, so what is missing after the next save is missing because of the
    // note's own deletion.
    save(store, [{ type: 'restore-work', id: work }])
    save(store, [{ type: 'delete', id: inside }])
    expect(find('garden')).toEqual(['Garden'])
  })

  test('looks into text files, and finds which of some files hold a text', () => {
    const files = ['Sowing in März', 'Harvest'].map((text) => {
      const upload = { mediaType: 'text/plain', base64: Buffer.from(text).toString('base64') }
      const id = randomUUID()
      save(store, [{ type: 'create-file', id, parentId: inboxId, title: 'notes.txt', upload }])
      return id
    })
    expect(find('marz')).toEqual(['notes.txt'])
    const inFiles = (text: string, ids = files) =>
      store.request({ method: 'file-text', query: { storeId, ids, text } }, viewer).hits
    expect(inFiles('MARZ in')).toEqual([{ id: files[0], excerpt: 'Sowing in März' }])
    // Both files have this word in their title, but this method looks at their contents alone.
    expect(inFiles('notes')).toEqual([])
    expect(inFiles('sowing', [files[1]!])).toEqual([])
  })

  test('in recent order begins with what was saved last', () => {
    const first = ['First', 'Second', 'Third'].map((title) => note(title))[0]!
    now = new Date(now.getTime() + 60_000)
    // The rename makes the oldest note the one saved last. With a limit of 2, Third follows it and
    // Second falls off the end.
    save(store, [{ type: 'rename', id: first, title: 'First again' }])
    const recent = { text: '', kinds: ['canvas', 'page'], limit: 2, order: 'recent' } as const
    const titles = store.search({ ...recent, kinds: [...recent.kinds] }, viewer).map((h) => h.title)
    expect(titles).toEqual(['First again', 'Third'])
  })
})

test('what lay in the trash for thirty days goes, after a copy was kept', () => {
  const old = note('Old')
  const young = note('Young')
  save(store, [{ type: 'delete', id: old }])
  now = new Date(now.getTime() + 86_400_000)
  save(store, [{ type: 'delete', id: young }])
  const listed = () => store.request({ method: 'trash', storeId }, viewer).map(({ id }) => id)
  const copies: string[][] = []
  const erase = () => store.eraseExpired(now, () => copies.push(listed()))
  // One day has passed since the first deletion, so this is thirty days after it less one
  // millisecond. Nothing is due yet, and no copy is asked for.
  now = new Date(now.getTime() + 29 * 86_400_000 - 1)
  erase()
  expect(copies).toEqual([])
  // Now it is thirty days and one millisecond for the first note, but a day less for the second.
  now = new Date(now.getTime() + 2)
  erase()
  // The callback read the trash while both notes were still in it, so the copy is made before
  // anything is erased.
  expect(copies).toEqual([[young, old]])
  expect(listed()).toEqual([young])
})

test('the feed forgets what it said of long ago, and still tells of every item', () => {
  const [busy, quiet] = [note('Busy'), note('Quiet')]
  const rename = (title: string) => save(store, [{ type: 'rename', id: busy, title }]).sequence
  const [early, late] = [rename('Early'), rename('Late')]
  const heard = (after: number) =>
    store
      .request({ method: 'changes', storeId, after }, viewer)
      .changes.map(({ receipt, resources }) => [receipt.sequence, ...resources.map(({ id }) => id)])
  // Nothing is old enough yet, so this call leaves the answers as they were.
  store.forgetTouched()
  expect(heard(early - 1)).toEqual([
    [early, busy],
    [late, busy],
  ])
  now = new Date(now.getTime() + 91 * 86_400_000)
  store.forgetTouched()
  // After 91 days the early change still has its receipt but no longer names the note. The late
  // one does, being the last change of that note.
  expect(heard(early - 1)).toEqual([[early], [late, busy]])
  // The creation of this note is also its last change, so a reader that starts from 0 still hears
  // of it.
  expect(heard(0).flat()).toContain(quiet)
})
