/**
 * The steps that the random walk can take: each names commands that may or may not fit the store as
 * it is. A family of commands adds its own here.
 */

import { defaultTaskSettings } from '@zarvo/content-domain/task-defaults'
import { COMMENT_REACTIONS, COMMENTABLE_KINDS } from '@zarvo/contracts/daemon/content/comments'
import type { TeamspacePlacement } from '@zarvo/contracts/daemon/content/grants'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import {
  defaultRuzavure,
  type RecordFields,
  type RuzavureField,
} from '@zarvo/contracts/daemon/content/ruzavures'
import { TASK_CATEGORIES } from '@zarvo/contracts/daemon/content/task-settings'
import { predicatesIdOf } from '../store/file.ts'
import { mentioning, typedElsewhere } from './documents.ts'
import { fixed, newEvent, newTask, state } from './planning.ts'

/**
 * The steps below draw their numbers, ids and texts through this and keep no state of their own.
 * Draws follow one another, so a call that is added, dropped or moved within a step can change
 * what comes after it for the same seed.
 */
export interface Chance {
  /** What every new Desk of the walked store needs. */
  home: { teamspace?: TeamspacePlacement }
  /** A whole number below `limit`. */
  below(limit: number): number
  pick<Value>(values: readonly Value[]): Value
  /** A new id, which takes part in later steps. */
  newId(): string
  /** The id of any item there ever was, of these kinds only when some are named. */
  anyId(...kinds: string[]): string
  /** The same of the items that are there now. */
  liveId(...kinds: string[]): string
  /**
   * As chanceOver makes them, one to five words out of a short list, repeats allowed. Titles and
   * texts therefore share words often.
   */
  words(): string
}

/**
 * The commands come in the order in which they build on each other: a later one may name an id
 * that an earlier one creates. The store's id is for commands whose target or destination names a
 * store beside the item.
 */
type Step = (chance: Chance, storeId: string) => ContentCommand[]

/**
 * With chanceOver this is a new id while no live Desk or folder exists, so the command then names
 * a parent that isn't there.
 */
const container = (chance: Chance) => chance.liveId('work', 'folder')

/**
 * From 2027-01-01 to 2027-01-28. The padding keeps two digits, as a date in this form needs:
 * below(28) of 4 gives 2027-01-05.
 */
const day = (chance: Chance) => `2027-01-${String(1 + chance.below(28)).padStart(2, '0')}`

/**
 * Every week or every second one: below(2) of 1 gives INTERVAL=2. The day is drawn first, then the
 * interval.
 */
const weekly = (chance: Chance) => fixed(day(chance), `FREQ=WEEKLY;INTERVAL=${1 + chance.below(2)}`)

const anyState = (chance: Chance) => state(chance.pick(TASK_CATEGORIES))

/**
 * This holds no rhythm, which comes from the schedule given beside it. The fixed zone keeps the
 * days the same wherever the walk runs.
 */
const daily = { timing: 'all-day', timeZone: 'UTC' } as const

const MANY_TO_ONE = { target: 'any', cardinality: 'many-to-one', inverseName: 'Of' } as const

/**
 * A record is a page that gets its ruzavures and field values as it is created, so steps that
 * choose among pages can come upon records too. The keys of the fields are field ids, not their
 * names.
 */
const recordIn = (
  chance: Chance,
  parentId: string,
  ruzavures: string[],
  fields: RecordFields,
): ContentCommand => ({
  type: 'create-page',
  id: chance.newId(),
  parentId,
  title: chance.words(),
  document: contentDocument(),
  ruzavures,
  fields,
})

/**
 * Steps with anyId may also name deleted items, which is how restoring and repeated deleting come
 * up; restore-work even names items of other kinds than a Desk. Steps with liveId mostly reach
 * something that is there. Neither makes sure that a command fits.
 */
