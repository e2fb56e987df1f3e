/*
 * Checks who may do and read what in a workspace store, on the store itself and on copies that
 * follow it. `garden` builds a store with one person for each role, and `TABLE` holds a command of
 * every type with the least role that may give it; `send` hands such a command to the origin as a
 * device would. The later tests use the same garden to compare what reaches different readers. For
 * copies, `copyFor` plays the part of the network: it carries changes to the origin, then pages
 * and documents back, until the replica asks for nothing more.
 */
import { randomUUID } from 'node:crypto'
import { digestOf } from '@zarvo/basics/node/digest'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import type { SyncCommand } from '@zarvo/contracts/cloud/sync'
import { CONTENT_GRANT_ROLES, type ContentGrantRole } from '@zarvo/contracts/daemon/content/grants'
import { COMMENT_REACTIONS } from '@zarvo/contracts/daemon/content/comments'
import type { ContentCommandType } from '@zarvo/contracts/daemon/content/operation'
import type { NewTask } from '@zarvo/contracts/daemon/content/task-commands'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { defaultRuzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import { expect, test } from 'vitest'
import { createReplica } from '../index.ts'
import { predicatesIdOf } from '../store/file.ts'
import { mentioning, typedElsewhere } from '../test/documents.ts'
import { fixed, newEvent, newTask, state } from '../test/planning.ts'
import { ana, general, gil, people, workspace } from '../test/workspace.ts'
import { save, servicesInMemory } from '../testing.ts'

/**
 * The first letter of the role, 26 times over, makes the account: "viewer" becomes `account__` and
 * 26 times "v". Two roles that begin with the same letter would therefore share one account.
 */
const account = (role: string) => `account__${role.charAt(0).repeat(26)}`
const viewerOf = (role: string) => ({ accountId: account(role), deviceId: 'laptop' })
const id = (): string => randomUUID()
const document = contentDocument('Words')
const layout = { x: 0, y: 0, width: 300, height: 300 }
/**
 * Describes the same five bytes that `file` in the garden stores, so a command that names only the
 * digest refers to bytes that the store has once `file` ran.
 */
const upload = { mediaType: 'text/plain', size: 5, digest: digestOf('seeds') }
const daily = { timing: 'all-day', timeZone: 'UTC' } as const
/**
 * 4 January 2027 is a Monday, so the series goes on with the 11th and the 18th. `occurrenceOf`
 * relies on that.
 */
const weekly = fixed('2027-01-04', 'FREQ=WEEKLY;INTERVAL=1')
/**
 * Has to be the kind that `send` declares with its commits, or the origin would be given records
 * of a type it was not told of.
 */
const recordKind = 'plugin:acme.tools/issue'

/**
 * A Desk and a base in which each role has a person, with items of every kind. Only the manager also
 * belongs to the teamspace, on which hangs what all its Desks share.
 */
function garden() {
  // A stranger is a known guest like the others but is named in no grant, which keeps "has no role
  // here" apart from "is not known at all".
  const { store, storeId, as, make } = workspace()
  const roles = ['stranger', ...CONTENT_GRANT_ROLES]
  // `keepPeople` replaces everybody that the store knew, so the people of the workspace are given
  // again with the new ones.
  store.keepPeople([
    ...people,
    ...roles.map((role) => ({
      accountId: account(role),
      role: 'guest' as const,
      teamspaces: role === 'manager' ? { [general.id]: 'manager' as const } : {},
    })),
  ])
  // The grants name accounts, one for each role. Ana is a manager beside them, because the tests
  // go on changing these items in her name.
  const grants = {
    ...Object.fromEntries(CONTENT_GRANT_ROLES.map((role) => [`account:${account(role)}`, role])),
    [`account:${ana}`]: 'manager',
  } as const
  // Kept apart from the ids made on the spot, since `set-grants` has to name the policy of the
  // Desk later on.
  const policyId = id()
  const work = { type: 'create-work', title: 'Garden', teamspace: general } as const
  // `make` gives back the id of what it made, and these ids are what the garden hands to the
  // tests.
  const [desk, base] = [make({ ...work, id: id() }), make({ ...work, id: id(), container: 'base' })]
  make({ type: 'restrict', id: desk, policyId, grants })
  make({ type: 'restrict', id: base, policyId: id(), grants })

  const placed = { parentId: desk, title: 'Thing' }
  // The page gets no policy of its own: it follows that of the Desk, until a test restricts it.
  const page = make({ type: 'create-page', id: id(), ...placed, document })
  // The ids of two cards, not of items. Both cards show the same page, which is enough for a
  // connection to have two ends.
  const [from, to] = [id(), id()]
  const canvas = make({ type: 'create-canvas', id: id(), ...placed, preset: 'blank' })
  const target = { storeId, resourceId: page }
  for (const card of [from, to]) {
    make({ type: 'add-canvas-card', id: canvas, card: { id: card, target, layout } })
  }
  // Makes a new task with each call, so a command can have one that no other step has touched.
  // `given` overrides single fields, such as the deadline that a series needs.
  const task = (given: Partial<NewTask> = {}) => {
    const stateId = state('todo', general.id)
    return make({
      type: 'create-task',
      id: id(),
      parentId: desk,
      task: newTask({ stateId, ...given }),
    })
  }
  const event = () =>
    make({ type: 'create-calendar-event', id: id(), parentId: desk, event: newEvent() })
  const ruzavure = make({
    type: 'create-ruzavure',
    id: id(),
    baseId: base,
    ruzavure: defaultRuzavure('Person'),
  })
  // The commenter writes the thread, because editing and deleting a comment depend on who wrote
  // it: this way `commenter` is the least role for both. The comment mentions an agent, to which
  // `update-comment-agent` can then refer.
  const [thread, comment] = [id(), id()]
  save(
    store,
    [
      {
        type: 'create-comment-thread',
        id: thread,
        parentId: page,
        anchor: { kind: 'resource' },
        comment: { id: comment, body: mentioning('agent__zarvo') },
      },
    ],
    { viewer: viewerOf('commenter') },
  )
  // What most commands need is made already. The functions make the rest when they are called, so
  // that a garden holds files, series and records only where a command or a test asks for them.
  return {
    store,
    storeId,
    as,
    make,
    placed,
    target,
    policyId,
    desk,
    base,
    page,
    canvas,
    from,
    to,
    task,
    event,
    ruzavure,
    thread,
    comment,
    // Here the bytes themselves are given, as base64. Afterwards they lie in the store under the
    // digest that `upload` names.
    file: () => {
      const bytes = { mediaType: 'text/plain', base64: btoa('seeds') }
      return make({ type: 'create-file', id: id(), ...placed, upload: bytes })
    },
    // Returns the whole connection and not only its id, since `edit-canvas-connection` sends all
    // of it back with another label.
    connection: () => {
      const connection = { id: id(), from, to, label: '' }
      make({ type: 'add-canvas-connection', id: canvas, connection })
      return connection
    },
    // The series counts from the deadline, so its source has to have one, and on the very day on
    // which `weekly` starts.
    taskSeries: () =>
      make({
        type: 'create-task-series',
        id: id(),
        sourceId: task({ deadline: { date: '2027-01-04' } }),
        recurrence: { ...daily, anchor: 'deadline' },
        schedule: weekly,
      }),
    // Events have a start by themselves, so unlike a task series this one needs no anchor.
    eventSeries: () =>
      make({
        type: 'create-calendar-series',
        id: id(),
        sourceId: event(),
        recurrence: daily,
        schedule: weekly,
      }),
    // A page in the base that carries the `ruzavure` made above, through which it can have fields.
    record: () =>
      make({
        type: 'create-page',
        id: id(),
        parentId: base,
        title: 'Ana',
        document,
        ruzavures: [ruzavure],
      }),
  }
}

/**
 * A `Give` may first change the garden to make its command possible, and returns that command
 * without sending it. The preparation is done with the rights of `make`, so that only the command
 * itself is put to the role in question.
 */
type Garden = ReturnType<typeof garden>
type Give = (garden: Garden) => SyncCommand

const view = { title: 'All', layout: 'table', filters: [], sort: [], columns: [] } as const
const listView = { layout: 'list', sort: 'created' } as const
/**
 * The manager keeps the role, so that a command with these grants does not shut out the one who
 * gives it. The other roles of the garden lose theirs.
 */
const grantsOf = (role: ContentGrantRole) => ({
  [`account:${account('manager')}`]: 'manager' as const,
  [`account:${gil}`]: role,
})
/**
 * Shared by the three predicate commands: editing and deleting find the predicate by the code with
 * which `withPredicate` made it.
 */
const predicate = { code: 'user:owns', label: 'owns', inverseLabel: 'owned by' }
/**
 * All predicates of a store lie in one item, whose id follows from the store's. What comes back is
 * the id of that item; the predicate itself is told by its code.
 */
const withPredicate = ({ make, storeId }: Garden) =>
  make({ type: 'create-predicate', id: predicatesIdOf(storeId), ...predicate })

/** By command: the least role that may give it, and one that it may give. */
const TABLE: { [Type in ContentCommandType]: [ContentGrantRole | 'nobody', Give] } = {
  // Desks and who sees them
  'create-work': [
    'manager',
    () => ({ type: 'create-work', id: id(), title: 'New', teamspace: general }),
  ],
  'archive-work': ['editor', ({ desk }) => ({ type: 'archive-work', id: desk })],
  'delete-work': ['editor', ({ desk }) => ({ type: 'delete-work', id: desk })],
  'restore-work': [
    'editor',
    ({ desk, make }) => {
      // There has to be something to restore, so the Desk is deleted first.
      make({ type: 'delete-work', id: desk })
      return { type: 'restore-work', id: desk }
    },
  ],
  'set-overview': [
    'editor',
    ({ desk }) => ({ type: 'set-overview', id: desk, overview: document }),
  ],
  'set-work-agent': ['editor', ({ desk }) => ({ type: 'set-work-agent', id: desk, agent: null })],
  restrict: [
    'manager',
    ({ page }) => ({ type: 'restrict', id: page, policyId: id(), grants: grantsOf('viewer') }),
  ],
  'set-grants': [
    'manager',
    ({ policyId }) => ({ type: 'set-grants', id: policyId, grants: grantsOf('viewer') }),
  ],
  inherit: ['manager', ({ desk }) => ({ type: 'inherit', id: desk })],
  'place-work': ['manager', ({ desk }) => ({ type: 'place-work', id: desk, teamspace: general })],

  // What lies in them
  rename: ['editor', ({ page }) => ({ type: 'rename', id: page, title: 'Other' })],
  'set-icon': ['editor', ({ page }) => ({ type: 'set-icon', id: page, icon: { name: 'star' } })],
  delete: ['editor', ({ page }) => ({ type: 'delete', id: page })],
  move: [
    'editor',
    ({ page, make, placed, storeId }) => {
      // The folder lies in the same Desk as the page. The move crosses no border between Desks,
      // and an editor's right to that one is enough.
      const folder = make({ type: 'create-folder', id: id(), ...placed })
      return { type: 'move', id: page, destination: { storeId, resourceId: folder } }
    },
  ],
  'create-folder': ['editor', ({ placed }) => ({ type: 'create-folder', id: id(), ...placed })],
  'create-page': [
    'editor',
    ({ placed }) => ({ type: 'create-page', id: id(), ...placed, document }),
  ],
  'set-page': ['editor', ({ page }) => ({ type: 'set-page', id: page, document })],
  'update-document': [
    'editor',
    ({ page }) => ({ type: 'update-document', id: page, update: typedElsewhere(7, 'Hi') }),
  ],
  'create-file': [
    'editor',
    ({ placed, file }) => {
      // The command brings no bytes, only their digest. Making another file with the same content
      // first puts them where the origin can find them.
      file()
      return { type: 'create-file', id: id(), ...placed, upload }
    },
  ],
  'replace-file': ['editor', ({ file }) => ({ type: 'replace-file', id: file(), upload })],
  'create-shortcut': [
    'editor',
    ({ desk, target }) => ({ type: 'create-shortcut', id: id(), parentId: desk, target }),
  ],
  'create-web-link': [
    'editor',
    ({ placed }) => ({ type: 'create-web-link', id: id(), ...placed, url: 'https://a.example/' }),
  ],
  'set-web-link': [
    'editor',
    ({ placed, make }) => {
      // Starts from another address than the command sets, so that the command changes something.
      const link = make({ type: 'create-web-link', id: id(), ...placed, url: 'https://a.example/' })
      return { type: 'set-web-link', id: link, url: 'https://b.example/' }
    },
  ],
  'set-web-link-preview': [
    'editor',
    ({ placed, make }) => {
      // The preview is made for the same address that the link has.
      const link = make({ type: 'create-web-link', id: id(), ...placed, url: 'https://a.example/' })
      const preview = { url: 'https://a.example/', readAt: '2027-01-01T08:00:00.000Z' }
      return { type: 'set-web-link-preview', id: link, preview }
    },
  ],
  'create-work-view': [
    'editor',
    ({ placed }) => ({
      type: 'create-work-view',
      id: id(),
      ...placed,
      source: 'records',
      view: listView,
    }),
  ],
  'set-work-view': [
    'editor',
    ({ placed, make }) => {
      // Differs from the command's view in nothing but the sorting: "created" becomes "title".
      const made = make({
        type: 'create-work-view',
        id: id(),
        ...placed,
        source: 'records',
        view: listView,
      })
      return { type: 'set-work-view', id: made, view: { ...listView, sort: 'title' } }
    },
  ],
  'create-record': [
    'editor',
    ({ desk }) => ({
      type: 'create-record',
      id: id(),
      parentId: desk,
      kind: recordKind,
      fields: { title: 'Bug' },
    }),
  ],
  'update-record': [
    'editor',
    (garden) => {
      // Takes the command of the entry above and sends it as the manager. It goes through `send`
      // and not `make`, because `send` declares the record type along with the commit.
      const create = TABLE['create-record'][1](garden)
      send(garden, 'manager', create)
      return { type: 'update-record', id: create.id, fields: { title: 'Ant' } }
    },
  ],

  // Canvases
  'create-canvas': [
    'editor',
    ({ placed }) => ({ type: 'create-canvas', id: id(), ...placed, preset: 'blank' }),
  ],
  'set-canvas-preset': [
    'editor',
    ({ canvas }) => ({ type: 'set-canvas-preset', id: canvas, preset: 'research' }),
  ],
  'add-canvas-card': [
    'editor',
    ({ canvas, target }) => ({
      type: 'add-canvas-card',
      id: canvas,
      card: { id: id(), target, layout },
    }),
  ],
  'layout-canvas-card': [
    'editor',
    ({ canvas, from }) => ({
      type: 'layout-canvas-card',
      id: canvas,
      cardId: from,
      layout: { ...layout, x: 9 },
    }),
  ],
  'present-canvas-card': [
    'editor',
    ({ canvas, from }) => ({
      type: 'present-canvas-card',
      id: canvas,
      cardId: from,
      presentation: { compact: true },
    }),
  ],
  'remove-canvas-card': [
    'editor',
    ({ canvas, from }) => ({ type: 'remove-canvas-card', id: canvas, cardId: from }),
  ],
  'add-canvas-connection': [
    'editor',
    ({ canvas, from, to }) => ({
      type: 'add-canvas-connection',
      id: canvas,
      connection: { id: id(), from, to, label: '' },
    }),
  ],
  'edit-canvas-connection': [
    'editor',
    ({ canvas, connection }) => ({
      type: 'edit-canvas-connection',
      id: canvas,
      connection: { ...connection(), label: 'a' },
    }),
  ],
  'label-canvas-connection': [
    'editor',
    ({ canvas, connection }) => ({
      type: 'label-canvas-connection',
      id: canvas,
      connectionId: connection().id,
      label: 'a',
    }),
  ],
  'remove-canvas-connection': [
    'editor',
    ({ canvas, connection }) => ({
      type: 'remove-canvas-connection',
      id: canvas,
      connectionId: connection().id,
    }),
  ],

  // Tasks
  'create-task': [
    'editor',
    ({ desk }) => ({
      type: 'create-task',
      id: id(),
      parentId: desk,
      task: newTask({ stateId: state('todo', general.id) }),
    }),
  ],
  'update-task': [
    'editor',
    ({ task }) => ({ type: 'update-task', id: task(), changes: { title: 'Other' } }),
  ],
  'set-task-state': [
    'editor',
    ({ task }) => ({ type: 'set-task-state', id: task(), stateId: state('done', general.id) }),
  ],
  'skip-task': ['editor', (garden) => ({ type: 'skip-task', ...occurrenceOf(garden) })],
  'undo-task-completion': [
    'editor',
    ({ task, make }) => {
      // Only a finished task has a completion to undo.
      const done = task()
      make({ type: 'set-task-state', id: done, stateId: state('done', general.id) })
      return { type: 'undo-task-completion', id: done }
    },
  ],
  'set-task-dependencies': [
    'editor',
    ({ task }) => ({
      type: 'set-task-dependencies',
      id: task(),
      dependencies: [{ id: 'link', targetId: task(), mode: 'enforced' }],
    }),
  ],
  'materialize-task': [
    'editor',
    (garden) => ({ type: 'materialize-task', ...occurrenceOf(garden) }),
  ],
  'delete-task': ['editor', ({ task }) => ({ type: 'delete-task', id: task() })],
  'move-task': [
    'manager',
    ({ task, make }) => {
      // The new Desk is not restricted to the accounts of the garden, so the grants on the old one
      // are of no use there. The manager gets in as a member of the teamspace; an editor of the
      // old Desk does not, which makes `manager` the least role.
      const workId = make({ type: 'create-work', id: id(), title: 'Other', teamspace: general })
      return { type: 'move-task', id: task(), workId }
    },
  ],
  'set-task-settings': [
    'editor',
    ({ desk }) => ({
      type: 'set-task-settings',
      id: id(),
      workId: desk,
      settings: defaultTaskSettings(taskDefaultsId(general.id)),
    }),
  ],
  'use-task-defaults': [
    'editor',
    ({ desk, make }) => {
      // The Desk gets settings of its own first, so that there is something to give up for the
      // defaults.
      const settings = defaultTaskSettings(taskDefaultsId(general.id))
      make({ type: 'set-task-settings', id: id(), workId: desk, settings })
      return { type: 'use-task-defaults', id: id(), workId: desk }
    },
  ],
  'set-task-defaults': [
    'manager',
    () => {
      // One id serves twice: it names the item that holds the defaults, and the settings are made
      // from it.
      const own = taskDefaultsId(general.id)
      return {
        type: 'set-task-defaults',
        id: own,
        teamspace: general,
        settings: defaultTaskSettings(own),
      }
    },
  ],
  'create-task-series': [
    'editor',
    ({ task }) => ({
      type: 'create-task-series',
      id: id(),
      sourceId: task({ deadline: { date: '2027-01-04' } }),
      recurrence: { ...daily, anchor: 'deadline' },
      schedule: weekly,
    }),
  ],
  'edit-task-series': [
    'editor',
    ({ taskSeries }) => ({
      type: 'edit-task-series',
      id: taskSeries(),
      scope: 'all',
      schedule: fixed('2027-01-04', 'FREQ=DAILY'),
    }),
  ],
  'stop-task-series': [
    'editor',
    ({ taskSeries }) => ({ type: 'stop-task-series', id: taskSeries() }),
  ],
  'resume-task-series': [
    'editor',
    ({ taskSeries, make }) => {
      // A series has to be stopped before it can resume. 7 January 2030 is a Monday, exactly 157
      // weeks after the start, and so fits the weekly rule.
      const stopped = taskSeries()
      make({ type: 'stop-task-series', id: stopped })
      return { type: 'resume-task-series', id: stopped, next: '2030-01-07' }
    },
  ],
  'delete-task-series': [
    'editor',
    ({ taskSeries }) => ({ type: 'delete-task-series', id: taskSeries() }),
  ],

  // Events
  'create-calendar-event': [
    'editor',
    ({ desk }) => ({ type: 'create-calendar-event', id: id(), parentId: desk, event: newEvent() }),
  ],
  'update-calendar-event': [
    'editor',
    ({ event }) => ({ type: 'update-calendar-event', id: event(), changes: { location: 'There' } }),
  ],
  'delete-calendar-event': [
    'editor',
    ({ event }) => ({ type: 'delete-calendar-event', id: event() }),
  ],
  'create-calendar-series': [
    'editor',
    ({ event }) => ({
      type: 'create-calendar-series',
      id: id(),
      sourceId: event(),
      recurrence: daily,
      schedule: weekly,
    }),
  ],
  'edit-calendar-series': [
    'editor',
    ({ eventSeries }) => ({
      type: 'edit-calendar-series',
      id: eventSeries(),
      scope: 'all',
      changes: { title: 'Other' },
    }),
  ],
  'stop-calendar-series': [
    'editor',
    ({ eventSeries }) => ({ type: 'stop-calendar-series', id: eventSeries(), from: '2027-02-01' }),
  ],
  'delete-calendar-series': [
    'editor',
    ({ eventSeries }) => ({ type: 'delete-calendar-series', id: eventSeries() }),
  ],
  'set-calendar-external': [
    'nobody',
    ({ event }) => ({ type: 'set-calendar-external', id: event(), external: null }),
  ],

  // Bases
  'create-ruzavure': [
    'editor',
    ({ base }) => ({
      type: 'create-ruzavure',
      id: id(),
      baseId: base,
      ruzavure: defaultRuzavure('Company'),
    }),
  ],
  'set-ruzavure': [
    'editor',
    ({ ruzavure }) => ({ type: 'set-ruzavure', id: ruzavure, ruzavure: defaultRuzavure('Human') }),
  ],
  'create-view': [
    'editor',
    ({ base }) => ({
      type: 'create-view',
      id: id(),
      baseId: base,
      view: { ...view, filters: [], sort: [], columns: [] },
    }),
  ],
  'set-view': [
    'editor',
    ({ base, make }) => {
      // `as const` makes the lists in `view` readonly, so the command is given new empty ones. The
      // view is made first, and the command changes its title alone.
      const shown = { ...view, filters: [], sort: [], columns: [] }
      const made = make({ type: 'create-view', id: id(), baseId: base, view: shown })
      return { type: 'set-view', id: made, view: { ...shown, title: 'Some' } }
    },
  ],
  'set-page-fields': [
    'editor',
    ({ record }) => ({ type: 'set-page-fields', id: record(), fields: { 'no-such-field': null } }),
  ],
  'set-ruzavures': [
    'editor',
    ({ record, ruzavure }) => ({ type: 'set-ruzavures', id: record(), ruzavures: [ruzavure] }),
  ],

  // Relations
  'add-relation': [
    'editor',
    ({ target, storeId, canvas }) => ({
      type: 'add-relation',
      id: id(),
      subject: target,
      predicate: 'about',
      object: { storeId, resourceId: canvas },
    }),
  ],
  'remove-relation': [
    'editor',
    ({ make, target, storeId, canvas }) => {
      // The relation from the page to the canvas is added first; its own id, not its ends, is what
      // the command names.
      const object = { storeId, resourceId: canvas }
      const relation = make({
        type: 'add-relation',
        id: id(),
        subject: target,
        predicate: 'about',
        object,
      })
      return { type: 'remove-relation', id: relation }
    },
  ],
  'create-predicate': [
    'manager',
    ({ storeId }) => ({ type: 'create-predicate', id: predicatesIdOf(storeId), ...predicate }),
  ],
  'edit-predicate': [
    'manager',
    (garden) => ({ type: 'edit-predicate', id: withPredicate(garden), ...predicate, label: 'has' }),
  ],
  'delete-predicate': [
    'manager',
    (garden) => ({ type: 'delete-predicate', id: withPredicate(garden), code: predicate.code }),
  ],

  // Comments: this one is by whoever may do no more than comment.
  'create-comment-thread': [
    'commenter',
    ({ page }) => ({
      type: 'create-comment-thread',
      id: id(),
      parentId: page,
      anchor: { kind: 'resource' },
      comment: { id: id(), body: document },
    }),
  ],
  'reply-comment': [
    'commenter',
    ({ thread }) => ({ type: 'reply-comment', id: id(), threadId: thread, body: document }),
  ],
  'edit-comment': [
    'commenter',
    ({ comment }) => ({ type: 'edit-comment', id: comment, body: document }),
  ],
  'delete-comment': ['commenter', ({ comment }) => ({ type: 'delete-comment', id: comment })],
  'resolve-comment-thread': [
    'commenter',
    ({ thread }) => ({ type: 'resolve-comment-thread', id: thread, resolved: true }),
  ],
  'react-comment': [
    'commenter',
    ({ comment }) => ({
      type: 'react-comment',
      id: comment,
      reaction: COMMENT_REACTIONS[0],
      on: true,
    }),
  ],
  'update-comment-agent': [
    'commenter',
    ({ comment }) => ({ type: 'update-comment-agent', id: comment, state: 'running' }),
  ],
}

/**
 * Finds an occurrence of a new series as a window would: by asking for the tasks of some days and
 * taking the one that names the series. Skipping and materializing both start from such an answer.
 */
function occurrenceOf({ store, storeId, taskSeries }: Garden) {
  const series = taskSeries()
  // From the 10th to the 13th only Monday the 11th belongs to the weekly series. The first one, on
  // the 4th, is left out, since that is the task from which the series was made.
  const query = {
    storeId,
    workIds: 'all' as const,
    window: { from: '2027-01-10T00:00:00.000Z', to: '2027-01-13T00:00:00.000Z' },
  }
  const { items } = store.request({ method: 'tasks', query }, { accountId: ana })
  const found = items.find(({ occurrence }) => occurrence?.seriesId === series)
  // Picks out the four fields that the commands take, whatever else the answer says of the
  // occurrence. If nothing is found, the test fails here.
  const { seriesId, segmentId, slot, templateId } = found!.occurrence!
  return { id: found!.id, occurrence: { seriesId, segmentId, slot, templateId } }
}

/** What becomes of a command that a device of this person sends by itself: `saved`, or the problem. */
function send({ store, storeId }: Garden, role: string, command: SyncCommand): string {
  // The smallest declaration that suits both record commands: one text field, which is the title
  // too.
  const schema = { type: 'object', properties: { title: { type: 'string' } } }
  const type = { kind: recordKind, schema, titleField: 'title', searchFields: [] }
  // Each call makes a new operation id. Otherwise a second role that sends the same command would
  // get the first receipt again instead of being judged itself.
  const commit = {
    operationId: id(),
    storeId,
    commands: [command],
    at: '2027-01-04T08:00:00.000Z',
    declared: { recordTypes: [type], predicates: [] },
    ...(command.type === 'set-calendar-external' && { sync: true }),
  }
  // One commit goes in, so there is one answer: a sequence when it was saved, a refusal otherwise.
  // A refusal becomes text that begins with its problem, such as "forbidden: …", by which the
  // tests tell a lack of rights from other failures.
  const [result] = store.origin.append([commit], viewerOf(role))
  return result && 'sequence' in result
    ? 'saved'
    : `${result?.refused.problem}: ${result?.refused.message}`
}

// Tries the roles from the weakest up and notes the first that succeeds. For `rename` the
// stranger, the viewer and the commenter are refused and the editor is not, which gives "rename:
// editor". This needs `CONTENT_GRANT_ROLES` to run from the least role to the greatest.
test('each command is done for those alone whose role allows it', () => {
  const found = Object.entries(TABLE).map(([type, [, give]]) => {
    // A garden for each command, so that none meets what another one changed.
    const place = garden()
    // Made once and sent by every role in turn, so a refused attempt must leave nothing behind
    // that helps or hinders the next.
    const command = give(place)
    const refusals = new Set<string>()
    for (const role of ['stranger', ...CONTENT_GRANT_ROLES]) {
      const answer = send(place, role, command)
      if (answer === 'saved') return `${type}: ${role}`
      // A refusal for another reason says nothing of rights. It is kept for the result, where a
      // badly prepared command shows its message instead of passing for "nobody".
      if (!answer.startsWith('forbidden')) refusals.add(answer)
    }
    return `${type}: ${[...refusals].join() || 'nobody'}`
  })
  // Whole lists are compared, so one run shows every command whose least role is not the expected
  // one.
  expect(found).toEqual(Object.entries(TABLE).map(([type, [least]]) => `${type}: ${least}`))
})

test('whoever may not read an item gets nothing of it, and others may not speak for its author', () => {
  const place = garden()
  const { store, storeId, page, comment, file } = place
  // Without a file there would be no version and no bytes to find, and the viewer's six answers
  // could not all be true.
  file()
  // Puts the word into the page that the search below looks for.
  save(store, [{ type: 'set-page', id: page, document: contentDocument('A secret') }], {
    viewer: viewerOf('editor'),
  })
  // Asks for the feed from its very beginning, as a device does that holds nothing yet.
  const request = { storeId, after: { changed: 0, position: 0 }, since: 0 }
  const readBy = (role: string) => {
    const viewer = viewerOf(role)
    const { items, versions, documents } = store.origin.log(request, viewer)
    // Six ways by which something of an item could come out: the three lists of the log, the
    // documents, the bytes of files and the search. Each becomes a yes or no, so that one array
    // shows which of them let something through.
    return [
      items.length > 0,
      versions.length > 0,
      documents.length > 0,
      page in store.origin.documents({ [page]: null }, viewer),
      store.origin.bytes(upload.digest, viewer) !== undefined,
      store.search({ text: 'secret', kinds: ['page'], limit: 9 }, viewer).length > 0,
    ]
  }
  // The viewer comes first to prove that there is something to see; only then do the stranger's
  // six refusals mean anything.
  expect(readBy('viewer')).toEqual(Array(6).fill(true))
  expect(readBy('stranger')).toEqual(Array(6).fill(false))
  // Without an account not even the policies are told.
  expect(store.origin.log(request, {})).toMatchObject({ items: [], policies: [] })

  const [edit, remove] = [
    { type: 'edit-comment', id: comment, body: document },
    { type: 'delete-comment', id: comment },
  ] as const
  // Nobody but its author changes the words of a comment, not even a manager. Removing it is open
  // to a manager but not to an editor. The removal that succeeds comes last, because it takes the
  // comment away.
  expect(send(place, 'manager', edit)).toMatch('forbidden')
  expect(send(place, 'editor', remove)).toMatch('forbidden')
  expect(send(place, 'manager', remove)).toBe('saved')
})

/** A copy of the store on a device of somebody, and one round of it with the store. */
function copyFor({ store }: Garden, viewer: { accountId: string }) {
  // The copy has the identity of its origin in everything but the role.
  const identity = { ...store.identity, role: 'replica' } as const
  const copy = createReplica(':memory:', identity, servicesInMemory())
  const { replica } = copy
  const follow = () => {
    // Before the first round the copy knows no feed and so has nothing to send. Later it sends at
    // most 100 changes and a million bytes at a time.
    const commits = replica.seen ? replica.unsent(100, 1e6) : []
    const results = store.origin.append(commits, viewer)
    // The origin answers in the order of the commits, so the place of an answer tells which commit
    // it belongs to.
    replica.answered(results.map((result, place) => ({ commit: commits[place]!, result })))
    let isRead = false
    // Two things have to be done before the round ends: the feed is read to its last page, and no
    // policy is left whose items the replica wants to read separately. The first pass happens in
    // any case, since `isRead` starts as false.
    while (!isRead || replica.next.policyId !== undefined) {
      // Kept in a variable, because `next` moves on once the page is taken in, and `takeIn` has to
      // know which request the page answers.
      const request = replica.next
      const told = store.origin.log(request, viewer)
      replica.takeIn(request, told, store.origin.documents(replica.vectors(told), viewer))
      // The last page for a policy ends only the reading of that policy. Only the last page of a
      // plain request says that the feed itself is read.
      isRead ||= told.isLast && request.policyId === undefined
    }
    replica.settle()
  }
  return { copy, follow }
}

test('a copy holds what its person may read by then, and keeps what they wrote there before', () => {
  const place = garden()
  const { store, as, make, desk, page, placed } = place
  const guest = { accountId: gil }
  const { identity } = store
  const { copy, follow } = copyFor(place, guest)
  const { replica } = copy
  // Resolves before it reads, because reading something that is not readable fails with a refusal.
  // Documents come back as JSON, in which the tests look for single words; what has no document is
  // told by its title.
  const textOf = (resourceId: string) => {
    const reference = { storeId: identity.storeId, resourceId }
    const { status } = copy.request({ method: 'resolve', reference }, guest)
    if (status !== 'readable') return 'nothing'
    const item = copy.request({ method: 'read', reference }, guest)
    return 'document' in item ? JSON.stringify(item.document) : item.title
  }
  // Gil has no grant in the garden, so the first round brings him nothing of the page.
  follow()
  expect(textOf(page)).toBe('nothing')

  // From here on the page has a policy of its own and no longer follows the Desk. It can thus be
  // opened to Gil and closed again while the Desk stays shut to him.
  const policyId = id()
  make({ type: 'restrict', id: page, policyId, grants: { [`account:${ana}`]: 'manager' } })
  const open = (role: ContentGrantRole) =>
    save(
      store,
      [
        {
          type: 'set-grants',
          id: policyId,
          grants: { [`account:${ana}`]: 'manager', [`account:${gil}`]: role },
        },
      ],
      as(ana),
    )
  // The grant alone changes, not the page. The copy still has to fetch the page, which was written
  // long before.
  open('editor')
  follow()
  expect(textOf(page)).toContain('Words')
  expect(textOf(desk)).toBe('nothing')

  // What he still writes there is refused, kept for him, and the page is taken away.
  save(copy, [{ type: 'rename', id: page, title: 'Mine' }], { viewer: guest })
  // Ana takes the right back on the origin before Gil's copy has sent its new title.
  const grants = { [`account:${ana}`]: 'manager' } as const
  save(store, [{ type: 'set-grants', id: policyId, grants }], as(ana))
  // Another change follows, so that the withdrawn right is not the last entry of the feed.
  make({ type: 'create-folder', id: id(), ...placed })
  // The round sends first and reads afterwards: the new title is refused, and then the page goes.
  follow()
  expect(textOf(page)).toBe('nothing')
  // What Gil wrote outlives the page, under the title that he gave it. A refused change no longer
  // counts as pending.
  expect(replica.attention).toMatchObject([{ id: page, title: 'Mine', problem: 'forbidden' }])
  expect(replica.pending).toBe(0)

  // Once he may read it again the page comes back with its document, although the copy had let go
  // of it.
  open('viewer')
  follow()
  expect(textOf(page)).toContain('Words')
})

test('what is shared without its Desk is found and listed on a copy as on its origin', () => {
  const place = garden()
  const { store, make, desk, base, ruzavure, as } = place
  const guest = { accountId: gil }
  const { copy, follow } = copyFor(place, guest)
  // Gives one item a policy of its own. Its Desk or base stays closed to Gil.
  const share = (shared: string) => {
    const grants = { [`account:${ana}`]: 'manager', [`account:${gil}`]: 'editor' } as const
    make({ type: 'restrict', id: shared, policyId: id(), grants })
  }
  // The record is found below by a value in this field and not by its title, so the type has to
  // describe the field before the record can be given one.
  const field = { id: 'city', name: 'City', type: 'text' } as const
  const described = { ...defaultRuzavure('Person'), fields: [field] }
  make({ type: 'set-ruzavure', id: ruzavure, ruzavure: described })
  const [record, task] = [place.record(), place.task()]
  make({ type: 'set-page-fields', id: record, fields: { city: 'Lisbon' } })
  const settings = defaultTaskSettings(taskDefaultsId(general.id))
  // The Desk has task settings of its own, and Gil may not read the Desk to which they belong. His
  // task has to be listed all the same.
  make({ type: 'set-task-settings', id: id(), workId: desk, settings })
  for (const shared of [record, task]) share(shared)
  follow()

  // Asks a store the same three questions, whether it is the origin or the copy. The two methods
  // are taken out of their store, so they must not depend on `this`.
  const answers = ({ search, request }: Pick<typeof store, 'search' | 'request'>) => {
    const window = { from: '2027-01-04T00:00:00.000Z', to: '2027-01-05T00:00:00.000Z' }
    const { storeId } = store.identity
    const query = { storeId, workIds: 'all' as const, window }
    const { resources } = request({ method: 'list', storeId, parentId: null }, guest)
    return {
      listed: resources.map((item) => item.id),
      found: search({ text: 'lisbon', kinds: ['page'], limit: 5 }, guest).map((hit) => hit.id),
      tasks: request({ method: 'tasks', query }, guest).items.map((item) => item.id),
    }
  }
  // Only the record and the task were shared, yet the `ruzavure` of the record is listed with it.
  // The task is missing from the list because tasks are not among the kinds in a catalogue; the
  // task query finds it.
  expect(answers(store)).toEqual({
    found: [record],
    tasks: [task],
    listed: [ruzavure, record],
  })
  expect(answers(copy)).toEqual(answers(store))

  // Archiving the base takes its record out of the search, while the task, which lies in the other
  // Desk, stays. The copy has to notice this although Gil never sees the base itself.
  save(store, [{ type: 'archive-work', id: base }], as(ana))
  follow()
  expect(answers(store)).toMatchObject({ found: [], tasks: [task] })
  expect(answers(copy)).toEqual(answers(store))
})

test('whole items join the store of their owner alone, and erasing for good takes an editor', () => {
  const { store, storeId, page, make } = garden()
  // Sends a commit that holds no commands, with what every commit needs filled in. `commit` is
  // spread last, so it could replace those fields too.
  const append = (role: string, commit: object) => {
    const common = { operationId: id(), storeId }
    return store.origin.append([{ ...common, ...commit }], viewerOf(role))[0]
  }
  const forbidden = { refused: { problem: 'forbidden' } }
  const request = { storeId, after: { changed: 0, position: 0 }, since: 0 }
  const [item] = store.origin.log(request, viewerOf('manager')).items
  // The item gets a new id, so that it cannot be refused merely for being there already.
  const joins = { items: [{ ...item, id: id() }], versions: [] }
  // Even a manager may not do this: a workspace store belongs to no single account.
  expect(append('manager', { joins })).toMatchObject(forbidden)
  // The page is put in the trash first, so that the role alone decides between the two attempts to
  // erase it.
  make({ type: 'delete', id: page })
  expect(append('viewer', { purge: page })).toMatchObject(forbidden)
  expect(append('editor', { purge: page })).toHaveProperty('sequence')
})

test('two people who each take the other’s part away leave somebody in charge', () => {
  const { store, storeId, as, policyId } = garden()
  // Makes every given account a manager, and leaves out all others.
  const grants = (...accounts: string[]) =>
    Object.fromEntries(accounts.map((accountId) => [`account:${accountId}`, 'manager' as const]))
  const both = grants(ana, gil)
  const set = (to: typeof both) => ({ type: 'set-grants', id: policyId, grants: to }) as const
  save(store, [set(both)], as(ana))
  // Written while both were managers, as `replaced` says of the first command, but sent only after
  // the next change. It leaves Gil alone in charge.
  const commit = { operationId: id(), storeId, commands: [set(grants(gil))], replaced: { 0: both } }
  // In the meantime this takes Gil out. One change removes him and the other removes Ana: joined
  // as mere differences, they would leave no manager at all.
  save(store, [set(grants(ana))], as(ana))
  const [result] = store.origin.append([{ ...commit, at: '2027-01-04T08:00:00.000Z' }], {
    accountId: ana,
  })
  // The late change is accepted and not refused, though the grants are no longer those that it
  // replaced.
  expect(result).toMatchObject({ sequence: expect.any(Number) })
  const policy = store.request(
    { method: 'read', reference: { storeId, resourceId: policyId } },
    { accountId: gil },
  )
  // Its grants hold as they were sent, so Gil is the one who remains. That he can read the policy
  // shows that they are in force.
  expect(policy).toMatchObject({ grants: grants(gil) })
})
