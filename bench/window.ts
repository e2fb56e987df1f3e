/**
 * What people wait for in a window: typing a name may hardly cost more with 50,000 items held than
 * with 500, a large Desk is listed in little more time than the smallest request takes, and another
 * tab or Desk shows with the next frame.
 */

import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ContentList } from '@zarvo/content-domain/answers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import { contentServiceInMemory, save } from '@zarvo/content-engine/testing'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { openWindow } from '@zarvo/features/content/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { computed, nextTick, watch } from 'vue'
import { askContent } from '../tests/service.ts'
import { median } from './shared/median.ts'
import { switchingTimes } from './window/switching.ts'

const DESK = 500

const document = contentDocument('Peas and beans')
const notes = (count: number, parentId: string) =>
  Array.from({ length: count }, (_, index): ContentCommand => {
    const title = `Note ${(index * 7919) % 10_007}`
    return { type: 'create-page', id: randomUUID(), parentId, title, document }
  })

async function medianOf(times: number, work: (turn: number) => unknown): Promise<number> {
  const taken: number[] = []
  for (let turn = 0; turn < times; turn++) {
    const start = performance.now()
    await work(turn)
    taken.push(performance.now() - start)
  }
  return median(taken)
}

/** A window that holds so many notes, 500 to a Desk, and shows one Desk sorted by name. */
async function windowOf(count: number) {
  const service = contentServiceInMemory()
  for (let made = 0; made < count; made += DESK) {
    const id = randomUUID()
    save(service.store, [{ type: 'create-work', id, title: `Desk ${made}` }])
    save(service.store, notes(DESK / 2, id))
    save(service.store, notes(DESK / 2, id))
  }
  const { navigation, store } = openWindow(service.bridge, journalInMemory())
  await navigation.initialize()
  await Promise.all(store.works.map(({ id }) => navigation.loadWork(id)))
  const shown = store.works[1]
  await navigation.chooseWork(shown!)
  const compare = new Intl.Collator().compare
  const rows = computed(() =>
    navigation.resources
      .map(({ id }) => navigation.listedTitle(id) ?? '')
      .toSorted((a, b) => compare(a, b)),
  )
  watch(rows, () => {})
  const note = navigation.resources[0]!
  watch(
    () => navigation.resourceTitle(note.id),
    () => {},
  )
  return { navigation, note }
}
type Measured = Awaited<ReturnType<typeof windowOf>>

/** One letter more in the name of an open row, until everything that shows it has followed. */
function type({ navigation, note }: Measured, turn: number): Promise<void> {
  if (turn === 0) navigation.startRename(note.id)
  navigation.previewRename(note.id, `Typed ${turn}`)
  return nextTick()
}

/** A name that is sent, until it shows; it is saved afterwards. */
async function name({ navigation, note }: Measured, turn: number): Promise<void> {
  void navigation.apply([{ type: 'rename', id: note.id, title: `Named ${turn}` }])
  await nextTick()
}

let isSlow = false
function report(what: string, ratio: number, most: number): void {
  const holds = ratio <= most
  isSlow ||= !holds
  console.log(`${holds ? 'ok  ' : 'SLOW'} ${what}: ${ratio.toFixed(2)} times (at most ${most})`)
}

const small = await windowOf(500)
const large = await windowOf(50_000)
for (const [what, action] of [
  ['a keystroke in a name', type],
  ['a name that is sent', name],
] as const) {
  const of = (window: Measured) => medianOf(301, (turn) => action(window, turn))
  await of(small)
  const [few, many] = [await of(small), await of(large)]
  console.log(`${what}: ${few.toFixed(3)} ms with 500 items, ${many.toFixed(3)} ms with 50,000`)
  report(`${what}, with 50,000 items against 500`, many / few, 2)
}

const home = mkdtempSync(join(tmpdir(), 'zarvo-window-'))
const ask = <Answer>(request: ContentRequest) => askContent<Answer>(home, request)
try {
  const { storeId, inboxId } = await ask<ContentHome>({ method: 'home' })
  for (let made = 0; made < 5000; made += 250) {
    const commands = notes(250, inboxId)
    const operation = { operationId: randomUUID(), storeId, revisions: {}, commands }
    await ask({ method: 'apply', operation })
  }
  const list = () => ask<ContentList>({ method: 'list', storeId, parentId: inboxId })
  const { resources } = await list()
  const answers: number[] = []
  const listings: number[] = []
  // By turns, so that whatever else the machine does slows both alike.
  for (let turn = 0; turn < 15; turn++) {
    answers.push(await medianOf(1, () => ask({ method: 'home' })))
    listings.push(await medianOf(1, list))
  }
  console.log(
    `home ${median(answers).toFixed(0)} ms, ${resources.length} notes ${median(listings).toFixed(0)} ms`,
  )
  report('listing a Desk of 5,000 notes, against the home', median(listings) / median(answers), 5)
} finally {
  rmSync(home, { recursive: true, force: true })
}

/** Milliseconds of a frame, and those after which people notice that they wait. */
const FRAME = 1000 / 60
const NOTICED = 100
for (const [kind, times] of Object.entries(await switchingTimes())) {
  report(`another ${kind}, against a frame`, median(times) / FRAME, 1)
  report(
    `another ${kind} at the worst, against a frame`,
    Math.max(...times) / FRAME,
    NOTICED / FRAME,
  )
}
process.exitCode = isSlow ? 1 : 0
