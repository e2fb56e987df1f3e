/**
 * What plugins reach of the running application: a plugin in its real sandbox asks for everything once, as
 * it should, beyond its bounds and without leave, and the window and another plugin change the same things.
 */
import { chmodSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import { ICON, manifestOf, recordType } from '@zarvo/plugin-sdk/testing'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type App, startApp } from './app.ts'
import { makeDesk, openFolder, signUp } from './person.ts'
import { putPlugin } from './plugin-storage.ts'
import { temporaryFolder } from './temporary-folder.ts'

/** Does whatever its view asks for, and passes on what it hears. */
const WORKER = `export default {
  activate(api) {
    api.views.onMessage('lab', async ({ id, method, args }) => {
      const path = method.split('.')
      const name = path.pop()
      let answer
      try {
        answer = { value: (await path.reduce((part, key) => part[key], api)[name](...args)) ?? null }
      } catch (error) {
        answer = { error: error.message }
      }
      api.views.postMessage('lab', { id, ...answer })
    })
    for (const family of ['tasks', 'calendar', 'records', 'relations', 'comments']) {
      api[family].onChange(() => api.views.postMessage('lab', { heard: family }))
    }
  },
}`

/**
 * Pairs each question with its answer by number. `ask` keeps its resolver under the map's current
 * size, so the first question gets 0 and the second 1; entries stay in the map after they are
 * answered, because deleting one would make a number come up twice. A message with `heard` joins
 * the list instead, and any other settles its promise with the whole message, `value` or `error`
 * included.
 */
const VIEW = `<output></output><script>
  const waiting = new Map()
  window.heard = []
  window.ask = (method, args) => new Promise((resolve) => {
    waiting.set(waiting.size, resolve)
    zarvo.postMessage({ id: waiting.size - 1, method, args })
  })
  zarvo.onMessage((message) => message.heard ? heard.push(message.heard) : waiting.get(message.id)(message))
</script>`

/**
 * `view` has to name a view of the same manifest; `lab` contributes one with the id `card`.
 */
const CARD = {
  id: 'plain',
  title: 'Plain text',
  view: 'card',
  match: { extensions: ['txt'] },
  filePreview: true,
}

/**
 * Builds a plugin bundle from an id that must contain a dot: `acme.first` gives the name `first`
 * and the title `First`. `openLab` later finds the button and the frame by that title, so titles
 * must differ between plugins.
 */
function lab(id: string, permissions: string[], more: object = {}, contributes: object = {}) {
  const name = id.split('.')[1]!
  const title = name[0]!.toUpperCase() + name.slice(1)
  // `more` and `contributes` are spread last, so a key in them replaces the one given here as a
  // whole; passing `views` would drop both of these.
  const manifest = manifestOf(
    { id, name: title, permissions, ...more },
    {
      views: [
        { id: 'lab', title, html: 'lab.html' },
        { id: 'card', title: 'Plain text', html: 'lab.html' },
      ],
      activities: [{ id: 'lab', title, icon: ICON, view: 'lab' }],
      ...contributes,
    },
  )
  // Both views show the same page, but the worker listens and posts to `lab` alone, so questions
  // can be asked only there.
  return { manifest, files: { 'main.js': WORKER, 'lab.html': VIEW } }
}

/**
 * Records have no entry here: what opens them to a plugin is a record type among its
 * contributions, which `acme.first` gets in `beforeAll`.
 */
const EVERYTHING = [
  'tasks',
  'calendar',
  'relations:read',
  'relations:write',
  'comments:read',
  'comments:write',
  'daemon:folder:read',
  'process',
]

const home = temporaryFolder()
let app: App
let page: Page

