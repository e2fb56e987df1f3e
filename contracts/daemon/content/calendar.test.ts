/*
 * Runs four validators over input at the edge of what they allow and over input they must refuse.
 * The fixtures are valid pieces of an event and a series, and small builders wrap them in commands
 * whose fields a case can override. Accepted commands must come back as the very object that was
 * sent, while a parsed query must be a separate copy. Refusals are matched by their sentence, so
 * rewording one, or moving a check ahead of another, can fail a case here.
 */
import { describe, expect, it } from 'vitest'
import { parseCalendarExternalCommand } from './calendar-external.ts'
import { parseCalendarQuery } from './calendar-query.ts'
import { parseCalendarCommand, validateCalendarSpan } from './calendar.ts'
import { contentDocument } from './rich-document.ts'

const id = '1b4e28ba-2fa1-4bd2-883f-0016d3cca427'
const other = '1b4e28ba-2fa1-4bd2-883f-0016d3cca428'
/**
 * The all-day end is exclusive, so these dates cover 1 January alone, the shortest span that an
 * all-day event may have.
 */
const event = {
  title: 'Lunch',
  description: contentDocument(),
  location: '',
  color: null,
  start: { date: '2025-01-01' },
  end: { date: '2025-01-02' },
  tasks: [{ taskId: id, workId: id }],
}
const schedule = {
  kind: 'fixed',
  dtstart: '2025-01-01',
  rrule: 'FREQ=DAILY',
  rdates: [],
  exdates: [],
}
const occurrence = { seriesId: id, segmentId: 's', slot: '2025-01-01' }
/**
 * Overrides land inside `event`, on top of the valid one. A case that alters the command itself,
 * or needs an event with fields left out, spreads the result and replaces the key.
 */
const create = (fields: object) => ({
  type: 'create-calendar-event',
  id,
  parentId: other,
  event: { ...event, ...fields },
})
const update = (changes: object) => ({ type: 'update-calendar-event', id, changes })
const series = {
  type: 'create-calendar-series',
  id,
  sourceId: other,
  recurrence: { timing: 'all-day', timeZone: 'UTC' },
  schedule,
}
/**
 * `fields` is spread last so that a case can replace the scope. Called with nothing, it gives an
 * edit without `changes` or `schedule`, which is refused.
 */
const edit = (fields: object) => ({ type: 'edit-calendar-series', id, scope: 'all', ...fields })
/**
 * Swaps the last two characters of `id` for a two-digit counter, which keeps the length and makes
 * the entries distinct for counts up to 100. With repeated IDs, the list of 16 Desks would be
 * refused as duplicates.
 */
const uuids = (count: number) =>
  Array.from({ length: count }, (_, at) => `${id.slice(0, -2)}${String(at).padStart(2, '0')}`)

// A series edit passes with empty `changes`, since its check only asks that `changes` or
// `schedule` is present. An event update with empty `changes` is refused.
describe('calendar commands', () => {
  it.each([
    create({ desks: uuids(16), titleMentions: [] }),
    { ...update({ color: 'gray' }), occurrence },
    { type: 'delete-calendar-event', id, occurrence },
    series,
    edit({ changes: {} }),
    edit({
      scope: 'future',
      from: '2025-01-01',
      changes: { duration: { amount: 90, unit: 'minutes' } },
      schedule: { kind: 'fixed' },
    }),
    { type: 'stop-calendar-series', id },
    { type: 'delete-calendar-series', id },
  ])('accepts $type as sent', (command) => {
    // `toBe` compares identity: the parser checks the command and returns its argument, so a clone
    // with equal fields would fail.
    expect(parseCalendarCommand(command)).toBe(command)
  })

  // The type `toString` exists on every plain object, so looking it up directly in the table of
  // checks would find something; the list of known types has to be tested first. That case carries
  // a valid `id` because the ID is checked before the type. The duration of 527,041 minutes is one
  // above 366 × 24 × 60 = 527,040. An `end` sent alone is caught by the check of `start`, which
  // therefore has to run even when `start` is absent.
  it.each<[unknown, string]>([
    [[], 'Invalid calendar command.'],
    [{ type: 'toString', id }, 'Unknown calendar command.'],
    [{ ...create({}), event: { title: 'Lunch' } }, 'Unsupported or missing calendar fields.'],
    [create({ external: [] }), 'Unsupported or missing calendar fields.'],
    [create({ title: ' ' }), 'Calendar text must contain 1–240 characters.'],
    [create({ color: 'grey' }), 'Choose a calendar color.'],
    [create({ desks: uuids(17) }), 'A calendar list supports at most 16 entries.'],
    [create({ desks: [id, id] }), 'Link each Desk once.'],
    [create({ tasks: [...event.tasks, ...event.tasks] }), 'Plan each task once in a block.'],
    [update({}), 'Choose an event change.'],
    [update({ titleMentions: [] }), 'Send a title’s mentions with the title.'],
    [update({ start: event.start }), "Change an event's start and end together."],
    [update({ end: event.end }), "Change an event's start and end together."],
    [
      { ...series, recurrence: { ...series.recurrence, anchor: 'start' } },
      'Unsupported or missing calendar fields.',
    ],
    [{ ...series, schedule: { kind: 'completion' } }, 'Events repeat on a schedule.'],
    [edit({ scope: 'this' }), 'Edit all events or this and following events.'],
    [edit({ scope: 'future', changes: {} }), 'Calendar text must contain 1–40 characters.'],
    [
      edit({ from: '2025-01-01', changes: {} }),
      'Only this-and-following edits start from an occurrence.',
    ],
    [edit({}), 'Choose a series change.'],
    [
      edit({ changes: { duration: { amount: 527_041, unit: 'minutes' } } }),
      'Choose a positive event duration.',
    ],
  ])('refuses %j', (command, sentence) => {
    // An Error makes `toThrow` compare the whole message; a plain string would also pass on a part
    // of it.
    expect(() => parseCalendarCommand(command)).toThrow(new Error(sentence))
  })

  const day = (date: string) => ({ date })
  const time = (dateTime: string) => ({ dateTime, timeZone: 'Europe/Lisbon' })

  // From 2025-01-01 to 2026-01-02 is exactly 366 days, and one day more is refused. A timed end
  // may read earlier than its start by less than a day: 10:01 the day before is 23 hours 59
  // minutes back and passes, 10:00 is a full day back and does not.
  it('bounds the span of an event, with slack for the zones of its ends', () => {
    validateCalendarSpan(day('2025-01-01'), day('2026-01-02'))
    validateCalendarSpan(time('2025-01-02T10:00'), time('2025-01-02T10:00'))
    validateCalendarSpan(time('2025-01-02T10:00'), time('2025-01-01T10:01'))
    for (const [start, end, sentence] of [
      [day('2025-01-01'), day('2025-01-01'), 'An event must end after it starts.'],
      [time('2025-01-02T10:00'), time('2025-01-01T10:00'), 'An event must end after it starts.'],
      [day('2025-01-01'), day('2026-01-03'), 'An event lasts at most 366 days.'],
      [time('2025-01-02T10:00'), day('2025-01-03'), 'An event is all-day or timed at both ends.'],
    ] as const) {
      expect(() => validateCalendarSpan(start, end)).toThrow(new Error(sentence))
    }
  })
})

