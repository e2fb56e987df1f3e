/*
 * Exercises the journal on an in-memory IndexedDB, then the outbox that keeps operations in it.
 * The journal tests cover key ranges, reopening and failed writes. The outbox tests follow one
 * operation through keeping, sending and completing, with failures made at the bridge.
 */
import 'fake-indexeddb/auto'
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { contentServiceInMemory, operationFor } from '@zarvo/content-engine/testing'
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'
import type { ContentBridge } from '../daemon-bridge/index.ts'
import { contentOperationKey, ContentOutbox, IndexedContentJournal } from './index.ts'

// The journal opens its database under a fixed name, so without a new factory entries would carry
// over from test to test.
beforeEach(() => void (globalThis.indexedDB = new IDBFactory()))

test('lists entries by prefix, in the order of their keys', async () => {
  const journal = new IndexedContentJournal()
  // The key equal to the prefix belongs to the result, while "draft:ab" does not, lacking the
  // second colon.
  for (const key of ['draft:b', 'draft:a:2', 'draft:a:1', 'draft:a:', 'draft:ab']) {
    await journal.put(key, { key })
  }
  await journal.remove('draft:a:2')
  await journal.remove('never there')
  await journal.put('draft:a:3', 'new')
  // The stored value is "new", so a removal that names "old" leaves the entry alone.
  await journal.remove('draft:a:3', 'old')
  expect(await journal.get('draft:a:3')).toBe('new')
  await journal.remove('draft:a:3', 'new')
  expect(await journal.entries('draft:a:')).toEqual([
    ['draft:a:', { key: 'draft:a:' }],
    ['draft:a:1', { key: 'draft:a:1' }],
  ])
})

test('opens again after a failure, and after its connection was closed', async () => {
  const journal = new IndexedContentJournal()
  // Throws only once; later calls reach the real `open`.
  const open = vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new Error('no disk')
  })
  await expect(journal.put('a', 1)).rejects.toThrow('no disk')
  await journal.put('a', 1)
  const database = await journal.open()
  database.close()
  // Beginning a transaction on the closed connection throws, which makes the journal open another
  // and try once more.
  expect(await journal.get('a')).toBe(1)
  // The failed attempt, the retry and the reopening. `journal.open()` above adds none, since it
  // returns the connection already remembered.
  expect(open).toHaveBeenCalledTimes(3)
})

test('says so when an entry could not be stored', async () => {
  const { put } = IDBObjectStore.prototype
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(function (this: IDBObjectStore) {
    // `put` was taken before the spy replaced it, so this makes a real request. Aborting by hand
    // then ends the transaction with an `AbortError`, which the journal turns into its own
    // message.
    const request = put.call(this, 1, 'a')
    this.transaction.abort()
    return request
  })
  const storing = new IndexedContentJournal().put('a', 1)
  await expect(storing).rejects.toThrow('Draft storage failed. Keep this window open.')
})

function outboxInMemory() {
  const service = contentServiceInMemory()
  const journal = new IndexedContentJournal()
  const bridge = service.bridge as ContentBridge
  const operation = operationFor(service.store, [
    { type: 'create-work', id: '0b5ef6a0-93a1-4a53-8a9e-3d2f0f7b8b11', title: 'Garden' },
  ])
  return { service, journal, bridge, outbox: new ContentOutbox(bridge, journal), operation }
}

test('keeps an operation before sending it, through every failure, until it is done with', async () => {
  const { service, journal, outbox, operation } = outboxInMemory()
  const key = contentOperationKey(operation)
  const kept: unknown[] = []
  const before = service.store.sequence

  service.fail('apply', 'no service')
  // The callback notes the store's sequence when the entry has been kept. A single value equal to
  // `before` shows that it ran once, with nothing applied yet.
  const sent = outbox.submit(operation, () => kept.push(service.store.sequence))
  await expect(sent).rejects.toThrow('no service')
  expect(kept).toEqual([before])
  service.lose('apply', 'no answer')
  await expect(outbox.submit(operation)).rejects.toThrow('no answer')
  expect(await outbox.pending(operation.storeId)).toEqual([operation])

  expect(await outbox.submit(operation)).toMatchObject({ status: 'saved' })
  // Three submissions move the sequence by one in all: sending the kept operation again does not
  // apply it twice.
  expect(service.store.sequence).toBe(before + 1)
  // Even a saved outcome leaves the entry in place; only `complete` removes it.
  expect(await journal.get(key)).toEqual(operation)
  await outbox.complete(operation)
  expect(await outbox.pending(operation.storeId)).toEqual([])
})

test('refuses other content under a kept id, and what is not valid, before sending it', async () => {
  const { bridge, outbox, operation } = outboxInMemory()
  await outbox.submit(operation)
  // Set after the first submission, so that the final check counts only the two refused ones.
  const request = vi.spyOn(bridge, 'request')
  // Store and operation ids stay the same, and so does the journal key; the changed `revisions`
  // make the content differ.
  const other: ContentOperation = { ...operation, revisions: { [operation.operationId]: 3 } }
  await expect(outbox.submit(other)).rejects.toThrow(
    'A retained operation ID cannot be reused for different content.',
  )
  await expect(outbox.submit({ ...operation, commands: [] })).rejects.toThrow(
    'Choose 1–256 content commands.',
  )
  expect(request).not.toHaveBeenCalled()
})

test('takes no receipt for another operation', async () => {
  const { bridge, outbox, operation } = outboxInMemory()
  // The receipt names the right store but carries the store's id as its operation id, so only the
  // operation half of the check fails.
  vi.spyOn(bridge, 'request').mockResolvedValue({
    status: 'saved',
    receipt: {
      ...operation,
      operationId: operation.storeId,
      savedAt: '',
      sequence: 1,
      revisions: {},
    },
  })
  await expect(outbox.submit(operation)).rejects.toThrow(
    'Content acknowledgement does not match the retained operation.',
  )
  // The mismatch is found after the operation was kept, so it is still there to be sent again.
  expect(await outbox.pending(operation.storeId)).toEqual([operation])
})