// The tests below share this one application and run in order, and some rely on what earlier ones
// made, such as the page that the search test looks for.
beforeAll(async () => {
  const at = (path: string) => join(home, path)
  mkdirSync(at('site/src'), { recursive: true })
  mkdirSync(at('tools'))
  writeFileSync(at('site/notes.txt'), 'Peas climb.')
  // The program prints its first argument, then waits for a line and repeats its first word:
  // `gardener Hello` says "Hello", and typing "peas" brings "heard peas".
  writeFileSync(at('tools/gardener'), '#!/bin/sh\necho "$1"; read word; echo "heard $word"\n')
  // A file written by `writeFileSync` is not executable by default, so the program could not be
  // started without this.
  chmodSync(at('tools/gardener'), 0o700)
  // The folder has to be on the path before the application starts, since the environment is
  // handed over at launch. The old path follows it, so that other programs are still found.
  const path = `${at('tools')}:${process.env.PATH}`
  app = await startApp({ environment: { HOME: home, PATH: path, SHELL: '/bin/false' } })
  page = app.page
  await signUp(page)
  await makeDesk(page, 'Garden')
  const executables = { executables: ['gardener'] }
  for (const bundle of [
    lab('acme.first', EVERYTHING, executables, {
      resources: [recordType('issue', 'Issue')],
      cards: [CARD],
    }),
    lab('acme.second', ['tasks']),
    lab('zarvo.search', ['search', 'usage', 'usage:record']),
  ]) {
    // A bundle that is put into storage does not run yet; the reload after the loop makes the
    // window look at what is installed.
    await putPlugin(page, bundle)
  }
  await page.reload()
})
// `app` is still undefined if starting failed, and closing must not hide that first error behind
// another.
afterAll(async () => {
  await app?.close()
})

/** What a test expects says what shape an answer has. */
// oxlint-disable-next-line typescript/no-explicit-any
type Reply = any

/** Opens a plugin's view, through which it is told what to ask. */
async function openLab(name: string) {
  await page.getByRole('button', { name, exact: true }).first().click()
  // A view sits in two nested frames. Only the outer one has the title, so the inner one is
  // reached through it.
  const frame = page.locator(`iframe[title="${name}"]`).contentFrame()
  const body = frame.locator('iframe').contentFrame().locator('body')
  // An empty `output` has no size and would not count as visible, so the wait is for its presence
  // in the page.
  await body.locator('output').waitFor({ state: 'attached' })
  return {
    // Sends one call through the view to the worker, which walks the dotted name:
    // `daemon.folder.info` becomes `api.daemon.folder.info()`. A refusal comes back as its
    // message, a plain string, and a call that returns nothing comes back as null. That is why the
    // tests compare with sentences and with `toBeNull`, and why a refusal does not throw here.
    async ask(method: string, ...args: unknown[]): Promise<Reply> {
      // Playwright passes the matched element first and the given argument second, hence the
      // unused parameter.
      const answer = await body.evaluate<Reply, [string, unknown[]]>(
        (_, given) => Reflect.get(window, 'ask')(...given),
        [method, args],
      )
      return answer.error ?? answer.value
    },
    // `splice(0)` empties the list as it returns it, so each call yields only what has arrived
    // since the one before.
    heard: () => body.evaluate((): string[] => Reflect.get(window, 'heard').splice(0)),
  }
}

const JANUARY = { from: '2027-01-01T00:00:00Z', to: '2027-02-01T00:00:00Z' }
const newId = () => crypto.randomUUID()
/**
 * Tasks take their state from these settings, and the first test saves the same object as the
 * defaults, so both speak of the same workflow.
 */
const settings = defaultTaskSettings(taskDefaultsId())
/**
 * A function, so that each task gets a description document of its own. Its state is the second
 * one of the first workflow.
 */
const task = (title: string) => ({
  title,
  description: contentDocument(),
  priority: 0,
  labels: [],
  assigneeId: null,
  fields: {},
  stateId: settings.workflows[0]!.states[1]!.id,
  start: null,
  deadline: null,
})