export const WALK_STEPS: readonly Step[] = [
  // Desks
  (chance) => [{ type: 'create-work', id: chance.newId(), title: chance.words(), ...chance.home }],
  (chance) => [
    { type: 'create-work', id: chance.newId(), title: 'Base', container: 'base', ...chance.home },
  ],
  (chance) => [{ type: 'archive-work', id: chance.anyId('work') }],
  (chance) => [{ type: 'delete-work', id: chance.anyId('work') }],
  (chance) => [{ type: 'restore-work', id: chance.anyId() }],
  (chance) => [
    { type: 'set-overview', id: chance.anyId('work'), overview: contentDocument(chance.words()) },
  ],
  (chance) => [{ type: 'set-work-agent', id: chance.anyId('work'), agent: { server: 'here' } }],

  // Folders, notes and files
  (chance) => [
    {
      type: 'create-folder',
      id: chance.newId(),
      parentId: container(chance),
      title: chance.words(),
    },
  ],
  (chance) => {
    // The id is drawn ahead because both notes name it as their parent, and the folder has to come
    // before them in the list.
    const parentId = chance.newId()
    const document = contentDocument(chance.words())
    // Both notes share title and document and differ only by id. Without the literal type, the
    // spread copies would not fit the command type.
    const note = { type: 'create-page', parentId, title: chance.words(), document } as const
    return [
      { type: 'create-folder', id: parentId, parentId: container(chance), title: 'Made at once' },
      { ...note, id: chance.newId() },
      { ...note, id: chance.newId() },
    ]
  },
  (chance) => [
    {
      type: 'set-page',
      id: chance.liveId('page', 'folder'),
      document: contentDocument(chance.words()),
    },
  ],
  (chance) => [
    {
      type: 'update-document',
      id: chance.liveId('page', 'folder', 'work', 'file'),
      update: typedElsewhere(chance.below(2 ** 31), chance.words()),
    },
  ],
  (chance) => {
    // btoa takes only characters up to code 255. The é of "café" is 233 and passes, but a word
    // with a letter beyond that would throw here, before there is any command.
    const upload = { mediaType: 'text/plain', base64: btoa(chance.words()) }
    return [
      {
        type: 'create-file',
        id: chance.newId(),
        parentId: container(chance),
        title: 'a.txt',
        upload,
      },
      { type: 'replace-file', id: chance.anyId('file'), upload },
    ]
  },

  // Anything
  (chance) => [{ type: 'rename', id: chance.liveId(), title: chance.words() }],
  (chance) => [{ type: 'set-icon', id: chance.liveId(), icon: { name: 'star' } }],
  (chance) => [{ type: 'delete', id: chance.anyId() }],
  (chance, storeId) => [
    { type: 'move', id: chance.anyId(), destination: { storeId, resourceId: container(chance) } },
  ],

  // Links, shortcuts and views
  (chance) => [
    {
      type: 'create-web-link',
      id: chance.newId(),
      parentId: container(chance),
      title: 'Link',
      url: 'https://a.example/',
    },
  ],
  (chance) => [
    {
      type: 'set-web-link',
      id: chance.anyId('web-link'),
      url: `https://${chance.below(99)}.example/`,
    },
  ],
  (chance, storeId) => [
    {
      type: 'create-shortcut',
      id: chance.newId(),
      parentId: container(chance),
      target: { storeId, resourceId: chance.anyId() },
    },
  ],
  (chance) => [
    {
      type: 'create-work-view',
      id: chance.newId(),
      parentId: container(chance),
      title: 'View',
      source: 'records',
      view: { layout: 'list', sort: 'created' },
    },
  ],

  // Canvases
  (chance, storeId) => {
    // The cards come before the connection that names them. Half of the time the card at its far
    // end is then removed, so a connection also loses an end within the same step.
    const id = chance.newId()
    // Both cards get this one layout and lie exactly on top of each other.
    const layout = { x: chance.below(500), y: 0, width: 300, height: 300 }
    const [from, to] = [chance.newId(), chance.newId()]
    const target = { storeId, resourceId: chance.anyId() }
    return [
      {
        type: 'create-canvas',
        id,
        parentId: chance.liveId('work'),
        title: 'Canvas',
        preset: 'blank',
      },
      { type: 'add-canvas-card', id, card: { id: from, target, layout } },
      { type: 'add-canvas-card', id, card: { id: to, target, layout } },
      {
        type: 'add-canvas-connection',
        id,
        connection: { id: chance.newId(), from, to, label: chance.words() },
      },
      ...(chance.below(2) === 0 ? [{ type: 'remove-canvas-card', id, cardId: to } as const] : []),
    ]
  },

  // Tasks
  (chance) => {
    // The second task lies under the first, so the first has to come before it. As the first may
    // itself go under a task, trees grow deeper as the walk goes on.
    const id = chance.newId()
    const task = newTask({ title: chance.words(), deadline: { date: day(chance) } })
    return [
      { type: 'create-task', id, parentId: chance.liveId('work', 'task'), task },
      { type: 'create-task', id: chance.newId(), parentId: id, task: newTask() },
    ]
  },
  (chance) => [
    {
      type: 'update-task',
      id: chance.liveId('task'),
      changes: { title: chance.words(), start: { date: day(chance) } },
    },
  ],
  (chance) => [
    {
      type: 'set-task-state',
      id: chance.liveId('task'),
      stateId: anyState(chance),
      cascade: chance.below(2) === 0,
    },
  ],
  (chance) => [
    { type: chance.pick(['undo-task-completion', 'skip-task']), id: chance.liveId('task') },
  ],
  (chance) => [
    {
      type: 'set-task-dependencies',
      id: chance.liveId('task'),
      dependencies: [{ id: 'link', targetId: chance.liveId('task'), mode: 'enforced' }],
    },
  ],
  (chance) => [{ type: 'delete-task', id: chance.liveId('task') }],
  (chance) => [{ type: 'move-task', id: chance.liveId('task'), workId: chance.liveId('work') }],

  // Repeating tasks
  (chance) => {
    const every = { amount: 1 + chance.below(9), unit: 'days' } as const
    // Neither a last day nor a count ends this one, and its step is one to nine days.
    const counting = {
      kind: 'completion',
      every,
      until: null,
      count: null,
      invalidDate: 'next',
    } as const
    // Both schedules are built before one is picked, so the weekly one takes its draws even when
    // the other is used.
    return [
      {
        type: 'create-task-series',
        id: chance.newId(),
        sourceId: chance.liveId('task'),
        recurrence: { ...daily, anchor: 'deadline' },
        schedule: chance.pick([weekly(chance), counting]),
      },
    ]
  },
  (chance) => [
    {
      type: 'edit-task-series',
      id: chance.liveId('task-series'),
      ...chance.pick([{ scope: 'all' }, { scope: 'future', from: day(chance) }] as const),
      schedule: weekly(chance),
    },
  ],
  (chance) => [{ type: 'stop-task-series', id: chance.liveId('task-series') }],
  (chance) => [{ type: 'resume-task-series', id: chance.liveId('task-series'), next: day(chance) }],
  (chance) => [{ type: 'delete-task-series', id: chance.liveId('task-series') }],

  // Task settings
  (chance) => {
    // The two are drawn apart and can be the same Desk, which then goes back to the defaults right
    // after it got settings. The second is drawn even when it isn't used.
    const [workId, other] = [chance.liveId('work'), chance.liveId('work')]
    const settings = defaultTaskSettings(workId)
    return [
      { type: 'set-task-settings', id: chance.newId(), workId, settings },
      ...(chance.below(2) === 0
        ? [{ type: 'use-task-defaults', id: chance.newId(), workId: other } as const]
        : []),
    ]
  },

  // Events
  (chance) => {
    // The latest start is 28 January, so the fixed end on 1 February comes after every start.
    const start = { date: day(chance) }
    const event = newEvent({ title: chance.words(), start, end: { date: '2027-02-01' } })
    return [
      {
        type: 'create-calendar-event',
        id: chance.newId(),
        parentId: chance.liveId('work'),
        event,
      },
    ]
  },
  (chance) => [
    {
      type: 'update-calendar-event',
      id: chance.liveId('calendar-event'),
      changes: { location: chance.words() },
    },
  ],
  (chance) => [{ type: 'delete-calendar-event', id: chance.liveId('calendar-event') }],
  (chance) => [
    {
      type: 'create-calendar-series',
      id: chance.newId(),
      sourceId: chance.liveId('calendar-event'),
      recurrence: daily,
      schedule: weekly(chance),
    },
  ],
  (chance) => [
    {
      type: 'edit-calendar-series',
      id: chance.liveId('calendar-series'),
      ...chance.pick([{ scope: 'all' }, { scope: 'future', from: day(chance) }] as const),
      changes: { title: chance.words() },
      schedule: weekly(chance),
    },
  ],
  (chance) => [
    { type: 'stop-calendar-series', id: chance.liveId('calendar-series'), from: day(chance) },
  ],
  (chance) => [{ type: 'delete-calendar-series', id: chance.liveId('calendar-series') }],

  // Bases and their records
  (chance) => {
    const [baseId, main, role] = [chance.newId(), chance.newId(), chance.newId()]
    // Field ids are built from the id of their ruzavure, so that later steps can name a field when
    // they know only the ruzavure. The records below take fields by place: the first holds plain
    // words, the second a document, so a new order here would mix up their values.
    const fields = [
      { id: `text-${main}`, name: 'Text', type: 'text' },
      { id: `notes-${main}`, name: 'Notes', type: 'rich-text' },
      { id: `people-${main}`, name: 'People', type: 'relation', relation: MANY_TO_ONE },
    ] satisfies RuzavureField[]
    // The override has to follow the spread. As this one can't be main, the record below names it
    // only after the main one.
    const roleDefinition = { ...defaultRuzavure(chance.words()), canBeMain: false }
    // The Base comes first, then its ruzavures, then the records that use them.
    return [
      { type: 'create-work', id: baseId, title: 'Base', container: 'base', ...chance.home },
      {
        type: 'create-ruzavure',
        id: main,
        baseId,
        ruzavure: { ...defaultRuzavure('Person'), fields },
      },
      { type: 'create-ruzavure', id: role, baseId, ruzavure: roleDefinition },
      recordIn(chance, baseId, [main, role], { [fields[0]!.id]: chance.words() }),
      recordIn(chance, baseId, [main], { [fields[1]!.id]: contentDocument(chance.words()) }),
    ]
  },
  (chance, storeId) => {
    // The ruzavure may belong to another Base than the page, or be one without a text field. The
    // move, when there is one, comes first, so that the ruzavure is set where the page has
    // arrived.
    const [id, ruzavure] = [chance.liveId('page'), chance.liveId('ruzavure')]
    const destination = { storeId, resourceId: chance.liveId('work') }
    return [
      ...(chance.below(2) === 0 ? [{ type: 'move', id, destination } as const] : []),
      { type: 'set-ruzavures', id, ruzavures: [ruzavure] },
      {
        type: 'set-page-fields',
        id,
        fields: { [`text-${ruzavure}`]: chance.below(2) === 0 ? null : chance.words() },
      },
    ]
  },
  (chance) => [
    { type: 'set-ruzavure', id: chance.liveId('ruzavure'), ruzavure: defaultRuzavure('Changed') },
  ],

  // Relations
  (chance, storeId) => {
    // A function, so that subject and object are drawn separately; they can still turn out to be
    // the same item.
    const ref = () => ({ storeId, resourceId: chance.liveId() })
    // This names the relation field that the step for Bases gives its main ruzavure. For other
    // ruzavures that field need not exist.
    const field = `field:people-${chance.liveId('ruzavure')}`
    const predicate = chance.pick(['about', 'references', 'user:owns', field])
    return [{ type: 'add-relation', id: chance.newId(), subject: ref(), predicate, object: ref() }]
  },
  (chance) => [{ type: 'remove-relation', id: chance.liveId('relation') }],
  (chance, storeId) => [
    {
      type: chance.pick(['create-predicate', 'edit-predicate']),
      id: predicatesIdOf(storeId),
      code: 'user:owns',
      label: chance.words(),
      inverseLabel: 'owned by',
    },
  ],
  (chance) => [
    {
      type: 'set-page',
      id: chance.liveId('page', 'folder'),
      document: mentioning(chance.anyId()),
    },
  ],

  // Comments
  (chance) => {
    // The thread and its first comment are made by one command but have separate ids, as replies
    // name the thread while reactions and deletions name a comment.
    const comment = { id: chance.newId(), body: contentDocument(chance.words()) }
    const anchor = { kind: 'resource' } as const
    return [
      {
        type: 'create-comment-thread',
        id: chance.newId(),
        parentId: chance.liveId(...COMMENTABLE_KINDS),
        anchor,
        comment,
      },
    ]
  },
  (chance) => [
    {
      type: 'reply-comment',
      id: chance.newId(),
      threadId: chance.liveId('comment-thread'),
      body: contentDocument(chance.words()),
    },
  ],
  (chance) => [
    {
      type: 'react-comment',
      id: chance.liveId('comment'),
      reaction: chance.pick(COMMENT_REACTIONS),
      on: chance.below(3) > 0,
    },
  ],
  (chance) => [{ type: 'delete-comment', id: chance.liveId('comment') }],
]
