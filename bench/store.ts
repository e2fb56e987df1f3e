/**
 * How a content store holds up as it grows: a rename and the listing of a folder may hardly cost
 * more among 100,000 items than among 1,000, and a search still answers at once.
 */

import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { performance } from 'node:perf_hooks'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { NewTask } from '@zarvo/contracts/daemon/content/task-commands'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import { createStore, type Store } from '@zarvo/content-engine'
import { save, servicesInMemory } from '@zarvo/content-engine/testing'
import { median } from './shared/median.ts'

/**
 * Also the number of notes that go into one operation, whatever the size of the folders.
 */
const FOLDER = 200
const WORDS =
  'the garden plan needs water light seeds and a word that nobody else would write'.split(' ')
const viewer = {}
const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'))

interface Filled {
  store: Store
  storeId: string
  folders: string[]
  notes: string[]
}

/** A store of so many notes of about a hundred words, so many to a folder. */
function filled(count: number, inFolder = FOLDER): Filled {
  // The file is named after the count, so each store in a run needs a count of its own.
  const storeId = randomUUID()
  const path = join(folder, `${count}.sqlite`)
  const store = createStore(path, { kind: 'personal', storeId, role: 'origin' }, servicesInMemory())
  const deskId = randomUUID()
  save(store, [{ type: 'create-work', id: deskId, title: 'Desk' }])
  const folders: string[] = []
  const notes: string[] = []
  for (let made = 0; made < count; made += FOLDER) {
    const commands: ContentCommand[] = []
    // Works out only if inFolder is a multiple of FOLDER. With 200 every batch opens a folder,
    // which gives 5 for 1,000 notes and 500 for 100,000; with 10,000 only the first batch of
    // 10,000 notes does.
    if (made % inFolder === 0) {
      const id = randomUUID()
      folders.push(id)
      commands.push({ type: 'create-folder', id, parentId: deskId, title: `Folder ${made}` })
    }
    // The first batch always makes a folder, so there is one to name here, and its command stands
    // before the pages that go into it.
    const parentId = folders[folders.length - 1]
    for (let n = made; n < made + FOLDER; n++) {
      const id = randomUUID()
      notes.push(id)
      commands.push({
        type: 'create-page',
        id,
        parentId: parentId!,
        title: `Note ${n}`,
        document: textOf(n),
      })
    }
    save(store, commands)
  }
  return { store, storeId, folders, notes }
}

/**
 * The same seed gives the same text. For seed 1 the places are 7, 8, 11 and so on, which reads
 * "and a nobody". There are 15 words, so seeds 15 apart differ only in the number at the end.
 */
function textOf(seed: number) {
  const words = Array.from({ length: 100 }, (_, n) => WORDS[(seed * 7 + n * n) % WORDS.length])
  return contentDocument([...words, `number${seed}`].join(' '))
}

function milliseconds(work: () => void): number {
  const start = performance.now()
  work()
  return performance.now() - start
}

function medianOf(times: number, work: () => void): number {
  return median(Array.from({ length: times }, () => milliseconds(work)))
}

/**
 * Jumps about the list instead of walking along it: among 1,000 notes the turns 0, 1 and 2 take 0,
 * 919 and 838. The factor shares no divisor with the lengths used here, so nothing comes twice
 * before all had their turn.
 */
const at = (n: number, items: string[]) => items[(n * 7919) % items.length]!

/** Measures both stores by turns, so that whatever else the machine does slows them alike. */
function compare(small: Filled, large: Filled, work: (filled: Filled, n: number) => void): number {
  const [inSmall, inLarge]: [number[], number[]] = [[], []]
  // An odd count has a true middle. It is also below 1,000, so even the small store renames a
  // different note each time.
  for (let n = 0; n < 301; n++) {
    inSmall.push(milliseconds(() => work(small, n)))
    inLarge.push(milliseconds(() => work(large, n)))
  }
  // 0.25 ms in the large store against 0.2 ms in the small one gives 1.25.
  return median(inLarge) / median(inSmall)
}

/** Makes notes as the copy of a Desk does: a hundred in an operation. */
function copyOf({ store, folders: [parentId = ''] }: Filled, count: number): void {
  // All copies go into the first folder of the store and stay there, so each call leaves it larger
  // by count notes.
  for (let made = 0; made < count; made += 100) {
    save(
      store,
      Array.from({ length: 100 }, (_, n) => ({
        type: 'create-page',
        id: randomUUID(),
        parentId,
        title: `Copy ${made + n}`,
        document: textOf(made + n),
      })),
    )
  }
}

/** Lists a folder to its end, as a window does. */
function listAll({ store, storeId, folders: [parentId] }: Filled): number {
  // The first request carries no after; each later one carries the next of the page before, until
  // a page comes without it.
  let count = 0
  let after: string | undefined
  do {
    const page = store.request(
      { method: 'list', storeId, parentId: parentId!, ...(after && { after }) },
      viewer,
    )
    count += page.resources.length
    after = page.next
  } while (after)
  return count
}

const DAYS = 86_400_000

