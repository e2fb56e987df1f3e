/**
 * The road that every change travels, from the window to the disk and back, with nothing replaced:
 * page, shell, command process and store, and the announcement of what was saved elsewhere.
 */
import type { ContentHome } from '@zarvo/content-domain/resources'
import { afterAll, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { deskRow } from './interface.ts'
import { signUp } from './person.ts'
import { askContent } from './service.ts'

let app: App | undefined
afterAll(() => app?.close())

it('keeps a new Desk, its tab and all that was typed over a restart, and shows one that was made elsewhere', async () => {
  app = await startApp()
  await signUp(app.page)
  await app.page.getByLabel('Desk title').fill('Garden')
  await app.page.getByRole('button', { name: 'Create Desk' }).click()
  await app.page.getByLabel('Overview content').fill('Beans beside the wall')
  await app.page.getByText('Revision 2').waitFor()

  const { storeId } = await askContent<ContentHome>(app.dataFolder, { method: 'home' })
  const id = crypto.randomUUID()
  await askContent(app.dataFolder, {
    method: 'apply',
    operation: {
      operationId: crypto.randomUUID(),
      storeId,
      revisions: { [id]: null },
      commands: [{ type: 'create-work', id, title: 'Kitchen' }],
    },
  })
  await deskRow(app.page, 'Kitchen').waitFor()

  await app.page.getByLabel('Overview content').press('Control+End')
  await app.page.keyboard.type(' and peas')
  await app.page.getByLabel('Desk name').press('End')
  // The name was not even left when the person quits.
  await app.page.keyboard.type(' plot')
  await app.restart()
  for (const name of ['Garden plot', 'Kitchen']) {
    await deskRow(app.page, name).waitFor()
  }
  await app.page.getByRole('tab', { name: 'Garden plot · Overview', selected: true }).waitFor()
  await app.page.getByText('Beans beside the wall and peas').waitFor()
})
