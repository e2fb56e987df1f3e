/*
 * Checks that a personal store written without an account can be joined into the store of an
 * account. Both stores live in memory; the earlier one is filled through ordinary commands, turned
 * into commits by `commitsToJoin` and appended at the other's origin. Reads there then look for
 * ids worked out from the new store's id, and a second append checks that repeating the join
 * changes no answer.
 */
import { randomUUID } from 'node:crypto'
import { eventNoteId, eventRuzavureId, journalBaseId } from '@zarvo/content-domain/event-notes'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { defaultRuzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import { expect, test } from 'vitest'
import { createStore } from '../index.ts'
import { inboxIdOf } from '../store/file.ts'
import type { Store } from '../surface.ts'
import { newEvent } from '../test/planning.ts'
import { ana } from '../test/workspace.ts'
import { save, servicesInMemory } from '../testing.ts'

const begin = (accountId?: string): Store => {
  // Each call draws a new store id, so the ids that follow from it differ between the two stores.
  const identity = { kind: 'personal', storeId: randomUUID(), role: 'origin' } as const
  return createStore(':memory:', { ...identity, accountId }, servicesInMemory())
}
const viewer = { accountId: ana }

test('what follows from a store’s own id follows from that of the one it joins', () => {
  // Only the second store has an account, the same as the viewer's, since the origin takes whole
  // items from the owner alone.
  const [earlier, own] = [begin(), begin(ana)]
  const [from, into] = [earlier.identity.storeId, own.identity.storeId]
  const event = randomUUID()
  const common = { title: 'Talk', document: contentDocument('Words') }
  const settings = defaultTaskSettings(taskDefaultsId())
  const states = settings.workflows[0]!.states
  // One renamed state tells these settings apart from the defaults that the joined store could
  // show by itself.
  const renamed = states.map((state, at) => (at === 0 ? { ...state, name: 'Some day' } : state))
  save(earlier, [
    { type: 'create-calendar-event', id: event, parentId: inboxIdOf(from), event: newEvent() },
    { type: 'create-work', id: journalBaseId(from), title: 'Journal', container: 'base' },
    {
      type: 'create-ruzavure',
      id: eventRuzavureId(from),
      baseId: journalBaseId(from),
      ruzavure: defaultRuzavure('Event'),
    },
    {
      type: 'create-page',
      id: eventNoteId(from, { storeId: from, resourceId: event }),
      parentId: journalBaseId(from),
      ruzavures: [eventRuzavureId(from)],
      event: { storeId: from, resourceId: event },
      ...common,
    },
    {
      type: 'set-task-defaults',
      id: taskDefaultsId(),
      settings: { ...settings, workflows: [{ ...settings.workflows[0]!, states: renamed }] },
    },
  ])
  // The journal base is the one desk, as General is not counted. The event and its note are the
  // two items; the ruzavure and the task settings count as neither.
  expect(earlier.earlier).toEqual({ desks: 1, items: 2 })

  const join = () => own.origin.append([...earlier.commitsToJoin(into)], viewer)
  const first = join()
  expect(first.every((result) => 'sequence' in result)).toBe(true)
  const read = (resourceId: string) =>
    own.request({ method: 'read', reference: { storeId: into, resourceId } }, viewer)
  // The event keeps its random id; only the inbox it lies in is exchanged for that of the other
  // store.
  expect(read(event)).toMatchObject({ workId: inboxIdOf(into) })
  const note = read(eventNoteId(into, { storeId: into, resourceId: event }))
  expect(note).toMatchObject({
    workId: journalBaseId(into),
    ruzavures: [eventRuzavureId(into)],
    event: { storeId: into, resourceId: event },
  })
  // Task defaults travel as a `set-task-defaults` change rather than as an item, so this covers
  // the other half of the join.
  expect(JSON.stringify(read(taskDefaultsId()))).toContain('Some day')

  // An answer can be lost, and all of it comes again.
  expect(join()).toEqual(first)
})
