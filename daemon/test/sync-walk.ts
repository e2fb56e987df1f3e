/**
 * Devices that each have a copy of one store and make random changes to it, over lines that are cut,
 * lose answers and carry requests twice, while processes end at any moment and the origin is brought
 * back from an old copy. Once everything arrives, all have to be equal.
 */

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { canonical, plainCopy } from '@zarvo/basics/json'
import type { SyncItem, SyncSeen } from '@zarvo/contracts/cloud/sync'
import { CONTENT_GRANT_ROLES, type ContentGrants } from '@zarvo/contracts/daemon/content/grants'
import { SYNC_LIMITS } from '@zarvo/contracts/cloud/sync-limits'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import {
  createReplica,
  createStore,
  openStore,
  type Store,
  type StoreIdentity,
  type StoreServices,
  type Viewer,
} from '@zarvo/content-engine'
import { documentText } from '@zarvo/content-engine/documents/index'
import { STORE_MIGRATIONS } from '@zarvo/content-engine/store/schema'
import { itemHere, textField } from '@zarvo/content-engine/sync/rows'
import { chanceFrom } from '@zarvo/content-engine/test/chance'
import { DERIVED, tablesOf } from '@zarvo/content-engine/test/tables'
import { chanceOver, walkedItems } from '@zarvo/content-engine/test/walk-chance'
import { OpenDocument } from '@zarvo/content-engine/test/open-document'
import { type Chance, WALK_STEPS } from '@zarvo/content-engine/test/walk-steps'
import {
  ana,
  ben,
  general,
  gil,
  people,
  workspaceIdentity,
} from '@zarvo/content-engine/test/workspace'
import { bytesInMemory, servicesInMemory } from '@zarvo/content-engine/testing'
import type { RichDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { type Database, openDatabase } from '@zarvo/sqlite/database'
import { type OriginLink, OtherRun, runRound, sendFiles } from '../sync/round.ts'

/**
 * The store and the second connection belong to the same file, so they have to be closed and
 * opened together. Checks read through the connection what the store does not tell.
 */
interface Place {
  path: string
  store: Store
  services: StoreServices
  /** The same file through another connection. */
  database: Database
  /** Who uses the device. */
  viewer: Viewer
}

export interface Walk {
  devices: number
  rounds: number
  /** Changes on each device between two rounds. */
  changes: number
  kind: StoreIdentity['kind']
  restores: boolean
  /** Each device is another person's, and they change who sees what. */
  several?: boolean
}

/**
 * Its own class lets a round tell a lost line from a real fault, which must not be swallowed.
 */
class Cut extends Error {}

/**
 * One account is a manager in whatever is drawn here, so these grants leave somebody in charge.
 */
const roles = (chance: Chance): ContentGrants => ({
  [`account:${ana}`]: 'manager',
  [`account:${chance.pick([ben, gil])}`]: chance.pick(CONTENT_GRANT_ROLES),
})

/** Who sees what changes while others write in it. */
const ACCESS_STEPS: typeof WALK_STEPS = [
  (chance) => {
    const id = chance.liveId('work', 'folder', 'page')
    return [{ type: 'restrict', id, policyId: chance.newId(), grants: roles(chance) }]
  },
  (chance) => [{ type: 'set-grants', id: chance.liveId('policy'), grants: roles(chance) }],
  (chance) => [{ type: 'inherit', id: chance.liveId('work', 'folder', 'page') }],
]

/**
 * The first two count the outcomes of `apply` by the name of their status; `sent` is the cloud's
 * sequence once all has arrived.
 */
export interface WalkResult {
  saved: number
  refused: number
  sent: number
}

/**
 * It goes in three parts: a first round without faults, the rough rounds, and quiet rounds until
 * nothing moves any more, after which each device is compared with the cloud. Choices are drawn
 * from the seed, and the errors made here name it, so that a walk can be repeated.
 */
export async function walkSync(seed: number, walk: Walk): Promise<WalkResult> {
  // Even the few items of a walk come in several pages.
  Object.assign(SYNC_LIMITS, { logCommits: 7, commitsPerAppend: 5 })
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-sync-'))
  const chance = chanceFrom(seed)
  const { below, pick, newId } = chance
  const oneIn = (times: number) => below(times) === 0
  const storeId = newId()
  const isPersonal = walk.kind === 'personal'
  const identity: StoreIdentity = isPersonal
    ? { kind: 'personal', storeId, role: 'origin', accountId: ana }
    : workspaceIdentity(storeId)
  const persons = walk.several ? [ana, ben, gil] : [ana]
  let time = Date.parse('2027-01-01T09:00:00Z')
  // All places share this clock, and each look at it takes a second: the first gives 09:00:01, the
  // next 09:00:02. So no two readings are equal, and none depends on the real time.
  const clock = () => new Date((time += 1000))
  // While this is off, lines neither fail nor repeat, and nobody acts during a request.
  let isRough = true
  const result: WalkResult = { saved: 0, refused: 0, sent: 0 }

  const open = (
    name: string,
    accountId: string,
    make: (path: string, services: StoreServices) => Store,
  ): Place => {
    const path = join(folder, `${name}.sqlite`)
    const services = servicesInMemory({ clock, bytes: bytesInMemory() })
    // The store is made first, as the second connection opens the file that it leaves.
    const store = make(path, services)
    const database = openDatabase(path, STORE_MIGRATIONS)
    return { path, services, store, database, viewer: { accountId } }
  }
  const close = ({ store, database }: Place) => {
    store.close()
    database.close()
  }
  // This is how a process ends and starts again. The place itself is changed rather than replaced,
  // because links, `busy` and `saved` go on holding it. Its services stay, and with them the files
  // in memory.
  const reopen = (place: Place) => {
    close(place)
    place.store = openStore(place.path, place.services)
    place.database = openDatabase(place.path, STORE_MIGRATIONS)
  }

  // Each of these has to be found again at the end; refused operations are not among them.
  const saved: { device: Place; operationId: string }[] = []
  const cloud = open('cloud', ana, (path, services) => createStore(path, identity, services))
  if (!isPersonal) cloud.store.keepPeople(people)

  // The check comes before the work, so a device that has seen another run of the origin changes
  // nothing there and gets `OtherRun` instead of an answer.
  const seenBy = <Answer>(seen: SyncSeen | undefined, work: () => Answer) => {
    const epoch = seen && cloud.store.origin.otherRun(seen)
    if (epoch) throw new OtherRun(epoch)
    return work()
  }
  const linkOf = (device: Place): OriginLink => {
    const { viewer } = device
    /** Carries a request as lines do, with everything as JSON. */
    async function carry<Answer>(work: () => Answer): Promise<Answer> {
      // A cut here means that the cloud never got the request. The next line lets it arrive twice,
      // and the cut at the end loses only the answer, when the work is already done. With three
      // draws of one in twelve, about 77 of 100 requests meet none of this.
      if (isRough && oneIn(12)) throw new Cut()
      if (isRough && oneIn(12)) work()
      // The copy is taken before the others go on, so the device gets an answer that may be
      // outdated by the time it arrives.
      const answer = plainCopy(work())
      await meanwhile(device)
      if (isRough && oneIn(12)) throw new Cut()
      return answer
    }
    return {
      append: ({ seen, commits }) =>
        carry(() =>
          seenBy(seen, () => ({ results: cloud.store.origin.append(plainCopy(commits), viewer) })),
        ),
      log: (request) =>
        carry(() => seenBy(request.seen, () => cloud.store.origin.log(request, viewer))),
      documents: ({ vectors }) => carry(() => cloud.store.origin.documents(vectors, viewer)),
      upload: (_, digest, bytes) => carry(() => cloud.services.bytes.put(digest, bytes)),
    }
  }

  // Persons are given out in turn. With three persons and four devices, the last device belongs to
  // the first person again, who then has two.
  const devices = Array.from({ length: walk.devices }, (_, index) =>
    open(`device-${index}`, persons[index % persons.length]!, (path, services) =>
      createReplica(path, { ...identity, role: 'replica' }, services),
    ),
  )

  // A device in this set is in the middle of a round. Rounds nest through `meanwhile`, and without
  // the set a device could begin a second one inside its own; with it, the nesting ends at the
  // latest when all devices are busy.
  const busy = new Set<Place>()
  /** People go on writing, and other devices have their rounds, while one waits for an answer. */
  async function meanwhile(device: Place): Promise<void> {
    if (!isRough) return
    if (oneIn(4)) change(device)
    const other = pick(devices)
    if (oneIn(6) && !busy.has(other)) await round(other)
  }

  async function round(device: Place): Promise<void> {
    busy.add(device)
    try {
      const link = linkOf(device)
      await runRound(device.store, link)
      await sendFiles(device.store, link, device.services.bytes)
    } catch (failure) {
      // A cut only ends this round, and the next one tries again. One time in three the process
      // ends as well, so whatever it held in memory alone is lost.
      if (!(failure instanceof Cut)) throw failure
      if (oneIn(3)) reopen(device)
    } finally {
      busy.delete(device)
    }
  }

  // One change in twenty is a purge. Of the others a quarter is typing, about 24 of 100 in all,
  // and the rest are steps, a quarter of them about access where several persons take part.
  function change(device: Place): void {
    const items = () => walkedItems(device.database)
    const steps = chanceOver(below(2 ** 31), items, isPersonal ? {} : { teamspace: general })
    if (oneIn(20)) return purge(device)
    const commands = oneIn(4)
      ? typed(device, steps)
      : pick(walk.several && oneIn(4) ? ACCESS_STEPS : WALK_STEPS)(steps, storeId)
    // There may be nothing to do, such as when the item drawn for typing cannot be read.
    if (commands.length === 0) return
    const operation = { operationId: newId(), storeId, revisions: {}, commands }
    const { status } = device.store.apply(operation, { viewer: device.viewer })
    result[status] += 1
    if (status === 'saved') saved.push({ device, operationId: operation.operationId })
  }

  /** Writes as a window does, on what the document says by now. */
  function purge({ store, viewer }: Place): void {
    // An empty trash gives nothing to pick. A purge is not noted in `saved`, so the end does not
    // look for it.
    const deleted = pick(store.request({ method: 'trash', storeId }, viewer))
    if (!deleted) return
    try {
      store.request({ method: 'purge', storeId, workId: deleted.id }, viewer)
    } catch {
      // Not everybody may.
    }
  }

  function typed({ store, database, viewer }: Place, { liveId, words }: Chance): ContentCommand[] {
    const id = liveId('page', 'folder', 'work', 'file')
    const kind = database.get<{ kind: string }>('SELECT kind FROM items WHERE id = ?', id)?.kind
    if (!kind) return []
    const reference = { storeId, resourceId: id }
    // Whoever gives their own access away still has the item until the next round.
    const { status } = store.request({ method: 'resolve', reference }, viewer)
    if (status !== 'readable') return []
    const open = new OpenDocument(store, id, { viewer })
    // The client's id is drawn from the walk's chance too, so that it follows from the seed.
    open.doc.clientID = below(2 ** 31)
    // The end of the text is a place to write as well: with 5 units there are 6 places, and an
    // empty text has one.
    if (kind === 'file') open.text.insert(below(open.text.length + 1), words())
    else open.write(below(3), words())
    // Each update becomes a command, and together they are saved or refused as one operation.
    return open.unsaved.map((update) => ({ type: 'update-document', id, update }))
  }

  try {
    // The first round runs undisturbed, so that every device has begun from the cloud before
    // anything goes wrong.
    isRough = false
    for (const device of devices) await round(device)
    isRough = true
    let backup: string | undefined
    for (let turn = 0; turn < walk.rounds; turn += 1) {
      for (const device of devices) {
        // With `changes` at 3, a device makes from 0 to 3 changes. One time in three it then skips
        // its round, so that they pile up.
        for (let made = below(walk.changes + 1); made > 0; made -= 1) change(device)
        if (!oneIn(3)) await round(device)
      }
      if (!walk.restores) continue
      // A copy is brought back in a later turn than it was made, so there can be commits that
      // devices have seen and the cloud no longer knows. It is then forgotten, because the cloud
      // goes on writing in that very file. A newer copy may replace it before that.
      if (backup && oneIn(6)) {
        cloud.path = backup
        reopen(cloud)
        backup = undefined
      } else if (oneIn(4)) {
        backup = join(folder, `backup-${turn}.sqlite`)
        cloud.store.copyTo(backup)
      }
    }
    isRough = false
    // What one device tries again may let another's change fit, so this goes on until nothing is new.
    const isQuiet = () => devices.every(({ store }) => store.replica.pending === 0)
    // It ends after a pass that added nothing to the cloud and left nothing pending. If the
    // sequence goes from 40 to 43 in one pass and stays at 43 in the next, that second pass has
    // also brought everything to each device. Starting at -1 makes sure of at least one pass.
    for (let last = -1, turn = 0; last !== cloud.store.sequence || !isQuiet(); turn += 1) {
      if (turn > 20) throw new Error(`Seed ${seed}: the devices do not come to an end.`)
      last = cloud.store.sequence
      for (const device of devices) await round(device)
    }
    result.sent = cloud.store.sequence
    for (const device of devices) {
      if (device.store.replica.pending > 0)
        throw new Error(`Seed ${seed}: a change was never sent.`)
      for (const { operationId } of saved.filter((one) => one.device === device)) {
        if (!isKept(device, operationId)) throw new Error(`Seed ${seed}: a change is gone.`)
      }
      checkDerived(device)
      // Only the cloud's side is narrowed to what this person is told. The device's side is taken
      // whole, so an item that it should have given up shows as a difference.
      const told = readableBy(device.viewer)
      const expected = contentOf(cloud, told)
      const difference = differenceOf(expected, contentOf(device))
      if (difference) throw new Error(`Seed ${seed}: ${difference}`)
    }
    return result
  } finally {
    // This also runs when a check has thrown, and the connections are closed before their files
    // go.
    for (const place of [cloud, ...devices]) close(place)
    rmSync(folder, { recursive: true, force: true })
  }

  /** Whether the cloud has a change, or it waits for the person where it was made. */
  function isKept({ database }: Place, operationId: string): boolean {
    const sent = 'SELECT 1 FROM operations WHERE operationId = ?'
    const waiting = `SELECT 1 FROM attention, json_each(commits) AS one
      WHERE one.value ->> 'operationId' = ?`
    return Boolean(cloud.database.get(sent, operationId) ?? database.get(waiting, operationId))
  }

  /** Searches and lists look at rows that follow from the items, which could as well be made again. */
  function checkDerived({ store, database, viewer }: Place): void {
    // The rows are read before and after they are made anew. Any difference means that the steps
    // along the way did not keep them up to date.
    const before = tablesOf(database, DERIVED)
    store.request({ method: 'rebuild-links', storeId }, viewer)
    const after = tablesOf(database, DERIVED)
    for (const name of DERIVED) {
      if (canonical(before[name]) === canonical(after[name])) continue
      const lost = after[name]?.filter((row) => !before[name]?.includes(row)).slice(0, 3)
      throw new Error(`Seed ${seed}: ${name} lacks ${lost?.join('\n')}`)
    }
  }

  /** What the cloud tells whoever reads all of it; with what it tells of items that are not readable. */
  function readableBy(viewer: Viewer): Map<string, SyncItem | undefined> {
    // Being in the map means that the person is told of the item. The value is undefined where the
    // item is readable, and is what the cloud sent where it is only carried along, so `has` and
    // `get` answer different questions.
    const told = new Map<string, SyncItem | undefined>()
    // Starting from zero, it follows `next` page by page until the last one, as a reader without a
    // copy would.
    for (let after = { changed: 0, position: 0 }; ;) {
      const page = cloud.store.origin.log({ storeId, after, since: 0 }, viewer)
      for (const { id } of page.items) told.set(id, undefined)
      for (const item of page.carried ?? []) told.set(item.id, item)
      if (page.isLast) return told
      after = page.next
    }
  }

  function contentOf(
    { database, services }: Place,
    told?: ReadonlyMap<string, SyncItem | undefined>,
  ): Map<string, string> {
    const file = { database, services, storeId }
    const ids = database.all<{ id: string }>('SELECT id FROM items WHERE erased = 0')
    return new Map(
      ids
        .filter(({ id }) => !told || told.has(id))
        .map(({ id }) => {
          // For a carried item, the cloud's own row may say more than it tells this person, so
          // what was told is compared instead.
          const item = told?.get(id) ?? (itemHere(file, id) as SyncItem)
          const versions = database.all(
            'SELECT id, number, digest FROM versions WHERE itemId = ? ORDER BY number',
            id,
          )
          const written = documentText(file, { id, kind: item.kind as never })
          const text = item.fields[textField(item.kind)] as RichDocument | undefined
          // Only some copies have made the document of a text that nobody changed.
          if (written !== undefined && text && saidIn(text.editorState) !== saidIn(written)) {
            throw new Error(`Seed ${seed}: the text of ${id} is not what its document says.`)
          }
          // The editor writes the same text down in other words.
          const says = text && saidIn(text.editorState)
          const fields = { ...item.fields, [textField(item.kind)]: says }
          // Each item becomes one string, so that two copies can be compared with a plain `===`.
          return [id, canonical({ item: { ...item, fields }, versions })]
        }),
    )
  }
}

/**
 * The text is parsed and written anew, so spacing in what was stored makes no difference. Text
 * that is not JSON throws.
 */
function saidIn(editorState: string): string {
  return canonical(JSON.parse(editorState))
}

/**
 * The ids of both sides are gone through, so an item that only one of them has is found too. The
 * first difference is enough.
 */
function differenceOf(one: Map<string, string>, other: Map<string, string>): string | undefined {
  for (const id of new Set([...one.keys(), ...other.keys()])) {
    if (one.get(id) !== other.get(id)) {
      return `the cloud has\n${one.get(id) ?? 'nothing'}\nand a device\n${other.get(id) ?? 'nothing'}`
    }
  }
  return undefined
}
