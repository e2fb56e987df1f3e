/** The way in, as a new person goes it, with nothing replaced: page, shell, service and cloud. */
import { createServer } from 'node:http'
import { listen } from '@zarvo/basics/node/port'
import { test } from 'vitest'
import { startApp } from './app.ts'
import { deskRow } from './interface.ts'
import { ada, fillIn, openSignUp, signUp } from './person.ts'

// They run side by side, since one waits for a slow cloud.
test.concurrent('a new person signs up, signs out and in again, and finds everything', async ({
  onTestFinished,
}) => {
  const app = await startApp()
  // Tests that run side by side need the hook from their own context. It is set right after the
  // start, so a failing step still ends the application and erases its data.
  onTestFinished(() => app.close())
  const { page } = app
  const signIn = page.getByRole('button', { name: 'Sign in', exact: true })
  await signUp(page)
  await page.getByLabel('Desk title').fill('Garden')
  await page.getByRole('button', { name: 'Create Desk' }).click()
  await deskRow(page, 'Garden').waitFor()

  await page.getByRole('button', { name: /^Zarvo account: / }).click()
  await page.getByRole('menuitem', { name: 'Sign out' }).click()
  await openSignUp(page)
  await fillIn(page, { ...ada, password: 'another horse' })
  await page.getByRole('button', { name: 'Create account' }).click()
  await page.getByText('An account already uses that email.').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('heading', { name: 'Sign in to Zarvo' }).waitFor()
  // Nothing is filled in before this click: the form is expected to still hold the wrong password
  // from the attempt to sign up.
  await signIn.click()
  await page.getByText('That email and password do not match an account.').waitFor()
  await fillIn(page, ada)
  await signIn.click()
  await deskRow(page, 'Garden').waitFor()

  await app.restart()
  // A restart brings another page, so this reads `app.page` and not the `page` from above. Nobody
  // signs in again: the session has to survive in the data folder.
  await deskRow(app.page, 'Garden').waitFor()
})

test.concurrent('a cloud that is slow and one that is down are told apart', async ({
  onTestFinished,
}) => {
  // Takes requests and never answers them, which makes a cloud that is slow but there.
  const silent = createServer(() => undefined)
  onTestFinished(() => void silent.close())
  const port = await listen(silent, 0, '127.0.0.1')
  const app = await startApp({ environment: { ZARVO_CLOUD_URL: `http://127.0.0.1:${port}` } })
  onTestFinished(() => app.close())
  const { page } = app
  const signIn = page.getByRole('button', { name: 'Sign in', exact: true })
  // Waits longer than Playwright's usual 30 seconds, since the sentence comes only once the
  // application gives up.
  const says = (sentence: string) => page.getByText(sentence).waitFor({ timeout: 40_000 })

  await fillIn(page, ada)
  await signIn.click()
  await says('That sign-in took too long. Try again.')
  silent.close()
  // `close` only stops new connections; this also cuts those still held open, so the next attempt
  // finds nobody listening.
  silent.closeAllConnections()
  await signIn.click()
  await says('Zarvo’s cloud could not be reached. Check your connection, then try again.')
})
