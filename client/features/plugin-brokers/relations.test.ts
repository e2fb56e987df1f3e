/*
 * Tests how plugins read and change relations and comments, with the brokers running against a
 * test content service and window. Each test calls start for a team's Desk and a personal one,
 * then opens brokers with run, which gives an ask function for requests and a list of the events
 * sent back. Runs from one start share the window and its stores, so a change by one shows in
 * another. Tests that check for an event empty the list first, as earlier steps leave events in
 * it. The last test goes through refused requests in a table.
 */
import { contentDocument, markdownQuote } from '@zarvo/contracts/daemon'
import { ana, general, serviceWithWorkspace } from '@zarvo/content-engine/test/workspace'
import { save } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test, vi } from 'vitest'
import { newContentId, useCommentsStore } from '../content/index.ts'
import { openWindow } from '../content/testing/index.ts'
import { openPluginComments } from './comments.ts'
import { openPluginRelations } from './relations.ts'
import { openBrokers } from './testing.ts'

const WRITES = { permissions: ['relations:write', 'comments:write'] }
/**
 * The word climb occurs twice and 'Beans climb' once, so the first is ambiguous as evidence and
 * the second is not.
 */
const TEXT = 'Peas climb. Beans climb.'

/** A Desk of a team with two notes, and one that is the person's own. */
async function start() {
  const { service, team } = serviceWithWorkspace()
  const [desk, beds, plan, own] = Array.from({ length: 4 }, newContentId) as [
    string,
    string,
    string,
    string,
  ]
  const page = (id: string, title: string, text = '') =>
    ({ type: 'create-page', id, parentId: desk, title, document: contentDocument(text) }) as const
  // The notes name the Desk as their parent, so the Desk has to come first in the same save.
  save(
    team,
    [
      { type: 'create-work', id: desk, title: 'Garden', teamspace: general },
      page(beds, 'Beds', TEXT),
      page(plan, 'Plan'),
    ],
    { viewer: { accountId: ana, deviceId: 'laptop' } },
  )
  // This Desk goes to a store other than the team's, which lets the tests tell shared content from
  // personal content.
  service.saveElsewhere([{ type: 'create-work', id: own, title: 'Own' }])
  const opened = await openBrokers(openWindow(service.bridge, journalInMemory()).navigation)
  await opened.navigation.loadWork(desk)
  return { ...opened, service, team, desk, beds, plan, own }
}

// Follows one relation from adding to removal, with two runs of the plugin open on the same
// window.
test('a relation of a team’s content shows its items’ present names, and can be removed', async () => {
  const { run, navigation, beds, plan } = await start()
  const { ask, events } = run(openPluginRelations, WRITES)
  const evidence = { source: beds, quote: 'Beans climb' }
  const { id } = await ask('add', { subject: beds, predicate: 'about', object: plan, evidence })
  const query = { id: plan, direction: 'incoming' }
  // The rename is only a preview and is not saved, so the new title in the list has to come from
  // the window and not from the stored relation.
  navigation.previewRename(beds, 'Raised beds')
  const { items } = await ask('list', query)
  expect(items).toMatchObject([
    { id, revision: 1, ends: { subject: { title: 'Raised beds' } }, evidence: { found: true } },
  ])
  expect(await ask('connected', plan)).toMatchObject({ direct: { [beds]: expect.any(String) } })

  // Another run of the plugin knows no relation before it has listed it.
  const other = run(openPluginRelations, WRITES)
  await other.ask('list', query)
  events.length = 0
  // Left pending on purpose, so that the relation can be seen to go from the list before the
  // answer to the removal is awaited.
  const removing = other.ask('remove', id, 1)
  // These are the first run's events although the second asked for the removal, which shows that
  // both hear of a change in the shared store.
  await vi.waitFor(() => expect(events).toContainEqual({ type: 'changed' }))
  expect((await ask('list', query)).items).toEqual([])
  expect(await removing).toEqual({ status: 'saved' })
  // Asked again after the save, since the refetch that follows a write must not bring the relation
  // back.
  expect((await ask('list', query)).items).toEqual([])
})

// A removal takes the relation out of the list at once, so a refused one has to put it back. The
// refusal arrives as an answer with the service's message, not as a rejected promise.
test('a relation that could not be removed is there again', async () => {
  const { run, service, beds, plan } = await start()
  const { ask } = run(openPluginRelations, WRITES)
  const { id } = await ask('add', { subject: beds, predicate: 'about', object: plan })
  service.refuse('conflict', 'It is needed.')
  expect(await ask('remove', id, 1)).toEqual({
    status: 'needs-attention',
    message: 'It is needed.',
  })
  expect((await ask('list', { id: beds, direction: 'all' })).items).toHaveLength(1)
})

