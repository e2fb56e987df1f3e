/** What people do in the application again and again. */
import type { Locator, Page } from 'playwright-core'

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

/** Opens a folder of the home folder in a tab. */
export async function openFolder(page: Page, name: string): Promise<Locator> {
  await page.getByRole('button', { name: 'Servers', exact: true }).click()
  const servers = page.locator('.environments-mainbar')
  await servers
    .getByRole('button', { name: /^This device/ })
    .first()
    .click()
  await page.getByRole('treeitem', { name: 'Home folder' }).click()
  await page.getByRole('treeitem', { name }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Open folder' }).click()
  const folder = page.getByRole('region', { name: `Folder ${name}` })
  await folder.waitFor()
  return folder
}

/** Installs a plugin that the application offers, turns it on, and leaves the settings open. */
export async function addOfferedPlugin(page: Page, name: string): Promise<Locator> {
  await page.getByRole('button', { name: 'Settings' }).click()
  const settings = page.getByRole('dialog', { name: 'Settings' })
  await settings.getByRole('button', { name: 'Community plugins' }).click()
  await settings.getByRole('button', { name: 'Browse', exact: true }).click()
  const offered = page.getByRole('dialog', { name: 'Community plugins' })
  await offered.getByRole('button', { name }).click()
  await offered.getByRole('button', { name: 'Install' }).click()
  await offered.getByRole('button', { name: 'Enable' }).click()
  await offered.getByText('Enabled').waitFor()
  await offered.getByRole('button', { name: 'Close' }).click()
  return settings
}
