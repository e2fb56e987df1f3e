/*
 * Checks when the command 'add-shortcut' is on offer, with content and journal held in memory. A
 * Desk with one note is saved and loaded, and the commands are offered over it. Then the Desk, the
 * note and the Desk again come to the front, and each time the test notes whether the command is
 * listed and runs it if so.
 */
import { randomUUID } from 'node:crypto'
import { contentServiceInMemory, save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon'
import { useCommandsStore } from '@zarvo/features/commands'
import { openWindow } from '@zarvo/features/content/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { createPinia, setActivePinia } from 'pinia'
import { expect, it } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { offerCommands, type CommandOwners } from './commands.ts'
import { createShortcuts } from './shortcuts.ts'

it('offers a shortcut to whatever in front can have one, and to nothing else', async () => {
  setActivePinia(createPinia())
  const { store, bridge } = contentServiceInMemory()
  const [desk, note] = [randomUUID(), randomUUID()]
  const page = { id: note, parentId: desk, title: 'Beds', document: contentDocument() }
  save(store, [
    { type: 'create-work', id: desk, title: 'Garden' },
    { type: 'create-page', ...page },
  ])
  const { navigation: content } = openWindow(bridge, journalInMemory())
  await content.initialize()
  await content.loadWork(desk)
  const shortcuts = createShortcuts(content)
  // Only two of the owners are given, hence the cast: the others are touched when their commands
  // run, which none does here. The scope owns the watcher that is set up inside.
  effectScope().run(() => offerCommands({ content, shortcuts } as CommandOwners))

  const commands = useCommandsStore()
  const isListed = () => commands.list().some(({ id }) => id === 'add-shortcut')
  const listed = []
  for (const id of [desk, note, desk]) {
    await content.select(content.resource(id)!)
    await nextTick()
    listed.push(isListed())
    if (isListed()) await commands.run('add-shortcut')
  }
  expect(listed).toEqual([false, true, false])
  // The question stays about its item, whatever comes in front meanwhile.
  expect(shortcuts.item?.id).toBe(note)
})
