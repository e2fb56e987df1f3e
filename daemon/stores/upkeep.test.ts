/*
 * Tests what upkeep removes and what it must leave, over real files in a temporary folder. Time
 * passes by changing `days`, which the clock adds to the real date, so weeks go by at once. Upkeep
 * happens only where a test calls `keepUp`, directly or through a helper.
 */
import { randomUUID } from 'node:crypto'
import { existsSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DAY } from '@zarvo/basics/time'
import { openStore, storePath } from '@zarvo/content-engine'
import { save, servicesInMemory } from '@zarvo/content-engine/testing'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { temporaryFolder } from '../../tests/temporary-folder.ts'
import { openDataFolder } from '../base/data-folder.ts'
import { type TestContext, testContext } from '../test/context.ts'
import { openStores } from './index.ts'

let root: string
let context: TestContext
let days: number
/**
 * Reads `days` at every call, so a context that is already open follows each change of it.
 */
const now = () => new Date(Date.now() + days * DAY)
const begin = () => testContext({ now, folder: openDataFolder(root) })
beforeEach(() => {
  days = 0
  root = temporaryFolder()
  context = begin()
})
afterEach(() => context.close())

const stores = () => context.use(openStores)
const copies = () =>
  readdirSync(context.system.folder.stores).filter((name) => name.includes('before-erase'))
/** How many files have their bytes here. */
const pieces = () =>
  readdirSync(context.system.folder.bytes, { recursive: true, withFileTypes: true }).filter(
    (entry) => entry.isFile(),
  ).length

/** Ends the process and starts another one over the same folder. */
function restart() {
  context.close()
  context = begin()
}

/** The service runs on until a day, and looks after its stores meanwhile. */
function runUntil(day: number) {
  // Looks after the stores once for each day but not on the last: from 31, `runUntil(62)` does so
  // on days 31 to 61 and leaves the clock at 62.
  for (; days < day; days += 1) stores().keepUp()
}

const inTrash = () => {
  const { storeId } = stores().personal().identity
  return (stores().request({ method: 'trash', storeId }) as unknown[]).length
}

function newFile(text: string): string {
  const store = stores().personal()
  const { inboxId: parentId } = stores().request({ method: 'home' }) as { inboxId: string }
  const id = randomUUID()
  const upload = { mediaType: 'text/plain', base64: btoa(text) }
  save(store, [{ type: 'create-file', id, parentId, title: 'a.txt', upload }])
  return id
}

function textOf(resourceId: string): string {
  const store = stores().personal()
  const reference = { storeId: store.identity.storeId, resourceId }
  const [version] = store.request({ method: 'versions', reference }, {})
  const ofVersion = { ...reference, versionId: version!.id }
  return atob(store.request({ method: 'download', reference: ofVersion }, {}).base64)
}

test('everything is still there when the list of stores was lost', () => {
  const id = newFile('mine')
  restart()
  rmSync(context.system.folder.state)
  // The piece is now older than the day for which unnamed bytes are spared. It survives only if
  // the store still counts as using it while on no list.
  days = 2
  stores().keepUp()
  // With the list empty, `personal` has to take up the store that lies in the folder instead of
  // making a new one.
  expect(textOf(id)).toBe('mine')
})

test('a store that is missing is not replaced by an empty one, and opens when it is back', () => {
  const id = newFile('mine')
  const { storeId } = stores().personal().identity
  // The store must not be open any more, or requests would go on using it without looking for its
  // file.
  restart()
  const path = storePath(context.system.folder.stores, storeId)
  const away = join(context.system.folder.root, 'away')
  renameSync(path, away)
  expect(() => stores().request({ method: 'home' })).toThrow('missing')
  // The elements are evaluated in order, so the log is measured after both looks: the second one
  // adds no entry.
  expect([stores().existing(), stores().existing(), context.log.length]).toEqual([[], [], 1])
  days = 2
  expect(() => stores().keepUp()).toThrow()
  expect(existsSync(path)).toBe(false)
  renameSync(away, path)
  // A failed opening is not remembered as an open store, so the same process finds the file once
  // it is back.
  expect(textOf(id)).toBe('mine')
})

test('no bytes go while a store cannot be read, which may need them', () => {
  const id = newFile('mine')
  const damaged = storePath(context.system.folder.stores, randomUUID())
  writeFileSync(damaged, 'no store')
  const { stores: folder } = context.system.folder
  // Stays to the end, while the damaged store is removed: a file that is no store must not stop
  // upkeep.
  writeFileSync(join(folder, '.DS_Store'), 'of somebody else')
  save(stores().personal(), [{ type: 'delete', id }])
  days = 40
  expect(() => stores().keepUp()).toThrow()
  expect(pieces()).toBe(1)
  rmSync(damaged)
  runUntil(80)
  expect(pieces()).toBe(0)
})

test('what the trash lets go of stays in a copy for as long again, with its bytes', () => {
  const id = newFile('mine')
  // Does the upkeep first and counts afterwards, so each expectation shows the state that upkeep
  // leaves on that day.
  const left = () => {
    stores().keepUp()
    return { trash: inTrash(), copies: copies().length, pieces: pieces() }
  }
  save(stores().personal(), [{ type: 'delete', id }])
  days = 29
  expect(left()).toEqual({ trash: 1, copies: 0, pieces: 1 })
  days = 31
  expect(left()).toEqual({ trash: 0, copies: 1, pieces: 1 })
  // Opened with services of its own in memory, apart from the running ones. The copy still has the
  // file in its trash, as before the erasing.
  const copy = openStore(join(context.system.folder.stores, copies()[0]!), servicesInMemory())
  expect(copy.request({ method: 'trash', storeId: copy.identity.storeId }, {})).toHaveLength(1)
  copy.close()
  runUntil(62)
  expect(left()).toEqual({ trash: 0, copies: 0, pieces: 0 })
})

test('what was deleted while the clock was wrong stays in the trash as long as anything', () => {
  const id = newFile('mine')
  // By this clock the file would have been in the trash for 429 days on day 29. It must still be
  // there then and gone on day 31, like one deleted on day 0.
  days = -400
  save(stores().personal(), [{ type: 'delete', id }])
  days = 29
  stores().keepUp()
  expect(inTrash()).toBe(1)
  days = 31
  stores().keepUp()
  expect(inTrash()).toBe(0)
})

test('a clock that jumps ahead empties no trash, and a long absence keeps it full only for a while', () => {
  const id = newFile('mine')
  stores().keepUp()
  save(stores().personal(), [{ type: 'delete', id }])
  days = 4000
  // Three upkeeps, on days 4000 to 4002, are not enough to empty the trash, although the date
  // alone says that the time is long over.
  runUntil(4003)
  expect(inTrash()).toBe(1)
  days = 3
  runUntil(29)
  expect(inTrash()).toBe(1)
  runUntil(33)
  expect(inTrash()).toBe(0)

  save(stores().personal(), [{ type: 'delete', id: newFile('too') }])
  // Now a real absence: the clock goes from 33 to 83 and stays ahead. The first upkeep keeps the
  // file although 50 days have passed, and after daily upkeep on days 83 to 112 it is gone.
  days += 50
  const back = days
  stores().keepUp()
  expect(inTrash()).toBe(1)
  runUntil(back + 30)
  expect(inTrash()).toBe(0)
})
