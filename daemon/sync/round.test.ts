/*
 * Runs `runRound` and `sendFiles` on stores in memory, with a link that calls the origin's own
 * methods in place of requests. A round sends before it reads, so what one device sees of another
 * depends on the order of their rounds. The link looks up the shared `origin` at each call: a test
 * has to set it before its first round, and by setting it again puts another run behind the same
 * devices.
 */
import { randomUUID } from 'node:crypto'
import { createReplica, createStore, type Store } from '@zarvo/content-engine'
import { newTask } from '@zarvo/content-engine/test/planning'
import { bytesInMemory, save, servicesInMemory } from '@zarvo/content-engine/testing'
import { expect, test } from 'vitest'
import { type OriginLink, OtherRun, runRound, sendFiles } from './round.ts'

const storeId = randomUUID()
const viewer = { accountId: 'ada' }
const identity = { kind: 'personal', storeId, ...viewer } as const
const bytes = bytesInMemory()
const begin = () =>
  createStore(':memory:', { ...identity, role: 'origin' }, servicesInMemory({ bytes }))

let origin: Store
const link: OriginLink = {
  async append({ seen, commits }) {
    checkRun(seen)
    return { results: origin.origin.append(commits, viewer) }
  },
  async log(request) {
    // A request without `seen` names no run to compare, so whichever origin is there answers it.
    if (request.seen) checkRun(request.seen)
    return origin.origin.log(request, viewer)
  },
  documents: async ({ vectors }) => origin.origin.documents(vectors, viewer),
  upload: async (_, digest, sent) => bytes.put(digest, sent),
}

/**
 * Has to come before the origin takes or gives anything. `runRound` catches only `OtherRun`,
 * starts the copy over with its epoch and takes another turn; any other error ends the round.
 */
function checkRun(seen: Parameters<Store['origin']['otherRun']>[0]) {
  const epoch = origin.origin.otherRun(seen)
  if (epoch) throw new OtherRun(epoch)
}

function device() {
  const store = createReplica(
    ':memory:',
    { ...identity, role: 'replica' },
    servicesInMemory({ bytes }),
  )
  return {
    store,
    round: () => runRound(store, link),
    titles: (parentId: string) =>
      store
        .request({ method: 'list', storeId, parentId }, viewer)
        .resources.map(({ title }) => title),
  }
}

test('after a backup replaced the cloud, changes find back to what others send later', async () => {
  origin = begin()
  const [desk, laptop] = [device(), device()]
  // The desk goes twice: the laptop sends after the desk's first round has read, so only a second
  // one brings the laptop's changes to the desk.
  const follow = async () => {
    for (const { round } of [desk, laptop, desk]) await round()
  }
  await follow()
  const [garden, plan, idea] = [randomUUID(), randomUUID(), randomUUID()]
  const context = { viewer }
  save(desk.store, [{ type: 'create-work', id: garden, title: 'Garden' }], context)
  await follow()
  const folders = (id: string, parentId: string, title: string) =>
    save(laptop.store, [{ type: 'create-folder', id, parentId, title }], context)
  folders(plan, garden, 'Plan')
  folders(idea, plan, 'Idea')
  await follow()
  save(desk.store, [{ type: 'rename', id: idea, title: 'Pond' }], context)
  await follow()

  // The new origin has the same `storeId` but is empty. The laptop comes first, and the garden was
  // made on the desk, so the plan finds no parent there, nor does the idea inside the plan.
  origin = begin()
  await laptop.round()
  expect(laptop.store.replica.attention).toMatchObject([
    { id: plan, title: 'Plan', problem: 'missing-parent' },
    { id: idea, title: 'Pond', problem: 'missing-parent' },
  ])
  await follow()
  // One pass need not settle everything, since the laptop's folders can only go in once the desk
  // has brought the garden back.
  while ([desk, laptop].some(({ store }) => store.replica.pending > 0)) await follow()
  for (const { store, titles } of [desk, laptop]) {
    expect([titles(garden), titles(plan)]).toEqual([['Plan'], ['Pond']])
    expect([store.replica.attention, store.replica.pending]).toEqual([[], 0])
  }
})

test('what two people add to one thing while apart is all there', async () => {
  origin = begin()
  const [desk, laptop] = [device(), device()]
  await desk.round()
  const [garden, task, first, second] = [randomUUID(), randomUUID(), randomUUID(), randomUUID()]
  const context = { viewer }
  const create = (id: string) =>
    ({ type: 'create-task', id, parentId: garden, task: newTask() }) as const
  const work = { type: 'create-work', id: garden, title: 'Garden' } as const
  save(desk.store, [work, create(task), create(first), create(second)], context)
  for (const { round } of [desk, laptop]) await round()
  const add = (store: Store, name: string, targetId: string) =>
    save(
      store,
      [
        { type: 'update-task', id: task, changes: { labels: [name] } },
        {
          type: 'set-task-dependencies',
          id: task,
          dependencies: [{ id: name, targetId, mode: 'informational' }],
        },
      ],
      context,
    )
  // No round runs between these two edits, so each device sets a list of one label and one
  // dependency without knowing of the other's.
  add(desk.store, 'one', first)
  add(laptop.store, 'two', second)
  for (const { round } of [desk, laptop, desk]) await round()
  for (const { store } of [desk, laptop]) {
    const reference = { storeId, resourceId: task }
    const found = store.request({ method: 'read', reference }, viewer)
    if (found.kind !== 'task') throw new Error('This is no task.')
    expect(found.labels.toSorted()).toEqual(['one', 'two'])
    expect(found.dependencies.map(({ targetId }) => targetId).toSorted()).toEqual(
      [first, second].toSorted(),
    )
  }
})

test('what is written does not wait behind files, but for what builds on them', async () => {
  origin = begin()
  const { store, round, titles } = device()
  await round()
  const [garden, photo] = [randomUUID(), randomUUID()]
  const context = { viewer }
  const upload = { mediaType: 'image/png', base64: btoa('a photo') }
  const folder = (title: string) =>
    ({ type: 'create-folder', id: randomUUID(), parentId: garden, title }) as const
  save(store, [{ type: 'create-work', id: garden, title: 'Garden' }], context)
  save(
    store,
    [{ type: 'create-file', id: photo, parentId: garden, title: 'a.png', upload }],
    context,
  )
  // The rename builds on a file whose bytes have not been sent, so it waits with it, while the
  // folder saved next can go at once.
  save(store, [{ type: 'rename', id: photo, title: 'pond.png' }], context)
  save(store, [folder('Plan')], context)
  await round()
  const there = () =>
    origin
      .request({ method: 'list', storeId, parentId: garden }, viewer)
      .resources.map(({ title }) => title)
  expect([there(), titles(garden)]).toEqual([['Plan'], ['pond.png', 'Plan']])
  // This sends only the bytes and marks them as uploaded; the file's creation and its rename go in
  // the round after it.
  await sendFiles(store, link, bytes)
  await round()
  expect([there(), store.replica.pending]).toEqual([['pond.png', 'Plan'], 0])
})
