import { contentDocument } from '@zarvo/contracts/daemon'
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { expect, test } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { deskEntries } from './desk-entries.ts'

test('a Desk offers its Overview, then its tree, folders first and numbers by their value', async () => {
  const { bridge } = contentServiceInMemory()
  const { navigation, store } = openWindow(bridge, journalInMemory())
  await navigation.initialize()
  await navigation.createWork('Garden')
  const desk = store.work!
  const folder = crypto.randomUUID()
  const page = (parentId: string, title: string) =>
    ({
      type: 'create-page',
      id: crypto.randomUUID(),
      parentId,
      title,
      document: contentDocument(),
    }) as const
  const icon = { name: 'leaf', color: 'green' } as const
  await navigation.apply([
    page(desk.id, 'Bed 10'),
    page(desk.id, 'bed 9'),
    { type: 'create-folder', id: folder, parentId: desk.id, title: 'Seeds' },
    { type: 'set-icon', id: folder, icon },
    page(folder, 'Peas'),
    {
      type: 'create-canvas',
      id: crypto.randomUUID(),
      parentId: desk.id,
      title: 'Plan',
      preset: 'blank',
    },
  ])
  const entries = deskEntries(desk, navigation.catalogue(desk.id), 'en-US')
  expect(entries.map(({ kind, path }) => `${kind} ${path}`)).toEqual([
    'overview Overview',
    'folder Seeds',
    'page Seeds/Peas',
    'page bed 9',
    'page Bed 10',
  ])
  expect(entries[1]).toMatchObject({ iconName: 'leaf', iconColor: 'green' })
})
