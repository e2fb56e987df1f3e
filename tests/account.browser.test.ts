/** The way in, as a new person goes it, with nothing replaced: page, shell, service and cloud. */
import { afterAll, expect, test } from 'vitest'
import { startApp, type App } from './app.ts'
import { ada, fillIn, openSignUp, signUp } from './person.ts'

let app: App | undefined
afterAll(() => app?.close())

test('a new person signs up, signs out and in again, and finds everything', async () => {
  app = await startApp()
  const { page } = app
  const began = Date.now()
  await signUp(page)
  console.log('in after', Date.now() - began)
  await page.getByLabel('New Desk').fill('Garden')
  await page.getByRole('button', { name: 'Create' }).click()
  await page.getByText('Garden').waitFor()

  const signOut = async () => {
    await page.getByRole('button', { name: /^Zarvo account: / }).click()
    await page.getByRole('menuitem', { name: 'Sign out' }).click()
  }
  await signOut()
  await openSignUp(page)
  await fillIn(page, { ...ada, password: 'another horse' })
  await page.getByRole('button', { name: 'Create account' }).click()
  await page.getByText('An account already uses that email.').waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('heading', { name: 'Sign in to Zarvo' }).waitFor()
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await page.getByText('That email and password do not match an account.').waitFor()
  await fillIn(page, ada)
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await page.getByText('Garden').waitFor()
  await app.restart()
  await app.page.getByText('Garden').waitFor()
})
