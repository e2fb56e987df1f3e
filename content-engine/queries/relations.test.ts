/*
 * Tests how relations are read from either end, and how items are grouped when they are reached
 * through records. Each test saves content by commands, then asks for relations or connected items
 * and compares the answers. Most use the store and Desk that are made anew before each test; the
 * last two build a workspace with its own people, and a service that joins a personal store to a
 * workspace one.
 */
import { randomUUID } from 'node:crypto'
import type { RelationEntry } from '@zarvo/content-domain/answers'
import type {
  ConnectedQuery,
  RelationsQuery,
} from '@zarvo/contracts/daemon/content/content-queries'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { beforeEach, expect, test } from 'vitest'
import { bases } from '../test/bases.ts'
import { mentioning } from '../test/documents.ts'
import { newEvent, newTask } from '../test/planning.ts'
import { ana, ben, design, general, workspace } from '../test/workspace.ts'
import { contentServiceInMemory, save } from '../testing.ts'

let here: ReturnType<typeof bases>
let desk: string

beforeEach(() => {
  here = bases()
  desk = here.desk()
})

/**
 * The default store is looked up at each call, so it is the current test's. Tests with other
 * stores have to pass their id.
 */
const ref = (resourceId: string, storeId = here.storeId) => ({ storeId, resourceId })

function relations(id: string, query: Partial<RelationsQuery> = {}) {
  const { store } = here
  const asked: RelationsQuery = { ref: ref(id), direction: 'all', ...query }
  return store.request({ method: 'relations', query: asked }, {})
}

const connected = (id: string, query: Partial<ConnectedQuery> = {}) =>
  here.store.request({ method: 'connected', query: { ref: ref(id), ...query } }, {})

/**
 * Gives the command without saving it, so that a test can use the id first or save several
 * commands together.
 */
const page = (title: string, document = contentDocument(), parentId = desk): ContentCommand => ({
  type: 'create-page',
  id: randomUUID(),
  parentId,
  title,
  document,
})

const task = (parentId = desk) =>
  here.made({ type: 'create-task', id: randomUUID(), parentId, task: newTask() })

const about = (subject: string, object: string): ContentCommand => ({
  type: 'add-relation',
  id: randomUUID(),
  subject: ref(subject),
  predicate: 'about',
  object: ref(object),
})

test('a note that mentions a task shows on the task as soon as it is saved', () => {
  const id = task()
  const note = here.made(page('Plan', mentioning(id, 'the task')))
  // Asked from the task's side, so the relation that the note's text makes is an incoming one.
  const item = relations(id).items[0]!
  expect(item).toMatchObject({
    predicate: 'links_to',
    label: 'links to',
    inverseLabel: 'linked from',
    direction: 'incoming',
    subject: ref(note),
    ends: { subject: { available: true, kind: 'page', title: 'Plan', workId: desk } },
    addedBy: 'document',
    evidence: { source: ref(note), quote: { exact: 'the task', prefix: 'See ' }, found: true },
  })
  // A relation that comes from a document has no revision of its own, unlike the one that a
  // command adds in a later test.
  expect(item).not.toHaveProperty('revision')
  // The same relation has the same id from both ends; only the direction turns.
  expect(relations(note).items).toMatchObject([{ id: item.id, direction: 'outgoing' }])
  // The relation goes with the mention: replacing the document is enough, and no command removes
  // it.
  here.save({ type: 'set-page', id: note, document: contentDocument('Nothing') })
  expect(relations(id).items).toEqual([])
})

