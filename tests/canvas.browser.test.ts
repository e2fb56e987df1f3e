/** A canvas as people use it, in the running application, and as they find it again. */
import { afterAll, expect, it } from 'vitest'
import { startApp, type App } from './app.ts'
import { deskRow } from './interface.ts'
import { signUp } from './person.ts'

/**
 * Set inside the test, so it is still undefined when startApp fails, and the optional call in
 * afterAll then does nothing.
 */
let app: App | undefined
afterAll(() => app?.close())

it('keeps notes on a canvas as they were put, sized, connected and looked at', async () => {
  app = await startApp()
  let { page } = app
  await signUp(page)
  await page.getByLabel('Desk title').fill('Garden')
  await page.getByRole('button', { name: 'Create Desk' }).click()
  await deskRow(page, 'Garden').hover()
  await page.getByRole('button', { name: 'New in Garden' }).click()
  await page.getByRole('menuitem', { name: 'New canvas page' }).click()

  const card = (index: number) => page.getByRole('article', { name: 'Untitled' }).nth(index)
  // boundingBox gives null for a card that is not visible, so a card is waited for before it is
  // measured. A box is a snapshot in viewport pixels, hence the fresh reads after each drag and
  // scroll.
  const boxOf = async (index: number) => (await card(index).boundingBox())!
  /** Nothing moves while the last change is being saved. */
  const drag = async (x: number, y: number, byX: number, byY: number) => {
    await page.locator('[aria-label="Canvas editor"]:not([aria-busy])').waitFor()
    await page.mouse.move(x, y)
    await page.mouse.down()
    await page.mouse.move(x + byX / 2, y + byY / 2)
    await page.mouse.move(x + byX, y + byY)
    await page.mouse.up()
  }
  for (const index of [0, 1]) {
    await page.getByRole('button', { name: 'Add card' }).click()
    await page.getByRole('menuitem', { name: 'Note', exact: true }).click()
    await card(index).waitFor()
    await card(index).getByLabel('Edit Untitled').fill(`Bed ${index}`)
  }
  await page.getByRole('button', { name: 'Inspect' }).click()
  await page.getByLabel('Read Untitled').getByText('Bed 1').waitFor()
  await page.getByRole('button', { name: 'Fit' }).click()

  // A press on the text moves the card, its corner resizes it.
  const before = await boxOf(0)
  // With before.y at 100 the press is at 160 and the release at 210, and the card has to end at
  // 150, give or take half a pixel.
  await drag(before.x + 60, before.y + 60, 30, 50)
  await expect.poll(async () => (await boxOf(0)).y).toBeCloseTo(before.y + 50, 0)
  const moved = await boxOf(0)
  await drag(moved.x + moved.width - 6, moved.y + moved.height - 6, -40, -30)
  await expect.poll(async () => (await boxOf(0)).width).toBeCloseTo(moved.width - 40, 0)

  // From the one card's side to the other's.
  const [from, to] = [await boxOf(0), await boxOf(1)]
  // Nothing here relies on which card lies on the left: the drag runs from the middle of the left
  // one's right edge to the middle of the other's left edge.
  const [left, right] = from.x < to.x ? [from, to] : [to, from]
  const start = { x: left.x + left.width, y: left.y + left.height / 2 }
  await page.mouse.click(left.x + 60, left.y + 60)
  await drag(start.x, start.y, right.x - start.x, right.y + right.height / 2 - start.y)
  const connection = () => page.getByRole('button', { name: 'Connection', exact: true })
  await connection().waitFor()

  await page.mouse.move(600, 400)
  await page.mouse.wheel(0, 120)
  await expect.poll(async () => (await boxOf(0)).y).toBeCloseTo(from.y - 120, 0)
  const shown = [await boxOf(0), await boxOf(1)]
  await app.restart()
  // card, boxOf and connection read the variable page whenever they are called, so assigning it
  // here turns them all to the page of the restarted application.
  page = app.page
  await connection().waitFor()
  await page.getByText('Bed 0').waitFor()
  // These are places in the window, so they match only if the scroll position came back along with
  // the cards.
  for (const [index, { x, y, width }] of shown.entries()) {
    const box = await boxOf(index)
    expect([box.x, box.y, box.width].map(Math.round)).toEqual([x, y, width].map(Math.round))
  }
})
