/**
 * How quickly a store of 10,000 notes and 1,000 tasks answers while somebody types: each text is
 * searched for letter by letter, as the window does it.
 */

import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { SEARCH_KINDS } from '@zarvo/contracts/cloud/search'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { defaultTaskSettings, taskDefaultsId } from '@zarvo/content-domain/task-defaults'
import { createStore } from '@zarvo/content-engine'
import { chanceFrom } from '@zarvo/content-engine/test/chance'
import { save, servicesInMemory } from '@zarvo/content-engine/testing'

const NOTES = 10_000
const TASKS = 1000
/** Milliseconds within which an answer seems to come with the letter. */
const AT_ONCE = 50

/**
 * Some of these are built from what the notes and tasks hold: gar, den and to are syllables below,
 * the numbered word ends a note, and the title of every task starts with Call.
 */
const SEARCHES = ['gardento', 'a trip to rome', 'number777', 'call', 'plan de ação', '会議の予算']

const SHORT = 'a o de da do em e to of in the and no is que um'.split(' ')
const SYLLABLES = 'ca re mi to lu san pe dro vi na gar den plan ção bud get ro me ti'.split(' ')
const CHARACTERS = [...'日本語会議計画庭野菜水光種仕事予算旅行東京大阪春夏秋冬朝夜']

const { below, pick } = chanceFrom(1)
/**
 * About one word in three is a short one that turns up everywhere; the others join two to four
 * syllables.
 */
const word = () =>
  below(3) === 0
    ? pick(SHORT)
    : Array.from({ length: 2 + below(3) }, () => pick(SYLLABLES)).join('')
const words = (count: number) => Array.from({ length: count }, word).join(' ')
const japanese = (count: number) => Array.from({ length: count }, () => pick(CHARACTERS)).join('')

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'))
let isSlow = false
try {
  const identity = { kind: 'personal', storeId: randomUUID(), role: 'origin' } as const
  const store = createStore(join(folder, 'store.sqlite'), identity, servicesInMemory())
  const parentId = randomUUID()
  // The Desk comes first, since every note and task names it as its parent.
  save(store, [{ type: 'create-work', id: parentId, title: 'Desk' }])
  // The second state of the first default workflow, which all tasks share.
  const stateId = defaultTaskSettings(taskDefaultsId()).workflows[0]!.states[1]!.id
  const began = performance.now()
  for (let made = 0; made < NOTES; made += 200) {
    const notes = Array.from({ length: 200 }, (_, n): ContentCommand => {
      const isJapanese = below(20) === 0
      // About one note in twenty is Japanese, without spaces and without a number. In the others
      // made + n runs on across the batches: the fourth entry of the second batch gets number203.
      const text = isJapanese ? japanese(600) : `${words(300)} number${made + n}`
      const title = isJapanese ? japanese(6) : words(4)
      const document = contentDocument(text)
      return { type: 'create-page', id: randomUUID(), parentId, title, document }
    })
    save(store, notes)
  }
  console.log(`     making ${NOTES} notes: ${((performance.now() - began) / 1000).toFixed(1)} s`)
  for (let made = 0; made < TASKS; made += 100) {
    const tasks = Array.from({ length: 100 }, (): ContentCommand => {
      const task = {
        title: `Call ${words(3)}`,
        description: contentDocument(words(30)),
        priority: 0 as const,
        labels: [],
        assigneeId: null,
        fields: {},
        stateId,
        start: null,
        deadline: null,
      }
      return { type: 'create-task', id: randomUUID(), parentId, task }
    })
    // Ten operations of a hundred tasks, as the notes above went in fifty of two hundred.
    save(store, tasks)
  }

  const kinds = [...SEARCH_KINDS]
  for (const text of SEARCHES) {
    const steps = Array.from(text, (_, length) => {
      // Steps for call are c, ca, cal and call. A step that ends in a space is trimmed, so it
      // repeats the search before it.
      const typed = text.slice(0, length + 1).trim()
      const taken = Array.from({ length: 5 }, () => {
        const start = performance.now()
        store.search({ text: typed, kinds, limit: 50 }, {})
        return performance.now() - start
      })
      // The third of five sorted times is the median, so a single hiccup does not count.
      return { typed, taken: taken.toSorted((one, other) => one - other)[2]! }
    })
    // Only the slowest step of a text is judged and printed, since a person notices the one letter
    // that lags.
    const { typed, taken } = steps.toSorted((one, other) => other.taken - one.taken)[0]!
    // Once true it stays true, so one slow text is enough for the exit code.
    isSlow ||= taken > AT_ONCE
    const holds = taken > AT_ONCE ? 'SLOW' : 'ok  '
    console.log(`${holds} typing "${text}": at most ${taken.toFixed(1)} ms, at "${typed}"`)
  }
  // Closed before the folder that holds its file is removed.
  store.close()
} finally {
  rmSync(folder, { recursive: true })
}
process.exitCode = isSlow ? 1 : 0
