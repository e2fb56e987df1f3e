/*
 * Checks how a change that did not save is sorted, named and offered to the person. Two tests hand
 * bare commands straight to `changeKind` and `changeTitle`. The last mounts the status view, makes
 * two Desks while saving fails, then gives one up and tries the other again, each step resting on
 * the one before.
 */
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import type { ContentOperation } from '@zarvo/contracts/daemon/content/operation'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { changeKind, changeTitle } from './changes.ts'
import { ContentSaveStatus } from './index.ts'

const change = (...commands: object[]) => ({ commands }) as ContentOperation

test.each([
  ['create-web-link', 'create'],
  ['add-comment', 'create'],
  ['delete', 'delete'],
  ['delete-work', 'delete'],
  ['remove-relation', 'delete'],
  ['rename', 'rename'],
  ['move', 'move'],
  ['move-records', 'move'],
  ['set-web-link', 'edit'],
])('%s is shown as %s', (type, kind) => {
  // The second command is a rename in every case, so a result of `create` shows that the first
  // command decides. `set-web-link` fits no pattern and falls back to `edit`.
  expect(changeKind(change({ type }, { type: 'rename' }))).toBe(kind)
})

test('a change is named after the first item that has a name', () => {
  const titleOf = (id: string) => (id === 'known' ? 'Garden' : undefined)
  // A blank title doesn't count and `titleOf` doesn't know `a`, so this command yields no name and
  // the next one is asked.
  const unnamed = { id: 'a', title: ' ' }
  expect(changeTitle(change(unnamed, { id: 'known' }), titleOf)).toBe('Garden')
  expect(changeTitle(change(unnamed, { id: 'b', task: { title: 'Sow' } }), titleOf)).toBe('Sow')
  expect(changeTitle(change(unnamed), titleOf)).toBeUndefined()
})

test('what did not save is listed, and can be tried again or given up', async () => {
  const service = contentServiceInMemory()
  // Read anew at each request, so clearing it later lets the retry through. Only `apply` fails;
  // other requests still reach the service.
  let isDown = true
  const request: typeof service.bridge.request = async (asked) => {
    if (isDown && asked.method === 'apply') throw new Error('Nobody answers.')
    return service.bridge.request(asked)
  }
  const { navigation } = openWindow({ request }, journalInMemory())
  await navigation.initialize()
  const view = mount(ContentSaveStatus, { attachTo: document.body, props: { navigation } })
  expect(view.text()).toBe('')
  await navigation.createWork('Garden')
  await navigation.createWork('Kitchen')
  expect(view.text()).toBe('2 changes not saved')

  const menu = () => view.findComponent({ name: 'EditorMenu' })
  const act = async (title: string, action: string) => {
    const items = menu().props('items') as { id: string; label: string }[]
    await menu().vm.$emit('action', items.find(({ label }) => label === title)?.id, action)
    await flushPromises()
  }
  await act('Kitchen', 'discard')
  // Giving up a change asks for confirmation first, naming what would be lost.
  expect(view.find('.editor-confirm-body').text()).toContain('Kitchen')
  await view.find('.destructive-button').trigger('click')
  await flushPromises()
  expect(view.text()).toBe('1 change not saved')
  isDown = false
  await act('Garden', 'retry')
  expect([view.text(), navigation.works.some(({ title }) => title === 'Kitchen')]).toEqual([
    '',
    false,
  ])
})