test('people name their own relations, each under a code that is free', async () => {
  const { run, navigation, beds } = await start()
  const { ask, events } = run(openPluginRelations, WRITES)
  const own = async () =>
    (await ask('predicates'))
      .filter(({ source }: { source: string }) => source === 'user')
      .map(({ code, label }: { code: string; label: string }) => `${code} ${label}`)
  // The second label is trimmed and then wants a code that is taken, so it gets the suffix _2. The
  // third has no letters to make a code from and falls back to 'relation'.
  for (const label of ['Owner', ' Owner ', '?!']) {
    expect(await ask('createPredicate', label, 'owned by')).toEqual({ status: 'saved' })
  }
  expect(await own()).toEqual(['user:owner Owner', 'user:owner_2 Owner', 'user:relation ?!'])
  // Editing changes the label but not the code: user:owner_2 stays as it is, even once user:owner
  // has been deleted.
  await ask('editPredicate', 'user:owner_2', 'Keeper', 'kept by')
  await ask('deletePredicate', 'user:owner')
  expect(await own()).toEqual(['user:owner_2 Keeper', 'user:relation ?!'])

  // Each team has its own.
  events.length = 0
  // Selecting a team's note moves the scope of predicates from the home store to the team's, where
  // none of the user's own exist, hence the empty list below.
  await navigation.select(navigation.resource(beds)!)
  await vi.waitFor(() => expect(events).toContainEqual({ type: 'focus' }))
  expect(await ask('focus')).toMatchObject({ id: beds, kind: 'page', title: 'Beds' })
  expect(await own()).toEqual([])
})

test('a plugin makes a note to relate to, and offers what a Desk holds', async () => {
  const { run, navigation, desk, beds, plan } = await start()
  const { ask } = run(openPluginRelations, WRITES)
  const { id } = await ask('createPage', desk, ' Seeds ')
  // The Desk itself is offered first, under the title 'Overview' instead of its name 'Garden'. The
  // new note is listed as 'Seeds', without the spaces it was asked for with.
  expect(await ask('targets', desk)).toEqual([
    {
      id: desk,
      kind: 'work',
      title: 'Overview',
      workId: desk,
      path: 'Overview',
      group: 'Notes & Files',
    },
    ...[
      [beds, 'Beds'],
      [plan, 'Plan'],
      [id, 'Seeds'],
    ].map(([item, title]) => ({
      id: item,
      kind: 'page',
      title,
      workId: desk,
      path: title,
      group: 'Notes & Files',
    })),
  ])
  await ask('open', beds, { exact: 'Beans', prefix: '', suffix: '' })
  expect(navigation.selectedId).toBe(beds)
  expect(await ask('searchTargets', desk, 'pe')).toEqual({ targets: [], notices: [] })
})