test('what other content implies shows from both ends', () => {
  const [blocker, parent] = [task(), task()]
  const child = task(parent)
  const mode = 'enforced' as const
  here.save({
    type: 'set-task-dependencies',
    id: child,
    dependencies: [{ id: 'link', targetId: blocker, mode }],
  })
  const otherDesk = here.desk()
  const tasks = [{ taskId: child, workId: desk }]
  const event = here.made({
    type: 'create-calendar-event',
    id: randomUUID(),
    parentId: desk,
    event: newEvent({ tasks, desks: [otherDesk] }),
  })
  const [canvas, from, to] = [randomUUID(), randomUUID(), randomUUID()]
  const card = (id: string, target: string) => ({
    id,
    target: ref(target),
    layout: { x: 0, y: 0, width: 300, height: 300 },
  })
  // The connection joins the ids of the cards, not those of the task and the event, so it comes
  // after both cards.
  here.save(
    { type: 'create-canvas', id: canvas, parentId: desk, title: 'Map', preset: 'blank' },
    { type: 'add-canvas-card', id: canvas, card: card(from, child) },
    { type: 'add-canvas-card', id: canvas, card: card(to, event) },
    {
      type: 'add-canvas-connection',
      id: canvas,
      connection: { id: randomUUID(), from, to, label: '' },
    },
  )
  const seen = (id: string) =>
    relations(id)
      .items.map(({ direction, provenance }) => `${direction} ${provenance}`)
      .toSorted()
  // None of these five was added as a relation. The connection is outgoing because the child's
  // card is the one it starts from.
  expect(seen(child)).toEqual([
    'incoming calendar-task',
    'incoming canvas-card',
    'outgoing canvas-connection',
    'outgoing task-dependency',
    'outgoing task-parent',
  ])
  expect([seen(blocker), seen(parent), seen(otherDesk)]).toEqual([
    ['incoming task-dependency'],
    ['incoming task-parent'],
    ['incoming calendar-desk'],
  ])
  const paged: string[] = []
  // An undefined cursor asks for the first page and null marks the end, so the loop has to tell
  // the two apart.
  for (let cursor: string | null | undefined; cursor !== null;) {
    const page = relations(child, { limit: 1, ...(cursor !== undefined && { cursor }) })
    paged.push(...page.items.map(({ id }) => id))
    cursor = page.next
  }
  // Pages of one item, put together, keep the order of the whole list, with nothing lost or
  // doubled.
  expect(paged).toEqual(relations(child).items.map(({ id }) => id))
  const { items } = relations(child, { predicate: 'connects_to' })
  expect(items).toMatchObject([{ via: { title: 'Map' } }])
  const usage = here.store
    .request({ method: 'predicates', storeId: here.storeId }, {})
    .filter(({ source }) => source === 'native')
    .map((predicate) => predicate.usage)
  // The 2 is for the canvas cards, one for the task and one for the event. The other five kinds
  // were each used once.
  expect(usage).toEqual([1, 1, 2, 1, 1, 1])
})

test('a relation outlives a deleted end, and goes on in pages after a removed one', () => {
  const target = here.made(page('Target'))
  const notes = ['A', 'B', 'C'].map((title) => here.made(page(title)))
  const ids = notes.map((id) => here.made(about(id, target)))
  // Deletes the note at one end and not the relation, which stays in the list with that end marked
  // as unavailable.
  here.save({ type: 'delete', id: notes[0]! })
  const first = relations(target, { limit: 1 })
  // The newest relation comes first, so a page of one holds that of C, and its id is the cursor.
  expect(first).toMatchObject({ items: [{ id: ids[2], addedBy: 'user' }], next: ids[2] })
  // Removes the relation that the cursor names. The next page still has to go on from where it
  // stood.
  here.save({ type: 'remove-relation', id: ids[2]! })
  const rest = relations(target, { cursor: ids[2] })
  expect(rest.next).toBeNull()
  expect(rest.items.map(({ id, ends }) => [id, ends.subject.available])).toEqual([
    [ids[1], true],
    [ids[0], false],
  ])
  // Erasing the deleted note for good takes its relation along, so just that of B is left. The id
  // passed as workId is the note's own.
  here.store.request({ method: 'purge', storeId: here.storeId, workId: notes[0]! }, {})
  expect(relations(target).items.map(({ id }) => id)).toEqual([ids[1]])
})

test('what reaches an item through its records is grouped by what it is', () => {
  const base = here.base()
  const person = here.ruzavure(base, 'Person', { pluralName: 'People' })
  const company = here.ruzavure(base, 'Company', { pluralName: 'Companies' })
  const acme = here.record(base, 'Acme', [company])
  const people = ['Ana', 'Ben', 'Cleo', 'Dan'].map((title) => here.record(base, title, [person]))
  // Acme is the hub: four people and the Desk all point at it, and so reach each other through it.
  here.save(...people.map((id) => about(id, acme)), about(desk, acme))
  const notes = [
    here.made(page('About Ana', mentioning(people[0]!, 'Ana'))),
    here.made(page('About Acme', mentioning(acme, 'Acme'))),
  ]
  const todo = task()
  here.save(about(todo, people[0]!), about(todo, people[1]!))

  // What is tied to Ana herself comes under direct, and what she reaches through Acme comes in
  // groups. The count of 3 is Ben, Cleo and Dan, without Ana.
  expect(connected(people[0]!)).toMatchObject({
    direct: { [acme]: `ruzavure:${company}`, [notes[0]!]: 'mentions', [todo]: 'tasks' },
    groups: [
      { key: `ruzavure:${person}`, label: 'People', count: 3, next: null },
      { key: 'desks', count: 1 },
      { key: 'mentions', items: [{ title: 'About Acme', through: [{ title: 'Acme' }] }] },
    ],
  })
  // The task is about two of Acme's people. It counts once, and both are named as the ways to it.
  const group = connected(acme).groups[0]!
  expect(group).toMatchObject({ key: 'tasks', count: 1 })
  expect(group.items[0]!.through.map(({ title }) => title).toSorted()).toEqual(['Ana', 'Ben'])

  const key = `ruzavure:${person}` as const
  // The Desk reaches four people through Acme. The first page takes three and the second the last
  // one, in the reverse of the order in which they were saved.
  const page1 = connected(desk, { group: key, limit: 3 }).groups[0]!
  const page2 = connected(desk, { group: key, cursor: page1.next ?? '' }).groups[0]!
  expect([...page1.items, ...page2.items].map(({ title }) => title)).toEqual([
    'Dan',
    'Cleo',
    'Ben',
    'Ana',
  ])
  // A group that is asked for by its key is answered even when nothing is in it.
  expect(connected(desk, { group: 'files' }).groups).toMatchObject([{ items: [], count: 0 }])
})