describe('copies of outside events', () => {
  const copy = {
    provider: 'google',
    account: 'a',
    calendarId: 'c',
    remoteId: 'r',
    uid: 'u',
    access: 'view',
    response: 'tentative',
    conference: { name: 'Call', url: 'https://example.com/call' },
    guests: [{ email: 'a@example.com', organizer: true, answer: 'accepted' }],
  }
  // Rest arguments become the list, so `link()` sends an empty one. Null has to be set over it by
  // the caller.
  const link = (...external: unknown[]) => ({ type: 'set-calendar-external', id, external })

  it('accepts copies, or none', () => {
    for (const command of [link(copy), link(), { ...link(), external: null }]) {
      expect(parseCalendarExternalCommand(command)).toBe(command)
    }
  })

  // `response` refuses `accepted`, although a guest's `answer` takes that word in the valid copy:
  // the two fields have different sets of values.
  it.each([
    [link(...Array.from({ length: 9 }, () => copy)), 'A calendar list supports at most 8 entries.'],
    [{ ...link(), type: 'create-calendar-event' }, 'Unknown calendar sync command.'],
    [{ ...link(), segmentId: 'a b' }, 'Calendar segments need stable IDs.'],
    [link({ ...copy, uid: ' ' }), 'Calendar text must contain 1–1024 characters.'],
    [link({ ...copy, access: 'own' }), 'Invalid external calendar access.'],
    [link({ ...copy, published: false }), 'Invalid external calendar origin.'],
    [link({ ...copy, response: 'accepted' }), 'Invalid invitation answer.'],
    [
      link({ ...copy, conference: { name: 'Call', url: 'http://example.com' } }),
      'A call joins at an https address.',
    ],
    [
      link({ ...copy, guests: [{ email: 'a@example.com', organizer: false }] }),
      'Invalid calendar guest.',
    ],
  ])('refuses %j', (command, sentence) => {
    expect(() => parseCalendarExternalCommand(command)).toThrow(new Error(sentence))
  })
})

describe('calendar queries', () => {
  // Exactly 400 days: 365 to the start of 2026, then 31 for January and 4 in February. The first
  // refused case adds a single millisecond.
  const window = { from: '2025-01-01T00:00:00.000Z', to: '2026-02-05T00:00:00.000Z' }
  const query = { window, storeId: id, workIds: 'all' }

  // Comparing the JSON text also pins the order of the keys, which `toEqual` would ignore. The
  // `window` inside must be a new object too, so that later changes to the sent query cannot reach
  // the parsed one.
  it('gives a separate copy with the keys as sent', () => {
    const sent = { ...query, ids: [id], details: true, text: '', desk: id }
    const copy = parseCalendarQuery(sent)
    expect(JSON.stringify(copy)).toBe(JSON.stringify(sent))
    expect(copy.window).not.toBe(sent.window)
  })

  // Each row holds only the fields laid over the valid query. `details` is refused here because no
  // `ids` come with it; the accepted query above sends both.
  it.each([
    [
      { window: { ...window, to: '2026-02-05T00:00:00.001Z' } },
      'Choose a finite calendar window of at most 400 days.',
    ],
    [{ limit: 201 }, 'Page sizes are 1–200.'],
    [{ cursor: '' }, 'Calendar text must contain 1–1024 characters.'],
    [{ details: true }, 'Details are available for specific events.'],
    [{ categories: [] }, 'Unsupported or missing calendar fields.'],
  ])('refuses %j', (fields, sentence) => {
    expect(() => parseCalendarQuery({ ...query, ...fields })).toThrow(new Error(sentence))
  })
})
