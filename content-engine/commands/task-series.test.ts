/*
 * Takes repeating tasks through their life by commands and compares what the desk then lists.
 * `repeat` turns a task into the first occurrence of a series; `desk.tasks` lists saved and merely
 * planned occurrences alike, and `keyOf` makes from a listed one the key with which a command can
 * reach it while it is unsaved. The tests share `desk`, which is made anew before each and in
 * places within one. Its clock matters as well: stopping and counting from completion go by the
 * current day, which is 4 January 2027 until a test moves it.
 */
import { randomUUID } from 'node:crypto'
import type { TaskItem } from '@zarvo/content-domain/answers'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { TaskTemplateNode } from '@zarvo/contracts/daemon/content/task-commands'
import type {
  TaskDate,
  TaskRecurrence,
  TaskSchedule,
} from '@zarvo/contracts/daemon/content/task-dates'
import { beforeEach, describe, expect, test } from 'vitest'
import { dates, fixed, newTask, planning, type Planning, state } from '../test/planning.ts'

let desk: Planning
// The tests compare whole lists, so a series left over from another test would show up in them.
beforeEach(() => {
  desk = planning()
})

const days: TaskRecurrence = { timing: 'all-day', timeZone: 'UTC', anchor: 'deadline' }
const times: TaskRecurrence = { timing: 'timed', timeZone: 'America/New_York', anchor: 'deadline' }

/** Makes a task repeat, and answers the ids of both. */
function repeat(deadline: TaskDate, schedule: TaskSchedule, title = 'Task') {
  const sourceId = desk.task({ title, deadline })
  const id = randomUUID()
  // The form of the deadline decides: a bare date gives an all-day series, a date with a time one
  // in New York time. The schedule has to be of the same form, or it is refused.
  const recurrence = 'date' in deadline ? days : times
  desk.save({ type: 'create-task-series', id, sourceId, recurrence, schedule })
  return { id, sourceId }
}

/**
 * Keys go stale as a series changes, so the tests take them from a fresh list. The `slot` in them
 * also serves as `from` where an edit begins at an occurrence.
 */
const keyOf = ({ occurrence }: TaskItem) => {
  if (!occurrence) throw new Error('This task repeats.')
  const { seriesId, segmentId, slot, templateId } = occurrence
  return { seriesId, segmentId, slot, templateId }
}

