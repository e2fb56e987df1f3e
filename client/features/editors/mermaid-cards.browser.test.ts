/*
 * Drives the gallery's Mermaid cards in a real page with mouse, keys and buttons, and checks what
 * the card draws and reports. Each test opens a page of its own and waits for a node before it
 * acts. Reported positions, anchors and log entries are read as JSON from elements beside the
 * card, mostly by polling, because they change some time after the input.
 */
import { accessibilityFindings, openGroup } from '@zarvo/ui/gallery/browser'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

const card = (page: Page) => page.locator('[data-card-id=arranged]')
const node = (page: Page, id: string) => card(page).locator(`[data-mermaid-node="${id}"]`)
/**
 * An element without text reads as null, so a poll can run before anything was reported.
 */
const read = async (page: Page, what: string) =>
  JSON.parse((await page.getByTestId(what).textContent()) || 'null')
/**
 * Clicks from within the page, which leaves both the mouse and the keyboard focus where they are.
 * The key test needs that: its next arrow key must still reach the node.
 */
const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).evaluate((it) => (it as HTMLElement).click())

/**
 * Takes the node 6 pixels below the middle of its top edge and moves in three steps, so that the
 * page sees moves between press and release.
 */
async function drag(page: Page, id: string, by: { x: number; y: number }) {
  const box = (await node(page, id).boundingBox())!
  const x = box.x + box.width / 2
  const y = box.y + 6
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x + by.x, y + by.y, { steps: 3 })
  await page.mouse.up()
}

test('nodes are moved by hand, and lines, groups and the picture follow', async () => {
  const page = await openGroup('mermaid-cards', { height: 800 })
  await node(page, 'sow').waitFor()
  const picture = card(page).locator('svg.mermaid-flowchart')
  const line = card(page).locator('[data-id^=L_water_hose] path').first()
  const path = await line.getAttribute('d')
  const width = (await picture.boundingBox())!.width

  // Two pixels are too few to count as a move: nothing is saved.
  await drag(page, 'hose', { x: 2, y: 0 })
  expect(await read(page, 'positions')).toEqual([])
  await drag(page, 'hose', { x: 150, y: 0 })
  await expect.poll(() => read(page, 'positions')).toMatchObject([{ id: 'hose', y: 0 }])
  expect(await line.getAttribute('d')).not.toBe(path)
  expect((await picture.boundingBox())!.width).toBeGreaterThan(width)
  // The group's frame has grown with its node: its right edge still lies beyond the node's.
  const shed = (await card(page).locator('.cluster rect').boundingBox())!
  const hose = (await node(page, 'hose').boundingBox())!
  expect(shed.x + shed.width).toBeGreaterThan(hose.x + hose.width)

  await press(page, 'Reset the layout')
  await expect.poll(() => line.getAttribute('d')).toBe(path)
})

test('keys choose a node, move it and name a point; nothing else on the card goes', async () => {
  const page = await openGroup('mermaid-cards', { height: 800 })
  await node(page, 'sow').waitFor()
  expect(await accessibilityFindings(page)).toEqual([])
  await node(page, 'sow').focus()
  await page.keyboard.press('Shift+ArrowDown')
  await expect
    .poll(() => read(page, 'positions'))
    .toEqual([{ diagram: 'flowchart', id: 'sow', x: 0, y: 10 }])
  // Neither Delete nor an arrow key after "Refuse" may change anything, so y stays at the 10 that
  // Shift+ArrowDown gave.
  await page.keyboard.press('Delete')
  await press(page, 'Refuse')
  await page.keyboard.press('ArrowDown')
  await expect.poll(() => read(page, 'positions')).toMatchObject([{ y: 10 }])

  await page.keyboard.press('Enter')
  const name = page.getByRole('textbox', { name: 'Connection point name' })
  await name.waitFor()
  expect(await name.inputValue()).toBe('Sow the beans')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => read(page, 'log'))
    .toEqual(expect.arrayContaining(['select sow', 'point Sow the beans sow']))
})

test('ends of connections follow their nodes, as far as a diagram has any', async () => {
  const page = await openGroup('mermaid-cards', { height: 800 })
  const place = async () => (await read(page, 'anchors'))?.[0]
  await expect.poll(place).toMatchObject({ marker: 'hose', status: 'resolved' })
  const { rect } = await place()
  await drag(page, 'hose', { x: 60, y: 20 })
  // Of the 60 pixels dragged, more than 40 must show in the reported place.
  await expect.poll(async () => (await place()).rect.x).toBeGreaterThan(rect.x + 40)

  await press(page, 'Classes')
  await node(page, 'Plant').waitFor()
  // The anchor names a node of the flowchart, which the class diagram lacks. It is still reported,
  // but without a place.
  await expect.poll(place).toEqual({ marker: 'hose', status: 'not currently found' })
  await drag(page, 'Plant', { x: 0, y: 60 })
  // One position for each diagram: the one for "hose" is kept while the class diagram shows.
  await expect.poll(() => read(page, 'positions')).toHaveLength(2)

  await press(page, 'Sequence')
  await card(page).getByText('The beans are dry').waitFor()
  await press(page, 'Choose a node')
  await card(page).getByText('Node selection supports flowcharts').waitFor()
})