// Takes one thread through its life in a fixed order, as later steps depend on the revisions and
// the resolved state that earlier ones leave.
test('people talk about shared content, and each window hears of it', async () => {
  const { run, navigation, content, beds, plan } = await start()
  // Supplies the workspace functions before the broker is opened; faces is where the name in the
  // people of a listing comes from.
  content.workspaces = {
    mentionable: async () => [],
    faces: async () => new Map([[ana, { name: 'Ana' }]]),
    offerAccess: async () => 'declined',
    teamspaces: () => [],
  }
  const { ask, events } = run(openPluginComments, WRITES)
  const store = useCommentsStore()
  await navigation.select(navigation.resource(beds)!)
  // Quotes characters 0 to 4 of the text, which is 'Peas'.
  const anchor = { kind: 'text' as const, quote: markdownQuote(TEXT, 0, 4) }
  store.setDraft({ resourceId: beds, anchor })
  expect(await ask('focus')).toMatchObject({ id: beds, draft: anchor })
  events.length = 0
  const thread = await ask('create', beds, contentDocument('How high?'), anchor)
  expect(thread).toEqual({ status: 'saved', id: expect.any(String) })
  // Creating the thread uses up the draft, which is why a focus event is expected next to the
  // changed one.
  expect(store.draft).toBeUndefined()
  expect(events).toEqual(expect.arrayContaining([{ type: 'changed' }, { type: 'focus' }]))

  await ask('reply', thread.id, contentDocument('Two metres.'))
  const listed = await ask('list', beds)
  const [{ comments }] = listed.threads
  expect([comments.length, listed.people, listed.detached]).toEqual([
    2,
    { [ana]: { name: 'Ana' } },
    [],
  ])
  const [, second] = comments
  // Each change raises the comment's revision by one, so edit names 1, react 2 and remove 3. The
  // thread counts separately: resolve still names 1 after a reply and three changes to a comment.
  await ask('edit', second.id, contentDocument('Three metres.'), 1)
  await ask('react', second.id, 'heart', true, 2)
  await ask('remove', second.id, 3)
  await ask('resolve', thread.id, true, 1)
  expect((await ask('list', beds, { resolved: false })).threads).toEqual([])
  expect((await ask('list', beds, { resolved: true })).threads).toHaveLength(1)

  expect((await ask('content', beds)).map(({ id }: { id: string }) => id)).toContain(plan)
  expect((await ask('content', beds)).map(({ id }: { id: string }) => id)).not.toContain(beds)
  // Opens the other note first, so that finding beds selected afterwards proves that show went
  // back to it.
  await ask('openContent', plan)
  await ask('show', thread.id)
  expect(navigation.selectedId).toBe(beds)
  expect([await ask('people', beds), await ask('agents', beds)]).toEqual([[], []])

  const follow = vi.fn(async () => {})
  // Following fails as long as content has no news; the next line supplies it.
  await expect(ask('follow', beds, thread.id, false)).rejects.toThrow('no notifications')
  content.news = { follow, unfollowed: async (_, threads) => threads }
  // A fresh run has listed no threads, so it reports none as unfollowed and refuses to follow one
  // by id. The thread is resolved by now, so the listing that makes it known has to ask for
  // resolved ones.
  const later = run(openPluginComments, WRITES)
  expect(await later.ask('unfollowed', beds)).toEqual([])
  await expect(later.ask('follow', beds, thread.id, false)).rejects.toThrow('is unavailable')
  await later.ask('list', beds, { resolved: true })
  expect(await later.ask('unfollowed', beds)).toEqual([thread.id])
  await later.ask('follow', beds, thread.id, false)
  expect(follow).toHaveBeenCalledWith(navigation.storeOf(beds), thread.id, false)
})

test('relations and comments are changed by those who may, and only in what they name', async () => {
  const { run, own, beds, plan } = await start()
  const [relations, comments] = [run(openPluginRelations, WRITES), run(openPluginComments, WRITES)]
  const [reader, commentReader] = [run(openPluginRelations), run(openPluginComments)]
  const body = contentDocument('Hm')
  const relation = { subject: beds, predicate: 'about', object: plan }
  const evidence = { source: beds, quote: 'climb' }
  // Each row gives a broker, a method, its arguments and part of the expected message. The reader
  // rows show the order of checks: a revision of 0 is refused for its shape before the permission
  // is looked at, while createPredicate without arguments already fails on the permission.
  for (const [plugin, method, args, sentence] of [
    [relations, 'list', [{ id: beds, direction: 'up' }], 'Unsupported relation request.'],
    [relations, 'connected', [beds, { limit: 1 }], 'Unsupported relation request.'],
    [relations, 'connected', [beds, { cursor: plan }], 'A cursor pages one connected group.'],
    [relations, 'open', [beds, { exact: ' ' }], 'Unsupported relation request.'],
    [relations, 'add', [{ ...relation, evidence }], 'appears more than once'],
    [relations, 'editPredicate', ['about', 'a', 'b'], 'Unsupported relation request.'],
    [relations, 'createPredicate', ['', 'b'], 'Label must contain'],
    [relations, 'deletePredicate', ['about'], 'Unsupported relation request.'],
    [relations, 'linkTarget', [plan], 'This item is no longer offered.'],
    [reader, 'createPredicate', [], 'Plugin does not declare relations:write.'],
    [reader, 'remove', [plan, 1], 'Plugin does not declare relations:write.'],
    [reader, 'remove', [plan, 0], 'Unsupported relation request.'],
    [comments, 'create', [own, body], 'Comments go on shared content of a workspace.'],
    [comments, 'create', [beds, body, { kind: 'moon' }], 'Choose where the comment goes'],
    [comments, 'react', [plan, 'moon', true, 1], 'Unsupported comment request.'],
    [comments, 'show', [plan], 'This thread is unavailable.'],
    [comments, 'openContent', [plan.toUpperCase()], 'Unsupported comment request.'],
    [commentReader, 'offerAccess', [beds, 'a'], 'Plugin does not declare comments:write.'],
  ] as const) {
    const asked = plugin.ask(method, ...args)
    // The method and arguments are passed as the assertion's message, so a failure tells which row
    // it was.
    await expect(asked, `${method} ${JSON.stringify(args)}`).rejects.toThrow(sentence)
  }
  // Reading comments on personal content gives an empty answer, whereas creating one there is
  // refused in the table above.
  expect(await comments.ask('list', own)).toEqual({ threads: [], detached: [], people: {} })
})