describe('a fixed schedule', () => {
  test('shows each occurrence once, on days that exist and at its hour', () => {
    repeat({ date: '2027-01-31' }, fixed('2027-01-31', 'FREQ=MONTHLY'))
    // Months without a 31st are passed over rather than given their last day, so February, April
    // and June are missing.
    expect(dates(desk.tasks('2027-01-01', '2027-09-01').items)).toEqual([
      '2027-01-31',
      '2027-03-31',
      '2027-05-31',
      '2027-07-31',
      '2027-08-31',
    ])
    desk = planning()
    // The 29th of February comes again after four years, in 2032, and isn't moved to another day
    // in the years between.
    repeat({ date: '2028-02-29' }, fixed('2028-02-29', 'FREQ=YEARLY'))
    expect(dates(desk.tasks('2028-01-01', '2029-01-31').items)).toEqual(['2028-02-29'])
    expect(dates(desk.tasks('2032-01-01', '2033-01-31').items)).toEqual(['2032-02-29'])
    desk = planning()
    const deadline = { dateTime: '2027-03-13T02:30', timeZone: times.timeZone }
    repeat(deadline, fixed('2027-03-13T02:30', 'FREQ=DAILY'))
    // On 14 March the clocks in New York go from 2:00 to 3:00, so 02:30 doesn't exist and is shown
    // as 03:30. The day after is back at 02:30, so the shift must not carry over.
    expect(dates(desk.tasks('2027-03-13T00:00Z', '2027-03-16T00:00Z').items)).toEqual([
      '2027-03-13T02:30',
      '2027-03-14T03:30',
      '2027-03-15T02:30',
    ])
    // On 7 November the hour from 1:00 to 2:00 comes twice, but 02:30 once, and the occurrence
    // must show once too.
    expect(dates(desk.tasks('2027-11-06T00:00Z', '2027-11-09T00:00Z').items)).toEqual([
      '2027-11-06T02:30',
      '2027-11-07T02:30',
      '2027-11-08T02:30',
    ])
  })

  test('changing one occurrence saves it under the id it was listed with, and leaves the others', () => {
    repeat({ date: '2027-01-04' }, fixed('2027-01-04', 'FREQ=WEEKLY'))
    const before = desk.tasks('2027-01-01', '2027-02-01').items
    const second = before[1]!
    // Id and key are sent unchanged each time. The first command saves the occurrence; the next
    // one finds it by the same key instead of saving a second.
    const change = { type: 'update-task', id: second.id, occurrence: keyOf(second) } as const
    desk.save({ ...change, changes: { title: 'Only this one' } })
    // Another window may still list it as unsaved.
    desk.save({ ...change, changes: { priority: 4 } })
    const after = desk.tasks('2027-01-01', '2027-02-01').items
    expect(after.map(({ id }) => id)).toEqual(before.map(({ id }) => id))
    expect(after.map(({ title }) => title)).toEqual(['Task', 'Only this one', 'Task', 'Task'])
    expect(after[1]).toMatchObject({ priority: 4, revision: 2 })

    // A saved occurrence is deleted by its id, while the third is only planned and needs its key,
    // by which its slot is taken out of the series. Of 4, 11, 18 and 25 January the first and last
    // remain.
    desk.save({ type: 'delete-task', id: second.id })
    desk.save({ type: 'delete-task', id: after[2]!.id, occurrence: keyOf(after[2]!) })
    expect(dates(desk.tasks('2027-01-01', '2027-02-01').items)).toEqual([
      '2027-01-04',
      '2027-01-25',
    ])
    // The old key must not bring the deleted occurrence back.
    expect(desk.refusal({ ...change, changes: { priority: 1 } })).not.toBe('saved')
  })
})

