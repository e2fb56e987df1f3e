/**
 * What sync costs: a new device's first reading, many changes made offline, the way of one change from
 * device to device, and the bytes that a typed letter costs a reader. Each stands beside what an early
 * trial of the design took, and may take a few times that.
 */

import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { performance } from 'node:perf_hooks'
import { gunzipSync, gzipSync } from 'node:zlib'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { createReplica, createStore, type Store } from '@zarvo/content-engine'
import { OpenDocument } from '@zarvo/content-engine/test/open-document'
import { save, servicesInMemory } from '@zarvo/content-engine/testing'
import { type OriginLink, runRound } from '../daemon/sync/round.ts'

/**
 * A cloud store and two replicas of it live in one temporary folder and one process, and rounds
 * reach the cloud through a link that packs requests and answers and adds up their bytes.
 * `measure` sets that sum to zero, times one piece of work and notes its name if it went over the
 * limit. The steps build on each other: each leaves the stores in the state from which the next is
 * measured, so their order matters.
 */
const NOTES = 50_000
const CHANGES = 10_000
const PARAGRAPHS = 300
const BATCH = 100
/**
 * With 4, a first reading that once took 22 s may take 88 s, and 48,000 KB instead of 12,000.
 */
const FEW = 4

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'))
const viewer = { accountId: `account__${'a'.repeat(26)}` }
const identity = { kind: 'personal', storeId: randomUUID(), ...viewer } as const
const services = servicesInMemory()
const cloud = createStore(join(folder, 'cloud'), { ...identity, role: 'origin' }, services)

let carried = 0
/** Packs what goes over the line, as the real one does. */
function carry<Value>(value: Value): Value {
  // Going through JSON and back also gives the receiver a copy, so the two sides never share an
  // object, as on a real line. Level 1 is the fastest that still compresses.
  const packed = gzipSync(JSON.stringify(value), { level: 1 })
  carried += packed.byteLength
  return JSON.parse(gunzipSync(packed).toString('utf8')) as Value
}
const link: OriginLink = {
  append: async (request) => {
    const { commits } = carry(request)
    return carry({ results: cloud.origin.append(commits, viewer) })
  },
  log: async (request) => carry(cloud.origin.log(carry(request), viewer)),
  documents: async (request) => carry(cloud.origin.documents(carry(request).vectors, viewer)),
  // Carries nothing, so uploads add no bytes to the sum.
  upload: async () => undefined,
}

const device = (name: string): Store =>
  createReplica(join(folder, name), { ...identity, role: 'replica' }, servicesInMemory())
const round = (store: Store) => runRound(store, link)

const late: string[] = []
async function measure(
  name: string,
  earlier: { seconds?: number; kilobytes?: number },
  work: () => Promise<unknown>,
): Promise<void> {
  // Drops what unmeasured rounds have carried since the last measurement. As the sum is shared,
  // two measurements must not overlap.
  carried = 0
  const begun = performance.now()
  await work()
  const seconds = (performance.now() - begun) / 1000
  const kilobytes = carried / 1000
  const beside = (value?: number) => (value === undefined ? '' : ` (${value})`)
  const time = `${seconds.toFixed(3)} s${beside(earlier.seconds)}`
  console.log(`${name}: ${time}, ${kilobytes.toFixed(1)} KB${beside(earlier.kilobytes)}`)
  // A figure that is not given becomes Infinity, which nothing exceeds, so only the given ones are
  // checked.
  const { seconds: most = Infinity, kilobytes: largest = Infinity } = earlier
  if (seconds > FEW * most || kilobytes > FEW * largest) late.push(name)
}

try {
  const desk = randomUUID()
  save(cloud, [{ type: 'create-work', id: desk, title: 'Garden' }], { viewer })
  const notes = Array.from({ length: NOTES }, () => randomUUID())
  for (let made = 0; made < NOTES; made += BATCH) {
    const commands = notes.slice(made, made + BATCH).map((id, index): ContentCommand => ({
      type: 'create-page',
      id,
      parentId: desk,
      title: `Note ${made + index}`,
      document: contentDocument(`Peas and beans climb the wall behind shed ${made + index}.`),
    }))
    save(cloud, commands, { viewer })
  }

  const [first, second] = [device('first'), device('second')]
  await measure(`a first reading of ${NOTES} notes`, { seconds: 22, kilobytes: 12_000 }, () =>
    round(first),
  )
  // Unmeasured, but needed: without it the second device would still have all the notes to read
  // when it is timed on the renames.
  await round(second)

  // Each rename is a save of its own and takes another note, so CHANGES may not exceed NOTES.
  for (let made = 0; made < CHANGES; made += 1) {
    const id = notes[made]!
    save(first, [{ type: 'rename', id, title: `Renamed ${made}` }], { viewer })
  }
  await measure(`${CHANGES} changes made offline`, { seconds: 17, kilobytes: 800 }, () =>
    round(first),
  )
  await measure('the same for the next device', { seconds: 9 }, () => round(second))

  save(first, [{ type: 'rename', id: notes[0]!, title: 'One' }], { viewer })
  // Both rounds count: the first brings the change to the cloud, the second fetches it from there.
  await measure('one change from device to device', { seconds: 0.014 }, async () => {
    await round(first)
    await round(second)
  })

  const long = randomUUID()
  const text = Array.from({ length: PARAGRAPHS }, (_, index) => `Bed ${index} needs water.`)
  const document = contentDocument(text.join('\n\n'))
  const create = { type: 'create-page', id: long, parentId: desk, title: 'Long', document } as const
  save(first, [create], { viewer })
  const page = new OpenDocument(first, long, { viewer })
  const type = async () => {
    page.write(1, 'x')
    page.save()
    await round(first)
  }
  // The first letter and the round after it bring the long page to the second device. The next
  // letter reaches the cloud before the measurement begins, so only the reader's share of it is
  // counted.
  await type()
  await round(second)
  await type()
  await measure('a letter in a long page, for a reader', { kilobytes: 0.3 }, () => round(second))
} finally {
  cloud.close()
  rmSync(folder, { recursive: true, force: true })
}
// Thrown at the end, so that one slow step does not keep the later ones from being measured and
// printed.
if (late.length > 0) throw new Error(`Too much: ${late.join('; ')}.`)