test('a plugin works with the person’s tasks, events and records', async () => {
  const { ask } = await openLab('First')
  const { work, inbox, owner } = await ask('tasks.context')
  // The Desk made in `beforeAll` is the current work. The owner's name is empty because signing up
  // asks only for an email and a password.
  expect([work.title, inbox.title, owner]).toEqual(['Garden', 'General', { name: '' }])
  const desk = work.id

  const dig = newId()
  const create = { type: 'create-task', id: dig, parentId: desk, task: task('Dig') }
  // The last argument gives the revision that the caller believes each item has: null for one that
  // does not exist yet, and a number for a change, as in the test of two plugins below.
  expect(await ask('tasks.apply', desk, [create], { [dig]: null })).toEqual({ status: 'saved' })
  // The task has neither start nor deadline, and a query with a window still returns it.
  expect(await ask('tasks.query', { workIds: 'all', window: JANUARY })).toMatchObject({
    items: [{ id: dig, title: 'Dig', revision: 1 }],
    owners: [{ workId: desk, title: 'Garden' }],
    next: null,
  })
  const [{ id: defaultsId }] = await ask('tasks.defaults')
  expect(await ask('tasks.saveDefaults', defaultsId, settings, null)).toEqual({ status: 'saved' })
  expect(await ask('tasks.people', desk)).toMatchObject([{ you: true }])
  expect(await ask('tasks.offerAccess', desk, 'somebody')).toContain('Only members')
  expect(await ask('tasks.openWork', inbox.id)).toBeNull()
  // One more than the largest page is refused outright, not cut down to 200.
  expect(await ask('tasks.query', { workIds: 'all', window: JANUARY, limit: 201 })).toBe(
    'Page sizes are 1–200.',
  )

  const day = newId()
  const event = {
    title: 'Garden day',
    description: contentDocument(),
    location: '',
    color: null,
    start: { date: '2027-01-04' },
    end: { date: '2027-01-05' },
    tasks: [{ taskId: dig, workId: desk }],
  }
  const plan = { type: 'create-calendar-event', id: day, parentId: desk, event }
  expect(await ask('calendar.apply', desk, [plan], { [day]: null })).toEqual({ status: 'saved' })
  const events = await ask('calendar.query', { workId: desk, window: JANUARY })
  // The event was sent with the ids of the task and its work only; the title in the answer is
  // looked up.
  expect(events.items).toMatchObject([{ id: day, tasks: [{ taskId: dig, title: 'Dig' }] }])
  const target = { workId: desk, resourceId: day }
  const note = await ask('calendar.note', target)
  expect(await ask('calendar.noteEvent', note)).toMatchObject({ resourceId: day, mine: true })
  // The note is renamed before it is opened, so the tab waited for below must carry the new name.
  expect(await ask('calendar.renameNote', note, 'Planting')).toBeNull()
  expect(await ask('calendar.openNote', target)).toBeNull()
  await page.getByRole('tab', { name: 'Planting', selected: true }).waitFor()
  expect(await ask('calendar.journals')).toEqual([
    { ...(await ask('calendar.journal')), personal: true },
  ])
  // The plugin may change tasks, but the calendar's `apply` still refuses a task command.
  expect(await ask('calendar.apply', desk, [create], {})).toContain('calendar commands only')

  // Each saved change raises a record's revision by one, and the next change must name the current
  // one. The child is created at 1, renamed from 1 to 2, moved from 2 to 3 and deleted at 3; the
  // issue is updated once and is then read at 2.
  const { id: issue } = await ask('records.create', desk, 'issue', { title: 'Slugs' })
  const { id: child } = await ask('records.create', desk, 'issue', { title: 'Snails' }, issue)
  expect(await ask('records.update', desk, issue, { title: 'Slugs!' }, 1)).toMatchObject({
    status: 'saved',
  })
  expect(await ask('records.rename', desk, child, 'More snails', 1)).toMatchObject({
    status: 'saved',
  })
  // Null as the new parent takes the child out of the issue, and the query below finds it directly
  // under the Desk.
  expect(await ask('records.move', desk, child, null, 2)).toMatchObject({ status: 'saved' })
  expect(await ask('records.read', desk, issue)).toMatchObject({ title: 'Slugs!', revision: 2 })
  const { records } = await ask('records.query', { types: ['issue'], text: 'snails' })
  expect(records).toMatchObject([{ id: child, parentId: desk }])
  expect(await ask('records.delete', desk, child, 3)).toMatchObject({ status: 'saved' })
  expect(await ask('records.list', desk, 'issue')).toHaveLength(1)
  // A value that breaks the type's rules is answered with a status, while a type that is not the
  // plugin's own, as below, is refused with a message.
  expect(await ask('records.create', desk, 'issue', { title: '' })).toMatchObject({
    status: 'needs-attention',
  })
  expect(await ask('records.list', desk, 'task')).toContain('Choose one of this plugin')
})