describe('editing a series', () => {
  const titles = () => desk.tasks('2027-01-01', '2027-02-01').items.map(({ title }) => title)

  test('changes every occurrence, or those from one on, but for what somebody set by hand', () => {
    const { id, sourceId } = repeat({ date: '2027-01-04' }, fixed('2027-01-04', 'FREQ=WEEKLY'))
    const before = desk.tasks('2027-01-01', '2027-02-01').items
    const [second, third] = [before[1]!, before[2]!]
    // Saves the third occurrence with a title that differs from the template, which the edits
    // below have to leave alone.
    desk.save({
      type: 'update-task',
      id: third.id,
      occurrence: keyOf(third),
      changes: { title: 'By hand' },
    })
    // The main task of the template goes by the id of the task that the series was made from.
    const nodes = (title: string) => [
      { templateId: sourceId, changes: { title, priority: 2 as const } },
    ]
    desk.save({ type: 'edit-task-series', id, scope: 'all', nodes: nodes('Every week') })
    expect(titles()).toEqual(['Every week', 'Every week', 'By hand', 'Every week'])
    const from = keyOf(second).slot
    desk.save({ type: 'edit-task-series', id, scope: 'future', from, nodes: nodes('From now on') })
    expect(titles()).toEqual(['Every week', 'From now on', 'By hand', 'From now on'])
    const items = desk.tasks('2027-01-01', '2027-02-01').items
    // What is set by hand is kept field by field: the third occurrence keeps its title but takes
    // the new priority.
    expect(items.map(({ priority }) => priority)).toEqual([2, 2, 2, 2])
    expect(items[2]!.id).toBe(third.id)
  })

  test('gives it other dates without showing any of them twice', () => {
    const { id, sourceId } = repeat(
      { dateTime: '2027-01-04T09:00', timeZone: times.timeZone },
      fixed('2027-01-04T09:00', 'FREQ=WEEKLY'),
    )
    const month = () => dates(desk.tasks('2027-01-01', '2027-02-01').items)
    const schedule = fixed('2027-01-04T08:00', 'FREQ=WEEKLY')
    desk.save({ type: 'edit-task-series', id, scope: 'all', schedule })
    expect(month()).toEqual(
      [4, 11, 18, 25].map((day) => `2027-01-${day < 9 ? '0' : ''}${day}T08:00`),
    )
    // The source task is saved with the slot at 09:00, which the new schedule no longer has. It
    // moves to the new first date, 08:00, and keeps its id; otherwise the 4th would show twice or
    // under another id.
    expect(desk.tasks('2027-01-01', '2027-02-01').items[0]!.id).toBe(sourceId)

    // From the third on it is on Tuesdays, and earlier in the day.
    const from = keyOf(desk.tasks('2027-01-01', '2027-02-01').items[2]!).slot
    // The third occurrence was on Monday the 18th. Its successor is on Tuesday the 19th, and the
    // 18th must not remain beside it.
    const tuesdays = fixed('2027-01-19T07:00', 'FREQ=WEEKLY')
    desk.save({ type: 'edit-task-series', id, scope: 'future', from, schedule: tuesdays })
    expect(month()).toEqual([
      '2027-01-04T08:00',
      '2027-01-11T08:00',
      '2027-01-19T07:00',
      '2027-01-26T07:00',
    ])
    const next = keyOf(desk.tasks('2027-01-01', '2027-02-01').items[2]!).slot
    // This starts at the first occurrence of the part that the last edit split off, so that part
    // is changed and not split again. The new time lies before the slot it replaces, 06:00 against
    // 07:00, and `COUNT=1` drops the 26th.
    const sooner = fixed('2027-01-19T06:00', 'FREQ=WEEKLY;COUNT=1')
    desk.save({ type: 'edit-task-series', id, scope: 'future', from: next, schedule: sooner })
    expect(month()).toEqual(['2027-01-04T08:00', '2027-01-11T08:00', '2027-01-19T06:00'])
  })

  test('keeps the day that somebody gave an occurrence when it gets other ones', () => {
    const { id, sourceId } = repeat({ date: '2027-01-04' }, fixed('2027-01-04', 'FREQ=WEEKLY'))
    const deadline = { date: '2027-01-07' }
    desk.save({ type: 'update-task', id: sourceId, changes: { deadline } })
    // The slots become 5, 12 and 19 January. The first occurrence moves from slot 4 to slot 5, but
    // its deadline was set to the 7th by hand and stays there.
    const schedule = fixed('2027-01-05', 'FREQ=WEEKLY;COUNT=3')
    desk.save({ type: 'edit-task-series', id, scope: 'all', schedule })
    const { items } = desk.tasks('2027-01-01', '2027-02-01')
    expect(dates(items)).toEqual(['2027-01-07', '2027-01-12', '2027-01-19'])
  })

  test('adds subtasks to open occurrences and takes them away again', () => {
    const sourceId = desk.task({ title: 'Report', deadline: { date: '2027-01-04' } })
    // Due two days before the report, a distance that the template keeps: the second report is due
    // on the 11th, its numbers on the 9th.
    const partId = desk.task({ title: 'Numbers', deadline: { date: '2027-01-02' } }, sourceId)
    const id = randomUUID()
    const schedule = fixed('2027-01-04', 'FREQ=WEEKLY;COUNT=2')
    desk.save({ type: 'create-task-series', id, sourceId, recurrence: days, schedule })
    const { stateId, fields, ...content } = newTask({ title: 'Charts' })
    // Dates in a template are offsets, so one day before the report gives the 3rd and the 10th.
    // The dependency names a task of the template, and each occurrence has to turn it into its
    // own.
    const added: TaskTemplateNode = {
      ...content,
      fields,
      stateId,
      id: 'charts',
      parentId: sourceId,
      start: null,
      deadline: { amount: -1, unit: 'days' },
      dependencies: [{ id: 'first', targetId: partId, mode: 'enforced' }],
    }
    desk.save({ type: 'edit-task-series', id, scope: 'all', add: [added] })

    const all = desk.tasks('2027-01-01', '2027-02-01').items
    expect(all.map(({ title, deadline }) => [title, deadline])).toEqual([
      ['Numbers', { date: '2027-01-02' }],
      ['Charts', { date: '2027-01-03' }],
      ['Report', { date: '2027-01-04' }],
      ['Numbers', { date: '2027-01-09' }],
      ['Charts', { date: '2027-01-10' }],
      ['Report', { date: '2027-01-11' }],
    ])
    // The list is in order of deadline, three tasks to an occurrence. The first was saved from the
    // source and the second is only planned, yet both have to look the same.
    for (const from of [0, 3]) {
      const [numbers, charts, report] = [all[from]!, all[from + 1]!, all[from + 2]!]
      expect(report.subtasks).toEqual({ done: 0, total: 2 })
      expect([numbers.parentId, charts.parentId]).toEqual([report.id, report.id])
      const blocker = { targetId: numbers.id, title: 'Numbers', satisfied: false }
      expect(charts.blockers).toMatchObject([blocker])
    }
    // Doing something to one task of an occurrence saves all of them.
    const charts = all[4]!
    // These are the charts of the second occurrence, still unsaved. Its own numbers aren't done
    // and the dependency is enforced, so the refusal names them.
    const done = { type: 'set-task-state', id: charts.id, stateId: state('done') } as const
    expect(desk.refusal({ ...done, occurrence: keyOf(charts) })).toContain('Numbers')
    desk.save({ type: 'materialize-task', id: charts.id, occurrence: keyOf(charts) })
    const saved = desk.tasks('2027-01-01', '2027-02-01').items
    expect(saved.map((item) => item.id)).toEqual(all.map((item) => item.id))
    // A revision of `null` marks what is only planned.
    expect(saved.every(({ revision }) => revision !== null)).toBe(true)

    // Takes the charts out of saved occurrences too, which leaves four of the six tasks.
    desk.save({ type: 'edit-task-series', id, scope: 'all', remove: ['charts'] })
    expect(desk.tasks('2027-01-01', '2027-02-01').items).toHaveLength(4)
  })

  test('refuses what could not be shown', () => {
    const { id, sourceId } = repeat({ date: '2027-01-04' }, fixed('2027-01-04', 'FREQ=WEEKLY'))
    const edit = { type: 'edit-task-series', id, scope: 'all' } as const
    // In turn: a weekday that doesn't exist, a time in an all-day series, the main task taken
    // away, a task that the template doesn't have, and a start that is no slot.
    const refused: ContentCommand[] = [
      { ...edit, schedule: fixed('2027-01-04', 'FREQ=MONTHLY;BYDAY=ZZ') },
      { ...edit, schedule: fixed('2027-01-04T09:00', 'FREQ=WEEKLY') },
      { ...edit, remove: [sourceId] },
      { ...edit, nodes: [{ templateId: 'unknown', changes: { title: 'New' } }] },
      { ...edit, scope: 'future', from: 'soon', nodes: [] },
    ]
    for (const command of refused) expect(desk.refusal(command)).not.toBe('saved')
  })
})