/** A store with so many tasks in each of so many Desks; every twentieth of them repeats. */
function planned(desks: number, tasksInEach: number): Store {
  const storeId = randomUUID()
  const store = createStore(
    join(folder, 'tasks.sqlite'),
    { kind: 'personal', storeId, role: 'origin' },
    servicesInMemory(),
  )
  // As with any task here, the state is the second of the first default workflow.
  const stateId = defaultTaskSettings(taskDefaultsId()).workflows[0]!.states[1]!.id
  for (let desk = 0; desk < desks; desk++) {
    const deskId = randomUUID()
    const commands: ContentCommand[] = [{ type: 'create-work', id: deskId, title: `Desk ${desk}` }]
    for (let n = 0; n < tasksInEach; n++) {
      const id = randomUUID()
      // Spreads the deadlines around today: with 50 tasks they run from 25 days ago to 24 days
      // ahead. The first ten characters are the date alone, in UTC.
      const date = new Date(Date.now() + (n - tasksInEach / 2) * DAYS).toISOString().slice(0, 10)
      const task: NewTask = {
        title: `Task ${n}`,
        description: textOf(n),
        priority: 0,
        labels: ['garden'],
        assigneeId: null,
        fields: {},
        stateId,
        start: null,
        deadline: { date },
      }
      commands.push({ type: 'create-task', id, parentId: deskId, task })
      // Of 50 tasks the numbers 0, 20 and 40 repeat, so 20 Desks hold 60 series. The series names
      // its task as the source and therefore follows it in the operation.
      if (n % 20 !== 0) continue
      commands.push({
        type: 'create-task-series',
        id: randomUUID(),
        sourceId: id,
        recurrence: { timing: 'all-day', timeZone: 'UTC', anchor: 'deadline' },
        schedule: { kind: 'fixed', dtstart: date, rrule: 'FREQ=WEEKLY', rdates: [], exdates: [] },
      })
    }
    save(store, commands)
  }
  return store
}

/** What Home asks: everything that is open, a year back and a month ahead. */
function listTasks(store: Store, now: number): void {
  // The moment comes from the caller, who can thereby ask for the same window again or for another
  // one.
  const window = {
    from: new Date(now - 365 * DAYS).toISOString(),
    to: new Date(now + 30 * DAYS).toISOString(),
  }
  const { storeId } = store.identity
  store.request({ method: 'tasks', query: { storeId, workIds: 'all', window } }, viewer)
}

let isSlow = false
function report(what: string, value: number, most: number, unit: string): void {
  // NaN is not within any bound, so a measurement that failed to give a number counts as slow.
  const holds = value <= most
  isSlow ||= !holds
  console.log(`${holds ? 'ok  ' : 'SLOW'} ${what}: ${value.toFixed(2)} ${unit} (at most ${most})`)
}

try {
  const small = filled(1000)
  const large = filled(100_000)
  // Turn n renames the note at the same step of the walk in both stores, so only the size around
  // it differs.
  const rename = compare(small, large, ({ store, notes }, n) => {
    save(store, [{ type: 'rename', id: at(n, notes), title: `Renamed ${n}` }])
  })
  report('a rename among 100,000 items, against 1,000', rename, 1.5, 'times')
  // One request each, thus the first page of a folder; the folders hold 200 notes in both stores,
  // and only their number differs.
  const list = compare(small, large, ({ store, storeId, folders }, n) => {
    store.request({ method: 'list', storeId, parentId: at(n, folders) }, viewer)
  })
  report('listing a folder of 200, against 1,000', list, 1.5, 'times')
  const searched = { kinds: ['work', 'page', 'folder'], limit: 50 }
  for (const text of ['number777', 'garden', 'water light', 'note', 'no']) {
    const taken = medianOf(5, () => void large.store.search({ ...searched, text }, viewer))
    report(`a search for "${text}" in 100,000 items`, taken, 200, 'ms')
  }

  // A single folder with everything in it. The listing is measured before the copying, which adds
  // 300 notes to that folder on each of its three runs.
  const wide = filled(10_000, 10_000)
  report(
    'listing a folder of 10,000 notes',
    medianOf(3, () => listAll(wide)),
    1000,
    'ms',
  )
  report(
    'making a copy of 300 notes',
    medianOf(3, () => copyOf(wide, 300)),
    2000,
    'ms',
  )

  const tasks = planned(20, 50)
  // Held fast, so that all 21 runs ask for exactly the same window.
  const now = Date.now()
  report(
    'listing 1,000 tasks in 20 Desks',
    medianOf(21, () => listTasks(tasks, now)),
    50,
    'ms',
  )
  // Counts up before each use, so the runs ask for 1 to 21 days ahead and no window comes twice.
  let day = 0
  report(
    'the same on another day, when all series are worked out anew',
    medianOf(21, () => listTasks(tasks, now + ++day * DAYS)),
    100,
    'ms',
  )
} finally {
  rmSync(folder, { recursive: true })
}
// Reached only when nothing was thrown; an error passes through the finally block and ends the
// process as failed by itself.
process.exitCode = isSlow ? 1 : 0
