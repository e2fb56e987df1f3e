/** What a person does on the screens before the application. */
import type { Page } from 'playwright-core'

export const ada = { email: 'ada@zarvo.example', password: 'correct horse' }

type Person = typeof ada

/** Creates an account on the first screen, and waits until the person is in. */
export async function signUp(page: Page, person: Person = ada): Promise<void> {
  await openSignUp(page)
  await fillIn(page, person)
  await page.getByRole('button', { name: 'Create account' }).click()
  await page.getByRole('button', { name: /^Zarvo account: / }).waitFor()
}

export async function openSignUp(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Create an account' }).click()
  await page.getByRole('heading', { name: 'Create your Zarvo account' }).waitFor()
}

export async function fillIn(page: Page, { email, password }: Person): Promise<void> {
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
}

/** Makes a Desk by the button over the list of Desks, and waits for its Overview. */
export async function makeDesk(page: Page, title: string): Promise<void> {
  await askForDesk(page, title)
  await page.getByRole('tab', { name: `${title} · Overview`, selected: true }).waitFor()
}

export async function askForDesk(page: Page, title: string): Promise<void> {
  await page.getByRole('button', { name: 'New Desk' }).first().click()
  const dialog = page.getByRole('dialog', { name: 'New Desk' })
  await dialog.getByLabel('Desk title').fill(title)
  await dialog.getByRole('button', { name: 'Create Desk' }).click()
}
