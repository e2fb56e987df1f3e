/*
 * Mounts the workspace over an in-memory content service and checks how its tabs, the navigation's
 * selection and the calls on the component keep in step. `open` builds the window that each test
 * starts from, with nothing selected, and hands back readers that look at the drawn tabs afresh on
 * each call. Selections go through the navigation and reach the tabs by a watcher, so drawn titles
 * are mostly read after `flushPromises`.
 */
import { contentServiceInMemory } from '@zarvo/content-engine/testing'
import { journalInMemory } from '@zarvo/modules/content-journal/testing'
import { TASK_DRAG_TYPE } from '@zarvo/plugin-sdk/task-drag'
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openWindow } from '../testing/index.ts'
import { ContentWorkspace } from './index.ts'

/**
 * Each id has 17 characters, within the 16 to 80 letters, digits and hyphens that a pane's tab
 * accepts. Both begin with "a", so the window below titles both "zsh a".
 */
const PANES = ['a-pane-of-sixteen', 'another-pane-here']

beforeEach(() => {
  // Layouts outlive a window in localStorage, so one left by an earlier test could bring its tabs
  // along.
  localStorage.clear()
  setActivePinia(createPinia())
  // The callback is dropped, so work put off until the page is idle does not run in these tests.
  vi.stubGlobal('requestIdleCallback', () => 1)
  vi.stubGlobal('cancelIdleCallback', () => {})
})
afterEach(() => void vi.unstubAllGlobals())

/** A window with one Desk that holds two notes, and the tabs that show them. */
async function open() {
  const { navigation, store } = openWindow(contentServiceInMemory().bridge, journalInMemory())
  await navigation.initialize()
  await navigation.createWork('Garden')
  const [peas, beans] = ['Peas', 'Beans'].map((name) => {
    const id = navigation.createUntitled('page')!
    void navigation.renameResource(store.resource(id)!, name)
    return id
  })
  await flushPromises()
  // Leaves nothing selected, so that the window starts at home and a later selection of either
  // note is a change.
  await navigation.deselect()
  // Kept as a function so that a test can mount a second window over the same navigation and
  // storage.
  const show = () =>
    mount(ContentWorkspace, {
      attachTo: document.body,
      props: { navigation, resourceTab: (id) => ({ title: `zsh ${id[0]}`, icon: 'terminal' }) },
      slots: { home: 'Good morning' },
      global: { stubs: { ContentPanel: true } },
    })
  const view = show()
  const titles = () => view.findAll('.editor-tab-title').map((title) => title.text())
  // One list of titles for each tab strip, which shows how the dock is split and what stands
  // where.
  const groups = () =>
    view
      .findAll('.editor-dock-strip')
      .map((strip) => strip.findAll('.editor-tab-title').map((title) => title.text()))
  const active = () =>
    view.find('.editor-dock-strip[data-active] [aria-selected="true"] .editor-tab-title').text()
  // Matches part of the text and takes the first hit, so titles have to differ enough to be told
  // apart.
  const tab = (title: string) =>
    view.findAll('.editor-dock-tab').find((element) => element.text().includes(title))!
  const select = async (id: string) => {
    await navigation.select(store.resource(id)!)
    await flushPromises()
  }
  return {
    navigation,
    store,
    view,
    show,
    peas: peas!,
    beans: beans!,
    titles,
    groups,
    active,
    tab,
    select,
  }
}

test('what is selected opens, and the tab that is turned to is selected', async () => {
  const { navigation, view, peas, beans, titles, active, tab, select } = await open()
  expect([view.text(), view.vm.homeActive]).toEqual(['Good morning', true])
  await select(peas)
  await select(beans)
  await tab('Peas').trigger('click')
  expect([titles(), navigation.selectedId]).toEqual([['Peas', 'Beans'], peas])

  // A folder stands beside the person's content, and what they had open can be chosen again.
  view.vm.showFolder()
  // Opening the folder leaves the note selected, unlike going home further down, which clears the
  // selection.
  expect([navigation.selectedId, view.vm.folderActive]).toEqual([peas, true])
  // The id is already the selected one and does not change. `useTabSelection` therefore watches
  // `selections` too, so that choosing the same item again can bring its tab back.
  await select(peas)
  expect(active()).toBe('Peas')

  view.vm.showHome()
  expect([navigation.selectedId, view.vm.homeActive]).toEqual([undefined, true])
})

test('tabs follow the names of what they show, and go with it', async () => {
  const { navigation, store, peas, beans, view, titles, tab, select } = await open()
  await select(peas)
  await select(beans)
  navigation.previewRename(beans, 'Runner beans')
  await flushPromises()
  // A previewed name is only a draft: the tab shows it at once and is marked as unsaved.
  expect([titles()[1], tab('Runner beans').find('.editor-tab-dirty').exists()]).toEqual([
    'Runner beans',
    true,
  ])
  navigation.cancelRename(beans)
  void navigation.deleteResource(store.resource(beans)!)
  await flushPromises()
  // The deleted note was in front, so its neighbour takes over both the dock and the selection.
  expect([titles(), navigation.selectedId]).toEqual([['Peas'], peas])
  await tab('Peas').find('.editor-tab-close').trigger('click')
  expect([view.text(), navigation.selectedId]).toEqual(['Good morning', undefined])
})