test('a plugin relates what the person has, and finds nothing to comment on that is not shared', async () => {
  const { ask } = await openLab('First')
  const { inbox } = await ask('tasks.context')
  const desk = inbox.id
  const { id: beds } = await ask('relations.createPage', desk, 'Beds')
  const { id: seeds } = await ask('relations.createPage', desk, 'Seeds')
  // Other content may be offered too, and in any order, so only the presence of both pages is
  // checked.
  expect((await ask('relations.targets', desk)).map(({ title }: Reply) => title)).toEqual(
    expect.arrayContaining(['Beds', 'Seeds']),
  )
  expect(await ask('relations.createPredicate', 'Feeds', 'fed by')).toEqual({ status: 'saved' })
  // The code `user:feeds` comes from the first label and stays when the label changes to "Grows",
  // so relations can go on naming it.
  expect(await ask('relations.editPredicate', 'user:feeds', 'Grows', 'grown in')).toEqual({
    status: 'saved',
  })
  expect(await ask('relations.predicates')).toContainEqual(
    expect.objectContaining({ code: 'user:feeds', label: 'Grows' }),
  )
  const relation = { subject: beds, predicate: 'user:feeds', object: seeds }
  const { id } = await ask('relations.add', relation)
  // The relation runs from Beds to Seeds, so from Seeds it is an incoming one.
  const query = { id: seeds, direction: 'incoming' }
  const { items } = await ask('relations.list', query)
  expect(items).toMatchObject([{ id, label: 'Grows' }])
  expect(await ask('relations.connected', seeds)).toHaveProperty('direct', {
    [beds]: expect.any(String),
  })
  expect(await ask('relations.open', seeds)).toBeNull()
  // The tab must be selected before the focus is asked for, or the answer could still be about the
  // page shown before.
  await page.getByRole('tab', { name: 'Seeds', selected: true }).waitFor()
  expect(await ask('relations.focus')).toMatchObject({ id: seeds, title: 'Seeds' })
  expect(await ask('relations.remove', id, items[0].revision)).toEqual({ status: 'saved' })
  expect((await ask('relations.list', query)).items).toEqual([])
  expect(await ask('relations.deletePredicate', 'user:feeds')).toEqual({ status: 'saved' })
  expect(await ask('relations.searchTargets', desk, 'pe')).toEqual({ targets: [], notices: [] })
  expect(await ask('relations.linkTarget', seeds)).toContain('no longer offered')
  // `direction` follows the spread, so "up" replaces "incoming" in an otherwise valid query.
  expect(await ask('relations.list', { ...query, direction: 'up' })).toBe(
    'Unsupported relation request.',
  )

  const body = contentDocument('Hm')
  const notShared = 'Comments go on shared content of a workspace.'
  expect(await ask('comments.focus')).toBeNull()
  // For content that is not shared, listing gives an empty answer, while creating a comment and
  // asking for people are refused with the same sentence.
  expect(await ask('comments.list', seeds)).toEqual({ threads: [], detached: [], people: {} })
  expect(await ask('comments.create', seeds, body)).toBe(notShared)
  expect(await ask('comments.people', seeds)).toBe(notShared)
  expect(await ask('comments.discardDraft')).toBeNull()
  expect(await ask('comments.openContent', beds)).toBeNull()
  expect(await ask('comments.show', newId())).toBe('This thread is unavailable.')
})

test('plugins and the window see what each other changes', async () => {
  const first = await openLab('First')
  const { inbox } = await first.ask('tasks.context')
  const id = newId()
  const create = { type: 'create-task', id, parentId: inbox.id, task: task('Water') }
  // The first plugin's view has to stay alive behind this one, since it is asked again below.
  const second = await openLab('Second')
  // Empties what the first plugin has heard so far, so that a "tasks" heard later comes from the
  // second plugin's change.
  await first.heard()
  await second.ask('tasks.apply', inbox.id, [create], { [id]: null })
  await expect.poll(first.heard).toContain('tasks')
  const change = (title: string, revision: number) =>
    [inbox.id, [{ type: 'update-task', id, changes: { title } }], { [id]: revision }] as const
  // Both changes claim revision 1. Whichever arrives first makes it 2, and the other is then out
  // of date and needs attention. Either may win, so the statuses are sorted before they are
  // compared.
  const answers = await Promise.all([
    first.ask('tasks.apply', ...change('Water the beds', 1)),
    second.ask('tasks.apply', ...change('Water the seeds', 1)),
  ])
  expect(answers.map(({ status }) => status).toSorted()).toEqual(['needs-attention', 'saved'])
  const read = async ({ ask }: typeof first) =>
    (await ask('tasks.query', { workId: inbox.id, window: JANUARY, ids: [id] })).items
  const items = await read(first)
  // Revision 2, not 3, shows that only one of the two changes was applied.
  expect(items).toMatchObject([{ id, revision: 2 }])
  expect(await read(second)).toEqual(items)
})

