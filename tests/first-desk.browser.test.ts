/**
 * The road that every change travels, from the window to the disk and back, with nothing replaced:
 * page, shell, command process and store, and the announcement of what was saved elsewhere.
 */
import { spawn } from 'node:child_process'
import { text } from 'node:stream/consumers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { afterAll, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { signUp } from './person.ts'

let app: App | undefined
afterAll(() => app?.close())

/** Asks the service directly, as another program on this computer would. */
async function ask(dataFolder: string, request: ContentRequest): Promise<unknown> {
  const child = spawn(process.execPath, ['daemon/dist/daemon-cli.js', 'content'], {
    env: { ...process.env, ZARVO_USER_DATA_DIR: dataFolder },
    stdio: ['pipe', 'pipe', 'inherit'],
  })
  child.stdin.end(JSON.stringify(request))
  return JSON.parse(await text(child.stdout))
}

it('keeps a new Desk over a restart, and shows one that was made elsewhere', async () => {
  app = await startApp()
  await signUp(app.page)
  await app.page.getByLabel('New Desk').fill('Garden')
  await app.page.getByRole('button', { name: 'Create' }).click()
  await app.page.getByText('Garden').waitFor()

  const { storeId } = (await ask(app.dataFolder, { method: 'home' })) as ContentHome
  const id = crypto.randomUUID()
  await ask(app.dataFolder, {
    method: 'apply',
    operation: {
      operationId: crypto.randomUUID(),
      storeId,
      revisions: { [id]: null },
      commands: [{ type: 'create-work', id, title: 'Kitchen' }],
    },
  })
  await app.page.getByText('Kitchen').waitFor()

  await app.restart()
  for (const name of ['Garden', 'Kitchen']) {
    await app.page.getByRole('treeitem', { name }).waitFor()
  }
})
