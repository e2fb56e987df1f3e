/*
 * Sets aside what an account of this computer's own cloud wrote in the personal store, then checks
 * that a backup remains and that the store opens again with nothing earlier in it.
 */
import { readdirSync } from 'node:fs'
import { randomUUID } from 'node:crypto'
import { storeIdsIn } from '@zarvo/content-engine'
import { save } from '@zarvo/content-engine/testing'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openStores } from '../stores/index.ts'
import { type TestContext, testContext } from '../test/context.ts'
import { openEarlier } from './earlier.ts'

let context: TestContext
beforeEach(() => {
  context = testContext()
})
afterEach(() => context.remove())

test('a store that this computer’s own cloud keeps for an account begins anew once it is set aside', () => {
  const accountId = `account__${'a'.repeat(26)}`
  const { folder } = context.system
  const store = context.use(openStores).personal()
  const { storeId } = store.identity
  // The account takes the store first, because the save below is made in its name.
  store.adopt(accountId)
  const id = randomUUID()
  save(store, [{ type: 'create-work', id, title: 'Garden' }], { viewer: { accountId } })

  const earlier = openEarlier(context)
  expect(earlier.look()).toBe(true)
  earlier.setAside()
  expect([earlier.look(), earlier.counts]).toEqual([false, undefined])
  expect(readdirSync(folder.backups)).toHaveLength(1)
  // The store is emptied under its own id, so opening that id again finds the same identity.
  expect(storeIdsIn(folder.stores)).toEqual([storeId])
  const begun = context.use(openStores).open(storeId)
  expect(begun.identity).toMatchObject({ storeId, accountId, role: 'origin' })
  expect(begun.earlier).toBeUndefined()
})