test('a plugin without leave gets nothing, and one from elsewhere never what is the application’s own', async () => {
  const { ask } = await openLab('Second')
  for (const [method, sentence] of [
    ['calendar.context', 'Plugin does not declare calendar.'],
    ['records.query', 'Plugin declares no record types.'],
    ['relations.focus', 'Plugin does not declare relations:read.'],
    ['comments.focus', 'Plugin does not declare comments:read.'],
    ['search.query', 'Plugin does not declare search.'],
    ['usage.context', 'Plugin does not declare usage.'],
    ['daemon.folder.info', 'Plugin does not declare daemon:folder:read.'],
    ['processes.start', 'Plugin does not declare process.'],
    ['connections.get', 'This client has no connections.'],
  ] as const) {
    // An empty object goes to each method, whatever it expects, because the refusal has to come
    // before the arguments matter. The second argument of `expect` names the method when a check
    // fails.
    expect(await ask(method, {}), method).toBe(sentence)
  }
})

test('the application’s own plugins search everything and hear of what is used', async () => {
  const { ask } = await openLab('Search')
  // The page "Beds" comes from the relations test. Search may take a while to know of it, hence
  // the long wait, and the answer is compared as text so that its place among the groups does not
  // matter.
  await expect
    .poll(async () => JSON.stringify(await ask('search.query', { text: 'beds' })), {
      timeout: 60_000,
    })
    .toContain('"title":"Beds"')
  const { groups } = await ask('search.query', { text: 'beds', limit: 1 })
  expect(await ask('search.open', groups[0].results[0])).toBeNull()
  await page.getByRole('tab', { name: 'Beds', selected: true }).waitFor()
  // A lone space is refused like an empty search, although it is one character long.
  expect(await ask('search.query', { text: ' ' })).toBe('Search for 1–200 characters.')
  expect(await ask('usage.context')).toMatchObject({ app: { shell: 'desktop' } })
  expect(await ask('usage.record', 'file_added', { files: 1 })).toBeNull()
  expect(await ask('usage.record', 'moon')).toBe('Unknown usage event.')
})

test('a plugin reads the open folder and runs the programs that it names', async () => {
  const { ask } = await openLab('First')
  // This must be asked before `openFolder`, while no folder is open.
  expect(await ask('daemon.folder.info')).toBe('Open a project first.')
  const folder = await openFolder(page, 'site')
  await folder.getByRole('treeitem', { name: 'notes.txt' }).click()
  // Its own card previews such files.
  await folder.getByText('Plain text', { exact: true }).waitFor()

  const { entries, next } = await ask('daemon.folder.list', '')
  // Folders come before files: by name alone, `notes.txt` would precede `src`.
  expect(entries.map(({ path }: Reply) => path)).toEqual(['src', 'notes.txt'])
  expect(next).toBeNull()
  const { id, length } = await ask('daemon.folder.openText', 'notes.txt')
  // "Peas climb." has 11 characters, and reading from position 5 skips "Peas" and the space.
  expect([length, await ask('daemon.folder.readText', id, 5)]).toEqual([11, 'climb.'])
  expect(await ask('daemon.folder.closeText', id)).toBeNull()
  // The file exists, but its path leads out of the open folder.
  expect(await ask('daemon.folder.openText', '../tools/gardener')).toContain('project-relative')

  const options = { executable: 'gardener', args: ['Hello'], pty: true, timeoutMs: 0 }
  const program = await ask('processes.start', options)
  let output = ''
  // Output arrives in pieces, so it is gathered over the polls. The word "ended" is added only to
  // the returned text, not to `output`, so it cannot pile up when a finished program is read
  // again.
  const read = async () => {
    const { stdout, running } = await ask('processes.read', program)
    output += stdout
    return running ? output : `${output}ended`
  }
  await expect.poll(read).toContain('Hello')
  expect(await ask('processes.resize', program, 100, 30)).toBeNull()
  expect(await ask('processes.write', program, 'peas\r')).toBeNull()
  // A terminal ends its lines with a carriage return and a line feed, and `\s+` accepts both
  // before "ended".
  await expect.poll(read).toMatch(/heard peas\s+ended/)
  expect(await ask('processes.stop', program)).toBeNull()
  // The manifest names `gardener` alone, so even a common shell is refused.
  expect(await ask('processes.start', { executable: 'sh' })).toContain('Undeclared executable')
})
