/*
 * Runs Home in a real browser with a plugin that contributes one section of tasks and one of
 * events. It fills the content store with a Desk, three tasks and an event, registers the plugin,
 * reloads, and then reads the rows by their accessible roles. At the end it opens the event, which
 * has to lead to a selected tab of the same name.
 */
import { randomUUID } from 'node:crypto'
import { newEvent, newTask } from '@zarvo/content-engine/test/planning'
import { save } from '@zarvo/content-engine/testing'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import { accessibilityFindings } from '@zarvo/ui/gallery/browser'
import { expect, test } from 'vitest'
import { mainWindow, openInterface, person, syncStatus } from '../../../tests/interface.ts'

const icon = { path: 'M4 4h16v16h-16z' }

/**
 * The section titles are also the accessible names of the trees that the test looks up, so the two
 * must change together. The typographic apostrophes count as well.
 */
const plugin = {
  enabled: true,
  bundle: {
    manifest: manifestOf(
      { id: 'garden.today', permissions: ['tasks', 'calendar'] },
      {
        commands: [{ id: 'new', title: 'New chore' }],
        views: [{ id: 'task', title: 'Task', html: 'task.html', theme: 'zarvo' }],
        homeSections: [
          {
            id: 'tasks',
            title: 'Today’s chores',
            icon,
            items: { source: 'tasks', view: 'task' },
            create: { title: 'New chore', command: 'new' },
          },
          { id: 'events', title: 'Today’s events', icon, items: { source: 'events' } },
        ],
      },
    ),
    files: { 'main.js': 'export default { activate() {} }', 'task.html': '<p>Shown</p>' },
  },
}

test('Home begins with the day, as plugins list it', async () => {
  const { page, content, plugins, announce } = await openInterface(() => ({
    account: person,
    sync: syncStatus(),
  }))
  const desk = randomUUID()
  // Gives a date as YYYY-MM-DD, the given number of days from now: -3 is three days ago, 9 is nine
  // days ahead.
  const day = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10)
  const deadline = (days: number) => ({ deadline: { date: day(days) } })
  // The Desk is created first, because the tasks and the event name it as their parent. Two tasks
  // are overdue, and the third is due in nine days, beyond the end of today, so it must stay away
  // from the list.
  save(content.store, [
    { type: 'create-work', id: desk, title: 'Garden' },
    ...[-3, -2, 9].map((days) => ({
      type: 'create-task' as const,
      id: randomUUID(),
      parentId: desk,
      task: newTask({ title: `Water ${days}`, ...deadline(days) }),
    })),
    {
      type: 'create-calendar-event',
      id: randomUUID(),
      parentId: desk,
      event: newEvent({ title: 'Garden fair', start: { date: day(0) }, end: { date: day(1) } }),
    },
  ])
  // The plugin is added only after the interface has opened, so the page is reloaded and the
  // change announced before its sections are expected.
  plugins.installs.set('garden.today', plugin)
  await page.reload()
  await mainWindow(page).waitFor()
  await page.locator('#boot').waitFor({ state: 'detached' })
  await announce('plugins')
  const rows = (name: string) => page.getByRole('tree', { name }).getByRole('treeitem')
  await rows('Today’s chores').first().waitFor()
  // A row's text may run over several lines, such as the title and the day it is due; only the
  // first line, the title, is compared.
  const names = async (section: string) =>
    (await rows(section).allInnerTexts()).map((text) => text.split('\n')[0])
  // Both are overdue, so the day decides: the one due three days ago comes before the one due two
  // days ago.
  expect(await names('Today’s chores')).toEqual(['Water -3', 'Water -2'])
  expect(await names('Today’s events')).toEqual(['Garden fair'])
  expect(await accessibilityFindings(page)).toEqual([])

  // An event opens the person's note on it, which is made with their Journal.
  await rows('Today’s events').click()
  await page.getByRole('tab', { name: 'Garden fair', selected: true }).waitFor()
})