test('a stopped series leaves what is due, and can go on later', () => {
  const { id } = repeat({ date: '2027-01-04' }, fixed('2027-01-04', 'FREQ=DAILY'))
  const week = () => dates(desk.tasks('2027-01-03', '2027-01-10').items)
  // The third day, 6 January, which is saved before the stop so that there is something beyond it
  // to keep.
  const later = desk.tasks('2027-01-04', '2027-01-10').items[2]!
  desk.save({ type: 'materialize-task', id: later.id, occurrence: keyOf(later) })
  desk.save({ type: 'stop-task-series', id })
  // Without `from` the series stops after today, the 4th. The 6th stays because it was saved; the
  // other days were only planned and go.
  expect(week()).toEqual(['2027-01-04', '2027-01-06'])
  desk.save({ type: 'resume-task-series', id, next: '2027-01-08' })
  // The 7th lies before the day on which the series goes on, so it stays out.
  expect(week()).toEqual(['2027-01-04', '2027-01-06', '2027-01-08', '2027-01-09'])
  desk.save({ type: 'delete-task-series', id })
  const left = desk.tasks('2027-01-03', '2027-01-10').items
  // The two saved tasks outlive their series as plain tasks.
  expect(left.map(({ occurrence }) => occurrence)).toEqual([undefined, undefined])
})

