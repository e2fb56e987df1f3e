/*
 * Tests plugin views in a real page, from the click to the stored result. openView fills a store
 * with a Desk, three tasks and a subtask, installs a plugin that lists tasks, and makes its view
 * through the Desk's menu. Each test starts from a fresh call of it and then acts as a person
 * would, by role and by name. Saving takes time after a click, so outcomes are polled. The board
 * test reads states over the content bridge, which shows that a move was stored and not merely
 * drawn.
 */
import { randomUUID } from 'node:crypto'
import { newTask } from '@zarvo/content-engine/test/planning'
import { save } from '@zarvo/content-engine/testing'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import { accessibilityFindings } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { deskRow, mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

/**
 * Starts at 4,12 and draws two half arcs of radius 8, to 20,12 and back, which gives a circle
 * around 12,12.
 */
const CIRCLE = { path: 'M4 12a8 8 0 1 0 16 0a8 8 0 1 0 -16 0' }

/** A plugin that lists tasks, and shows one with what it was opened for. */
const tasksPlugin = {
  enabled: true,
  bundle: {
    manifest: manifestOf(
      { id: 'garden.tasks', permissions: ['tasks'] },
      {
        views: [{ id: 'task', title: 'Task', html: 'task.html', theme: 'zarvo' }],
        viewTypes: [
          {
            id: 'tasks',
            title: 'Chores',
            icon: CIRCLE,
            items: { source: 'tasks', view: 'task' },
            create: { title: 'New chore', view: 'task' },
          },
        ],
      },
    ),
    files: {
      'main.js': 'export default { activate() {} }',
      'task.html':
        '<p id="told"></p><script>told.textContent = Object.keys(zarvo.context.read().state)</script>',
    },
  },
}

/**
 * The order matters: the page must exist before its store can be filled, and it is then loaded
 * again so that it starts with the Desk and the plugin in place. Returns what openInterface gave,
 * with the view's region and the Desk's id.
 */
async function openView() {
  const opened = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const { page, content, plugins, announce } = opened
  const desk = randomUUID()
  // Tasks lie directly in the Desk unless another parent is given. The id is made here, so that a
  // later command can name this task as its parent.
  const task = (title: string, given: object = {}, parentId: string = desk): ContentCommand => ({
    type: 'create-task',
    id: randomUUID(),
    parentId,
    task: newTask({ title, ...given }),
  })
  // Kept in a variable because North bed is created beneath it, and commands that name a parent
  // come after the one that makes it.
  const beds = task('Dig the beds', { priority: 3, deadline: { date: '2026-04-02' } })
  save(content.store, [
    { type: 'create-work', id: desk, title: 'Garden' },
    beds,
    task('Water the peas', { deadline: { date: '2026-03-04' } }),
    task('Order seeds'),
    task('North bed', {}, beds.id),
  ])
  plugins.installs.set('garden.tasks', tasksPlugin)
  await page.reload()
  await mainWindow(page).waitFor()
  // The boot screen must be gone before the page is clicked.
  await page.locator('#boot').waitFor({ state: 'detached' })
  await announce('plugins')
  await deskRow(page, 'Garden').click()
  await page.getByRole('button', { name: 'New in Garden' }).first().click()
  await page.getByRole('menuitem', { name: 'Chores' }).click()
  const view = page.getByRole('region', { name: 'View Chores' })
  // The view's frame can stand before its tasks are read, so a row is awaited before the tests
  // count rows.
  await view.getByText('Dig the beds').waitFor()
  return { ...opened, view, desk }
}

/** What the plugin shows in the tab in front. */
const pluginTab = (page: Page) =>
  page
    .locator('[role="tabpanel"]:not([data-hidden]) .plugin-view > iframe')
    .contentFrame()
    .locator('iframe')
    .contentFrame()

test('a view lists a Desk’s own tasks, which are renamed, deleted and opened in their plugin', async () => {
  const { page, view } = await openView()
  const rows = () => view.getByRole('treeitem').allInnerTexts()
  // A row's text also holds details such as its deadline; the title is its first line.
  const titles = async () => (await rows()).map((text) => text.split('\n')[0])
  // The deadline of 4 March comes before that of 2 April, and a task without one comes last.
  // Priority 3 does not lift Dig the beds to the top. North bed is missing because its parent is a
  // task.
  expect(await titles()).toEqual(['Water the peas', 'Dig the beds', 'Order seeds'])
  expect(await accessibilityFindings(page)).toEqual([])

  await view.getByRole('treeitem', { name: /^Order seeds/ }).focus()
  await page.keyboard.press('F2')
  // Nothing is cleared beforehand: the exact title awaited below appears if typing replaces the
  // old one.
  await page.keyboard.type('Order beans')
  await page.keyboard.press('Enter')
  await expect.poll(titles).toContain('Order beans')

  await view.getByRole('button', { name: 'Task options for Order beans' }).click()
  await page.getByRole('menuitem', { name: 'Delete' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect.poll(titles).toEqual(['Water the peas', 'Dig the beds'])

  await view.getByRole('treeitem', { name: /^Dig the beds/ }).click()
  await page.getByRole('tab', { name: 'Dig the beds', selected: true }).waitFor()
  // The plugin prints the keys of its state joined by a comma, so this text proves that it was
  // opened for a task in a Desk.
  await pluginTab(page).getByText('workId,taskId').waitFor()
})

test('what a plugin makes is offered by the + of each Desk', async () => {
  const { page } = await openView()
  await deskRow(page, 'Garden').hover()
  await page.getByRole('button', { name: 'New in Garden' }).first().click()
  await page.getByRole('menuitem', { name: 'New chore' }).click()
  await page.getByRole('tab', { name: 'New chore', selected: true }).waitFor()
  // Something new has no task yet, so the state holds the Desk alone. Without exact, the text
  // workId,taskId would match as well.
  await pluginTab(page).getByText('workId', { exact: true }).waitFor()
})

test('a board moves a task to another state, unless that may not be', async () => {
  const { page, view, content, desk } = await openView()
  await view.getByRole('combobox', { name: 'Layout' }).click()
  await page.getByRole('option', { name: 'Board' }).click()
  // A card's name may hold more than the title, hence the pattern.
  const card = (title: string) => view.getByRole('button', { name: new RegExp(title) }).first()
  await card('Dig the beds').waitFor()
  // The ends of long lanes can be reached.
  const lanes = (await view.locator('.work-view-board').boundingBox())!
  // Top plus height gives the lower edge of the board, which may not lie below the visible page.
  expect(lanes.y + lanes.height).toBeLessThanOrEqual(page.viewportSize()!.height)

  await card('Water the peas').click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Done' }).click()
  const states = async () => {
    const { storeId } = content.store.identity
    // A window of almost a whole year, so that both deadlines, in March and April, fall inside it.
    const window = { from: '2026-01-01T00:00:00Z', to: '2026-12-31T00:00:00Z' }
    const query = { storeId, workIds: [desk], window }
    const page = await content.bridge.request({ method: 'tasks', query })
    const { items } = page as { items: { title: string; category: string }[] }
    // Keyed by title, so that toMatchObject can name the tasks of interest and ignore the rest.
    return Object.fromEntries(items.map(({ title, category }) => [title, category]))
  }
  await expect.poll(states).toMatchObject({ 'Water the peas': 'done' })

  // One with open subtasks takes them along when it is canceled, and cannot be done.
  await card('Dig the beds').click({ button: 'right' })
  // North bed is still open beneath it, which rules out Done but not Canceled.
  expect(await page.getByRole('menuitem', { name: 'Done' }).isDisabled()).toBe(true)
  await page.getByRole('menuitem', { name: 'Canceled' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel task' }).click()
  // Confirming the dialog for the parent must also cancel the subtask, which was not touched
  // itself.
  await expect.poll(states).toMatchObject({ 'Dig the beds': 'canceled', 'North bed': 'canceled' })
})
