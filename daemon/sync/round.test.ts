import { randomUUID } from 'node:crypto'
import { createReplica, createStore, type Store } from '@zarvo/content-engine'
import { bytesInMemory, save, servicesInMemory } from '@zarvo/content-engine/testing'
import { expect, test } from 'vitest'
import { type OriginLink, OtherRun, runRound } from './round.ts'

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
    if (request.seen) checkRun(request.seen)
    return origin.origin.log(request, viewer)
  },
  documents: async ({ vectors }) => origin.origin.documents(vectors, viewer),
  upload: async (_, digest, sent) => bytes.put(digest, sent),
}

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
    round: () => runRound(store, link, bytes),
    titles: (parentId: string) =>
      store
        .request({ method: 'list', storeId, parentId }, viewer)
        .resources.map(({ title }) => title),
  }
}

test('after a backup replaced the cloud, changes find back to what others send later', async () => {
  origin = begin()
  const [desk, laptop] = [device(), device()]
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

  origin = begin()
  await laptop.round()
  expect(laptop.store.replica.attention).toMatchObject([
    { id: plan, title: 'Plan', problem: 'missing-parent' },
    { id: idea, title: 'Pond', problem: 'missing-parent' },
  ])
  await follow()
  while ([desk, laptop].some(({ store }) => store.replica.pending > 0)) await follow()
  for (const { store, titles } of [desk, laptop]) {
    expect([titles(garden), titles(plan)]).toEqual([['Plan'], ['Pond']])
    expect([store.replica.attention, store.replica.pending]).toEqual([[], 0])
  }
})