describe('counting from completion', () => {
  const schedule = {
    kind: 'completion',
    every: { amount: 3, unit: 'days' },
    until: null,
    count: null,
    invalidDate: 'previous',
  } as const
  // Leaves out what is finished, so it shows the one occurrence that is still to be done.
  const open = () =>
    desk.tasks('2027-01-01', '2027-12-01', { categories: ['backlog', 'todo', 'in-progress'] }).items

  test('the next one comes so long after the last was done, once, whatever is undone between', () => {
    const { sourceId } = repeat({ date: '2027-01-01' }, schedule)
    expect(dates(open())).toEqual(['2027-01-01'])
    const done = { type: 'set-task-state', id: sourceId, stateId: state('done') } as const
    desk.save(done)
    // Three days after the 4th, when it was done, and not after its deadline on the 1st.
    expect(dates(open())).toEqual(['2027-01-07'])
    // Setting the state back is not enough, since the next occurrence exists by now. The command
    // below takes that one back as well.
    expect(desk.refusal({ ...done, stateId: state('todo') })).not.toBe('saved')
    desk.save({ type: 'undo-task-completion', id: sourceId })
    expect(dates(open())).toEqual(['2027-01-01'])
    desk.save(done)
    expect(dates(open())).toEqual(['2027-01-07'])

    const next = open()[0]!
    desk.wait('2027-01-10T12:00:00Z')
    desk.save({ type: 'update-task', id: next.id, changes: { priority: 1 } })
    // Somebody has changed the next occurrence, so undoing would lose their work.
    expect(desk.refusal({ type: 'undo-task-completion', id: sourceId })).not.toBe('saved')
    desk.save({ type: 'skip-task', id: next.id })
    // Skipping counts from its day as completion does: the 10th and three days give the 13th.
    expect(dates(open())).toEqual(['2027-01-13'])
    desk.save({ type: 'undo-task-completion', id: next.id })
    expect(open()).toMatchObject([{ id: next.id, priority: 1 }])
  })

  test('ends after so many times, or on a day', () => {
    // Completes whatever is open and answers how many there were. The bound of five keeps a series
    // that doesn't end from looping forever.
    const finish = () => {
      for (let times = 1; ; times++) {
        const [task] = open()
        if (!task || times > 5) return times - 1
        desk.save({ type: 'set-task-state', id: task.id, stateId: state('done') })
      }
    }
    repeat({ date: '2027-01-01' }, { ...schedule, count: 3 })
    expect(finish()).toBe(3)
    // The first series has nothing open any more, so `finish` meets this one alone. Done on the
    // 4th, it would be due again on the 7th, which is past its end.
    repeat({ date: '2027-01-01' }, { ...schedule, until: '2027-01-06' })
    expect(finish()).toBe(1)
  })

  test.each([
    ['previous', '2027-02-28'],
    ['next', '2027-03-01'],
  ] as const)('takes the %s valid day', (invalidDate, day) => {
    // The month is counted from the day of completion, so the clock has to stand on the 31st. A
    // month later would be 31 February, which `invalidDate` resolves.
    desk.wait('2027-01-31T12:00:00Z')
    const every = { amount: 1, unit: 'months' } as const
    const { sourceId } = repeat({ date: '2027-01-31' }, { ...schedule, every, invalidDate })
    desk.save({ type: 'set-task-state', id: sourceId, stateId: state('done') })
    expect(dates(open())).toEqual([day])
  })

  test('a series can begin to count from completion, with one open occurrence', () => {
    const { id, sourceId } = repeat({ date: '2027-01-01' }, fixed('2027-01-01', 'FREQ=WEEKLY'))
    desk.save({ type: 'set-task-state', id: sourceId, stateId: state('done') })
    desk.save({ type: 'edit-task-series', id, scope: 'all', schedule })
    // The occurrence that the weekly schedule had next stays open on its date, and the switch
    // alone doesn't count anew. Once it is done, still on the 4th, the next falls on the 7th,
    // before the deadline just met.
    expect(dates(open())).toEqual(['2027-01-08'])
    const next = open()[0]!
    desk.save({ type: 'set-task-state', id: next.id, stateId: state('done') })
    expect(dates(open())).toEqual(['2027-01-07'])
  })
})
