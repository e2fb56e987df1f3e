/*
 * Drives the account settings, the sign-out question and the sync entry of the status bar in a
 * browser page, against a service played by a function. The tests keep the account and the sync
 * status in variables that this function reads when it is asked, so assigning one changes later
 * answers; announce makes the page take up a change it did not ask for. What the page sent is then
 * looked up in asked.
 */
import type { AccountProfile, SyncAttention } from '@zarvo/contracts/daemon/account'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openInterface, person, syncStatus, type Answering } from '../../../../tests/interface.ts'

async function openSettings(answer: Answering) {
  const window = await openInterface(answer)
  await window.page.getByRole('button', { name: /^Zarvo account: / }).click()
  await window.page.getByRole('menuitem', { name: 'Manage account…' }).click()
  return window
}

/** A picture three times as wide as high: red, green and blue. */
const stripes = (page: Page) =>
  page.evaluate<string>(`(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 300 })
    const context = canvas.getContext('2d')
    for (const [place, color] of ['#f00', '#0f0', '#00f'].entries()) {
      context.fillStyle = color
      context.fillRect(place * 300, 0, 300, 300)
    }
    return canvas.toDataURL('image/png').split(',')[1]
  })()`)

test('a picture is cut to its centre, and a name saved as it should read', async () => {
  let account: AccountProfile = person
  const { page, asked } = await openSettings((command) => {
    if (command.type === 'set-picture') {
      // The picture comes back inside the account, so the image measured below is what the page
      // cut and sent, not the file that was chosen.
      account = { ...account, picture: `data:image/webp;base64,${command.picture}` }
    }
    if (command.type === 'update-profile') account = { ...account, name: 'Countess Ada' }
    return { account, ...(command.type === 'sync' && { sync: syncStatus() }) }
  })
  const chooser = page.getByRole('dialog').locator('input[type=file]')
  const choose = (text: string) =>
    chooser.setInputFiles({
      name: 'me.png',
      mimeType: 'image/png',
      buffer: Buffer.from(text, 'base64'),
    })
  await choose('bm90IGEgcGljdHVyZQ==')
  await page.getByText('Zarvo cannot read that file as a picture.').waitFor()
  await choose(await stripes(page))
  const picture = page.getByRole('img', { name: "Ada Lovelace's picture" }).locator('img')
  // Of the 900 by 300 stripes, the centred square runs from x = 300 to 600 and is green. A corner
  // pixel tells a cut from a squeeze: had the whole width been scaled into 256 by 256, the left
  // corner would be red.
  const corner = await picture.evaluate(async (image: HTMLImageElement) => {
    // naturalWidth is 0 until the image has loaded, so decoding comes before measuring.
    await image.decode()
    const { naturalWidth: width, naturalHeight: height } = image
    const context = Object.assign(document.createElement('canvas'), { width, height }).getContext(
      '2d',
    )
    context?.drawImage(image, 0, 0)
    const [red = 0, green = 0, blue = 0] = context?.getImageData(2, 2, 1, 1).data ?? []
    return { width, height, isGreen: green > 200 && red < 60 && blue < 60 }
  })
  expect(corner).toEqual({ width: 256, height: 256, isGreen: true })

  const name = page.getByLabel('Name', { exact: true })
  const save = page.getByRole('button', { name: 'Save' })
  // Trimmed and with its inner spaces joined, this is the name the account already has, so there
  // is nothing to save.
  await name.fill('  Ada   Lovelace ')
  expect(await save.isDisabled()).toBe(true)
  await name.fill('Countess Ada')
  await name.press('Enter')
  await page.getByRole('img', { name: "Countess Ada's picture" }).waitFor()
  expect(asked).toContainEqual({ type: 'update-profile', name: 'Countess Ada' })
})

test('signing out with changes that wait, in workspaces too, asks first', async () => {
  let account: AccountProfile | undefined = person
  // One change waits here, one in a workspace, and one there needs attention: 1 + 1 + 1 makes the
  // 3 that the question names.
  const sync = syncStatus({ pending: 1, workspaces: [{ pending: 1, attention: 1 }] })
  const { page } = await openSettings((command) => {
    if (command.type === 'sign-out') {
      // The account goes away only with discardUnsent, so the sign-in heading at the end shows
      // that the confirmed question sent it.
      if (!command.discardUnsent) throw new Error('Changes wait for the cloud.')
      account = undefined
    }
    return { account, ...(command.type === 'sync' && { sync }) }
  })
  const signOut = page.getByRole('button', { name: 'Sign out', exact: true })
  const question = page.getByRole('dialog', { name: 'Sign out anyway?' })
  await signOut.click()
  await question.getByText(/^3 changes made on this computer have not reached/).waitFor()
  await question.getByRole('button', { name: 'Cancel' }).click()
  await signOut.click()
  await question.getByRole('button', { name: 'Sign out anyway' }).click()
  await page.getByRole('heading', { name: 'Sign in to Zarvo' }).waitFor()
})

test('the status bar names what needs the person, and acts on the very item that was chosen', async () => {
  const item = (id: string): SyncAttention => {
    return { id, commitId: `${id}-1`, title: id, problem: 'invalid', from: 'this-device' }
  }
  let sync = syncStatus({ state: 'needs-attention', attention: ['Tea', 'Rice', 'Salt'].map(item) })
  const { page, asked, announce } = await openInterface(({ type }) => {
    return { account: person, ...(type === 'sync' && { sync }) }
  })
  await page.getByRole('button', { name: 'Sync: 3 items need attention' }).click()
  await page.getByRole('menuitem', { name: /^Rice/ }).click({ button: 'right' })
  // Rice moves from second place to first while its menu is open, and an action bound to the place
  // would now hit Salt. The click therefore waits until Tea has left the list.
  sync = { ...sync, attention: ['Rice', 'Salt'].map(item) }
  await announce('sync')
  await page.getByRole('menuitem', { name: /^Tea/ }).waitFor({ state: 'detached' })
  await page.getByRole('menuitem', { name: 'Discard my change' }).click()
  // The answer still lists Rice with commit Rice-1, so the attempt changed nothing and the page
  // says so.
  await page.getByText('It still doesn’t fit.').waitFor()
  const resolved = { type: 'resolve-attention', id: 'Rice', commitId: 'Rice-1', action: 'keep' }
  expect(asked).toContainEqual({ type: 'sync', sync: resolved })

  // 500 listed items and pendingCut make the label 500+; the menu shows 8 of them and counts the
  // rest as 492+.
  const waiting = Array.from({ length: 500 }, (_, index) => ({ id: `${index}`, title: `${index}` }))
  sync = syncStatus({ state: 'offline', pendingResources: waiting, pendingCut: true })
  await announce('sync')
  await page.getByRole('button', { name: 'Sync: Offline · 500+ items waiting' }).click()
  await page.getByRole('menuitem', { name: '492+ more items' }).waitFor()
})
