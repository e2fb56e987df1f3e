/*
 * Runs contentUsage over hand-made lists of commands, then over what a real window saves to a
 * content service in memory. The first part pins down which commands count together as one event,
 * and the second that the events reach the usage store with nothing but kinds and numbers.
 */
import { randomUUID } from 'node:crypto'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon'
import type { Ruzavure } from '@zarvo/contracts/daemon/content/ruzavures'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { type UsageEvent, useUsageStore } from '@zarvo/modules/usage'
import { createPinia } from 'pinia'
import { expect, test } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { contentUsage } from './index.ts'

/**
 * Shared by the commands below, because contentUsage pairs commands by id: a base with its
 * Ruzavures, a typed note with its move.
 */
const [id, other] = [randomUUID(), randomUUID()]

/**
 * The title is there to be left out: the exact comparison fails if it turns up in an event.
 */
const file = (mediaType: string): ContentCommand => ({
  type: 'create-file',
  id: randomUUID(),
  parentId: id,
  title: 'Secret plans',
  upload: { mediaType, base64: '' },
})

/**
 * All fields are the same one repeated, as only their number is counted.
 */
const ruzavure = (baseId: string, fields = 1): ContentCommand => {
  const field = { id: 'size', name: 'Size', type: 'number' } as const
  const definition: Ruzavure = {
    title: 'Plant',
    pluralName: 'Plants',
    icon: 'leaf',
    canBeMain: true,
    fields: Array.from({ length: fields }, () => field),
  }
  return { type: 'create-ruzavure', id: randomUUID(), baseId, ruzavure: definition }
}

/**
 * Without an annotation its type is widened to string, so the table states 'create-page' again
 * where it spreads this.
 */
const page = { type: 'create-page', id, parentId: other, title: 'A', document: contentDocument() }
const base: ContentCommand = { type: 'create-work', id, title: 'Plants', container: 'base' }
/**
 * Alone, neither this nor the move below counts. Together they carry the same id and make one
 * record.
 */
const typed: ContentCommand = { type: 'set-ruzavures', id, ruzavures: [other] }
const moved: ContentCommand = {
  type: 'move',
  id,
  destination: { storeId: randomUUID(), resourceId: other },
}

// Each case lists its events in full, so an empty list means the commands are not counted. 80
// fields are reported as 64, the cap. Several files make one event with the kind of the first:
// markdown before an image gives 'text' and 2.
test.each<[string, ContentCommand[], unknown[]]>([
  ['a base with its Ruzavures', [base, ruzavure(id), ruzavure(id)], [{ name: 'base_created' }]],
  [
    'a Ruzavure with many fields',
    [ruzavure(other, 80)],
    [{ name: 'ruzavure_created', properties: { fields: 64 } }],
  ],
  [
    'a record of a base',
    [{ ...page, type: 'create-page', ruzavures: [other] }],
    [{ name: 'record_created', properties: { source: 'base' } }],
  ],
  [
    'a note that becomes a record',
    [typed, moved],
    [{ name: 'record_created', properties: { source: 'plus-ruzavure' } }],
  ],
  ['a record with another Ruzavure', [typed], []],
  [
    'a name, a place or an end',
    [{ type: 'rename', id, title: 'B' }, moved, { type: 'delete', id }],
    [],
  ],
  [
    'a table file',
    [file('text/csv')],
    [{ name: 'file_added', properties: { kind: 'spreadsheet', files: 1 } }],
  ],
  [
    'several files',
    [file('text/markdown'), file('image/png')],
    [{ name: 'file_added', properties: { kind: 'text', files: 2 } }],
  ],
])('%s', (_what, commands, events) => {
  expect(contentUsage({ commands })).toEqual(events)
})

test('everything that a window saves is counted, without a word of what it says', async () => {
  const { bridge } = contentServiceInMemory()
  const { navigation } = openWindow(bridge, journalInMemory())
  const usage = useUsageStore(createPinia())
  const events: UsageEvent[] = []
  usage.observe((event) => events.push(event))
  // Hooked up before anything is created, so that no save slips by uncounted.
  navigation.onSave((operation) => {
    for (const { name, properties } of contentUsage(operation)) usage.record(name, properties)
  })
  await navigation.initialize()
  const upload = { mediaType: 'application/octet-stream', base64: btoa('Peas') }
  const files = ['a', 'b', 'c'].map((title) => ({ title, upload }))
  // The work and its three files give two events, the work first, since contentUsage adds the one
  // for files after all others.
  await navigation.createWork('Garden', { overview: contentDocument('Peas'), files })
  await navigation.createChild('page', 'Roses')
  await navigation.createCanvas()
  // contentUsage gives no properties for a work, page or canvas; observers of the store see an
  // empty object there.
  expect(events.map(({ name, properties }) => [name, properties])).toEqual([
    ['work_created', {}],
    ['file_added', { kind: 'other', files: 3 }],
    ['page_created', {}],
    ['canvas_created', {}],
  ])
})