test('a terminal opens beside another one, once', async () => {
  const { view, peas, groups, active, select } = await open()
  const [first, second] = PANES as [string, string]
  await select(peas)
  view.vm.showResource(first, undefined, 'right')
  view.vm.showResource(second, first)
  // The first terminal is already open, so it only comes to the front. Moving it below the second
  // would have made a third group.
  view.vm.showResource(first, second, 'bottom')
  await flushPromises()
  expect([groups(), active()]).toEqual([[['Peas'], ['zsh a', 'zsh a']], 'zsh a'])
  // Both titles read "zsh a", so only the pane's id can tell which one is in front.
  expect(view.vm.resourceActive(first)).toBe(true)
  // Five characters are too few for a pane's id, and the call throws instead of opening a tab.
  expect(() => view.vm.showResource('short')).toThrow()
})

test('a plugin’s own tab takes each new title, and one for something keeps its own', async () => {
  const { view, titles } = await open()
  const state = { taskId: 'a' }
  view.vm.showPluginView('acme.tasks', 'item', 'Tasks')
  view.vm.showPluginView('acme.tasks', 'item', 'Tasks', { key: 'a', title: 'Sow', state })
  expect(view.vm.activePlugin).toEqual({ id: 'plugin:acme.tasks:item:a', title: 'Sow', state })
  view.vm.showPluginView('acme.tasks', 'item', 'All tasks')
  // The key leads back to the open tab, which keeps "Sow" and its state although this call brings
  // another title and no state.
  view.vm.showPluginView('acme.tasks', 'item', 'All', { key: 'a', title: 'Other' })
  await flushPromises()
  expect([titles(), view.vm.activePlugin?.state]).toEqual([['All tasks', 'Sow'], state])
  // Closing by key leaves the tab without a key, which then comes to the front.
  view.vm.closePluginView('acme.tasks', 'item', 'a')
  expect([view.vm.hasPluginView('acme.tasks', 'item'), view.vm.activePlugin?.title]).toEqual([
    true,
    'All tasks',
  ])
  expect(() => view.vm.showPluginView('Acme', 'item', '')).toThrow('Invalid plugin view reference.')
})

test('a terminal elsewhere is named after itself and its server', async () => {
  const { view, titles } = await open()
  const target = { environmentId: '0a8f4a1e-27f5-1f07-9f4e-3d0e8d6b3b11', terminalId: 'a' }
  view.vm.showRemote({ ...target, environmentName: 'Attic', title: 'logs' })
  // Only the ids and the new title are passed; the server's name stays from the opening, giving
  // "backup · Attic".
  view.vm.retitleRemote({ ...target, title: 'backup' })
  await flushPromises()
  expect(titles()).toEqual(['backup · Attic'])
  view.vm.closeRemote(target)
  await flushPromises()
  expect(titles()).toEqual([])
})

test('a dropped task opens where it was dropped, unless it takes too long', async () => {
  const { view, peas, groups, select } = await open()
  await select(peas)
  const id = '0a8f4a1e-27f5-4f07-9f4e-3d0e8d6b3b11'
  const task = { taskId: id, workId: id, title: 'Sow', category: 'todo', revision: 1 }
  const drop = (data: string) => {
    // `getData` gives the same text whatever type is asked for; `types` is what marks the drag as
    // a task.
    const dataTransfer = { types: [TASK_DRAG_TYPE], getData: () => data }
    const event = new Event('drop', { bubbles: true, cancelable: true })
    view
      .find('.editor-dock')
      .element.dispatchEvent(Object.assign(event, { dataTransfer, clientX: 1, clientY: 0 }))
  }
  drop('{}')
  // An object without a task's fields is ignored and reaches no listener.
  expect(view.emitted('dropTask')).toBeUndefined()
  drop(JSON.stringify(task))
  expect(view.emitted('dropTask')).toEqual([[task]])
  view.vm.showPluginView('acme.tasks', 'item', 'Item')
  await flushPromises()
  // The view that follows the drop gets a group of its own beside the notes.
  expect(groups()).toHaveLength(2)

  drop(JSON.stringify(task))
  // The clock stands ten seconds ahead when the view arrives. The drop no longer counts by then,
  // so the view joins an existing group and the number stays at two.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 10_000)
  view.vm.showPluginView('acme.tasks', 'late', 'Late')
  vi.restoreAllMocks()
  await flushPromises()
  expect(groups()).toHaveLength(2)
})

test('the tabs are there again in the next window', async () => {
  const { navigation, view, show, peas, beans, select } = await open()
  await select(peas)
  await select(beans)
  view.vm.showHome()
  view.unmount()
  const again = show()
  // Read without waiting, so the tabs have to be there from the first drawing on.
  expect(again.findAll('.editor-tab-title').map((title) => title.text())).toEqual([
    'Peas',
    'Beans',
    'Home',
  ])
  expect([again.vm.homeActive, navigation.selectedId]).toEqual([true, undefined])
})
