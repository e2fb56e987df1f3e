/*
 * Checks how commands are registered, listed, run and taken back, both directly through the store
 * and through a composable that follows reactive state. A fresh Pinia before each test keeps
 * commands of one test out of the next. The order of ids matters throughout, since a command that
 * is registered again goes to the end of the list.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { useCommandsStore, useCoreCommands, type CoreCommand } from './index.ts'

let store: ReturnType<typeof useCommandsStore>
beforeEach(() => {
  setActivePinia(createPinia())
  store = useCommandsStore()
})

const command = (id: string, more: Partial<CoreCommand> = {}): CoreCommand => ({
  id,
  title: () => id,
  run: vi.fn(),
  ...more,
})
const ids = () => store.list().map(({ id }) => id)

it('replaces a command of the same id, whose removal then leaves the replacement', async () => {
  const removeFirst = store.register(command('settings'))
  store.register(command('desks'))
  const run = vi.fn(() => Promise.reject(new Error('Full')))
  const removeSecond = store.register(command('settings', { run }))
  // The first removal comes after the replacement, and it must compare the command itself: by id
  // it would take away the new one.
  removeFirst()
  expect(ids()).toEqual(['desks', 'settings'])
  await expect(store.run('settings')).rejects.toThrow('Full')
  removeSecond()
  await expect(store.run('settings')).rejects.toThrow('Unknown command.')
})

it('words its list at the moment of reading, without empty fields', () => {
  let language = 'en-US'
  store.register(command('desks', { title: () => language, keybinding: 'Mod+,' }))
  store.register(command('new', { keywords: () => `create ${language}` }))
  // Changed after both commands were registered, so a title or keywords read too early would still
  // say en-US.
  language = 'pt-BR'
  // The strict comparison also fails on fields that are present but undefined.
  expect(store.list()).toStrictEqual([
    { id: 'desks', title: 'pt-BR', keybinding: 'Mod+,' },
    { id: 'new', title: 'new', keywords: 'create pt-BR' },
  ])
})

it('follows a list that depends on state, until its owner goes', async () => {
  const backends = ref(['a'])
  const owner = effectScope()
  owner.run(() => useCoreCommands(() => ['first', ...backends.value].map((id) => command(id))))
  store.register(command('other'))
  expect(ids()).toEqual(['first', 'a', 'other'])
  backends.value = ['b']
  // The watcher doesn't run at once; it takes back 'first' and 'a' and registers the new list
  // behind 'other' before this resolves.
  await nextTick()
  expect(ids()).toEqual(['other', 'first', 'b'])
  owner.stop()
  expect(ids()).toEqual(['other'])
})