test('a relation never says what stands in an item that its reader may not see', () => {
  const { store, storeId, as, make } = workspace()
  const work = (teamspace: typeof general) =>
    make({ type: 'create-work', id: randomUUID(), title: 'Desk', teamspace })
  // Ana can read both Desks and Ben just the first, which is what the answers below turn on.
  const [open, closed] = [work(general), work(design)]
  const shared = make(page('Shared', contentDocument(), open))
  const secret = make(page('Secret', mentioning(shared, 'Shared'), closed))
  // Units 0 to 3 are the word with which the mentioning text begins, so the quote can be found
  // again in the secret page.
  const quote = { exact: 'See', prefix: '', suffix: '', start: 0, end: 3 }
  const made = save(
    store,
    [
      {
        type: 'add-relation',
        id: randomUUID(),
        subject: ref(secret, storeId),
        predicate: 'references',
        object: ref(shared, storeId),
        evidence: { source: ref(secret, storeId), revision: 1, quote },
      },
    ],
    { ...as(ana), by: { kind: 'agent', label: 'Helper' } },
  )
  const query: RelationsQuery = { ref: ref(shared, storeId), direction: 'incoming' }
  const seenBy = (accountId: string): RelationEntry[] =>
    store.request({ method: 'relations', query }, { accountId }).items
  // Ana gets both relations: the one that was added and the one that the mention in the secret
  // page makes.
  expect(seenBy(ana)).toMatchObject([
    { addedBy: { label: 'Helper' }, evidence: { found: true }, revision: 1 },
    { predicate: 'links_to' },
  ])
  // For Ben the mention is left out, since it exists only in a document that he can't read.
  expect(seenBy(ben)).toHaveLength(1)
  const seen = seenBy(ben)[0]!
  // The save's answer has revisions by id, so finding the id there shows that this is the relation
  // that was added.
  expect(seen.id in made.revisions).toBe(true)
  // The end keeps its reference and nothing else: neither a title nor a kind reaches Ben.
  expect(seen.ends.subject).toEqual({ ref: ref(secret, storeId), available: false })
  // The evidence would quote the secret page, so it has to be absent and not just marked as not
  // found.
  expect(seen).not.toHaveProperty('evidence')
  expect(seen).not.toHaveProperty('revision')
})

test('items of one store show what others say of them', async () => {
  const { store: team, storeId: teamId } = workspace()
  const service = contentServiceInMemory({
    viewer: { accountId: ana },
    workspaces: [{ ...team.identity }],
  })
  const personal = service.store
  // The personal store comes first in the list and the workspace second.
  const workspaceStore = service.stores.all()[1]!
  const work = randomUUID()
  const teamspace = general
  // The workspace store is told of Ana's role before she saves anything in it.
  workspaceStore.keepPeople([
    { accountId: ana, role: 'owner', teamspaces: { [general.id]: 'manager' } },
  ])
  const as = { viewer: { accountId: ana } }
  save(workspaceStore, [{ type: 'create-work', id: work, title: 'Team', teamspace }], as)
  // Both values are made in one statement, so the page can't name the new Desk as its parent yet.
  // The right parent is put in when the page is saved.
  const [mine, note] = [randomUUID(), page('Mine', mentioning(work, 'Team'), '')]
  save(
    personal,
    [
      { type: 'create-work', id: mine, title: 'Own' },
      { ...note, parentId: mine } as ContentCommand,
    ],
    as,
  )
  const ask = async (id: string, storeId: string) => {
    const query: RelationsQuery = { ref: ref(id, storeId), direction: 'all' }
    const answer = await service.bridge.request({ method: 'relations', query })
    return (answer as { items: RelationEntry[] }).items
  }
  // The mention is saved in the personal store alone. Asked there about the note, and in the
  // workspace about the Desk, the service gives the same relation with the titles of both ends.
  for (const items of [await ask(note.id, personal.identity.storeId), await ask(work, teamId)]) {
    expect(items).toMatchObject([
      {
        object: ref(work, teamId),
        ends: { subject: { title: 'Mine' }, object: { title: 'Team' } },
      },
    ])
  }
})
