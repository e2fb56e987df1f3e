/*
 * Drives the canvas in a browser with keys, pointer and wheel, and checks what was kept as well as
 * what is shown. Each test starts from openCanvas, which fills the store with a Desk, its notes
 * and one card for each, opens the canvas and hands back helpers bound to it. Changes are saved
 * while the test runs on, so results in the graph are mostly polled for, and saved is awaited
 * where the next step needs the page to be done with the last change.
 */
import { randomUUID } from 'node:crypto'
import { save } from '@zarvo/content-engine/testing'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import type { CanvasGraph } from '@zarvo/contracts/daemon/content/canvas'
import type { ContentCommand } from '@zarvo/contracts/daemon/content/operation'
import { accessibilityFindings } from '@zarvo/ui/gallery/browser'
import { expect, test } from 'vitest'
import {
  deskRow,
  mainWindow,
  openInterface,
  person,
  syncStatus,
} from '../../../../tests/interface.ts'

/** Whoever wrote it would like to lead the reader elsewhere. */
const DIAGRAM = `flowchart LR
  A[Sow] --> B[<img src="https://elsewhere.example/seen.png">Water]
  click A "https://elsewhere.example/" "Go"`

/** The window of someone who looks at a canvas with these notes side by side. */
async function openCanvas(...titles: string[]) {
  // The page is open before there is any content. What is saved below goes straight into the
  // store, which is why the page is reloaded afterwards.
  const { page, content } = await openInterface(() => ({ account: person, sync: syncStatus() }))
  const [desk, canvas] = [randomUUID(), randomUUID()]
  const { storeId } = content.store.identity
  save(content.store, [{ type: 'create-work', id: desk, title: 'Garden' }])
  // The ids are chosen here because the cards, which are saved later, have to name the notes they
  // show.
  const notes = titles.map((title) => ({ title, id: randomUUID(), cardId: randomUUID() }))
  save(content.store, [
    ...notes.map(({ id, title }): ContentCommand => {
      const item = { id, parentId: desk, title }
      // A dot in the title makes a file instead of a page: "Beans" becomes a page that says "About
      // Beans", "plan.mmd" a file with the diagram, and "plan.md" a file with the line about
      // March.
      if (!title.includes('.')) {
        return { ...item, type: 'create-page', document: contentDocument(`About ${title}`) }
      }
      const text = title.endsWith('.mmd') ? DIAGRAM : 'Sow the beans in March.'
      const base64 = Buffer.from(text).toString('base64')
      return { ...item, type: 'create-file', upload: { mediaType: 'text/plain', base64 } }
    }),
    { type: 'create-canvas', id: canvas, parentId: desk, title: 'Map', preset: 'blank' },
  ])
  // Cards are 300 wide and begin 400 apart, so the first covers 0 to 300, the second 400 to 700,
  // and 100 stay free between them. Later tests count on these places and on the height of 260.
  save(
    content.store,
    notes.map(({ id: resourceId, cardId }, index) => ({
      type: 'add-canvas-card' as const,
      id: canvas,
      card: {
        id: cardId,
        target: { storeId, resourceId },
        layout: { x: index * 400, y: 0, width: 300, height: 260 },
      },
    })),
  )
  await page.reload()
  await mainWindow(page).waitFor()
  await page.locator('#boot').waitFor({ state: 'detached' })
  await deskRow(page, 'Garden').click()
  await mainWindow(page).getByRole('treeitem', { name: 'Map' }).click()
  // Only pages have this text, so the first title must be one without a dot, or the wait would
  // never end.
  await page.getByText(`About ${titles[0]}`).waitFor()
  // Reads the canvas anew at each call, so that polling sees what has been stored and not what the
  // page shows.
  const graph = async (): Promise<CanvasGraph> => {
    const item = await content.bridge.request({
      method: 'read',
      reference: { storeId, resourceId: canvas },
    })
    return (item as unknown as { graph: CanvasGraph }).graph
  }
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  /** What the keys and the pointer change waits for no other change that is being saved. */
  const saved = () => page.locator('[aria-label="Canvas editor"]:not([aria-busy])').waitFor()
  return { page, content, graph, button, saved }
}

test('the keys move cards, connect them and take them away', async () => {
  const { page, content, graph, button, saved } = await openCanvas('Beans', 'Peas')
  expect(await accessibilityFindings(page)).toEqual([])

  await button('Move card Beans').focus()
  await page.keyboard.press('Enter')
  await page.getByText('1 card selected').waitFor()
  // The focus stays on the card while its place is saved, however long that takes.
  for (const x of [10, 20, 30]) {
    // The hold comes before the key press. Otherwise the change could be saved before the test has
    // seen the button disabled.
    const release = content.hold('apply')
    await page.keyboard.press('Shift+ArrowRight')
    if (x === 10)
      await page.getByRole('button', { name: 'Move card Beans', disabled: true }).waitFor()
    release()
    // One press moves the card by 10. The button isn't focused again between rounds, so if saving
    // took the focus away, the second press would leave x at 10 and not bring it to 20.
    await expect.poll(async () => (await graph()).cards[0]?.layout.x).toBe(x)
    await saved()
  }

  // The first Enter chooses where the connection begins, the second where it ends.
  await button('Connect Beans · Middle right').focus()
  await page.keyboard.press('Enter')
  await page.getByText('Choose another connection point').waitFor()
  await button('Connect Peas · Middle left').focus()
  await page.keyboard.press('Enter')
  await expect.poll(async () => (await graph()).connections.length).toBe(1)
  await saved()

  // What is selected last goes first, and notes stay where they are kept.
  await button('Connection').focus()
  await page.keyboard.press('Enter')
  expect(await accessibilityFindings(page)).toEqual([])
  await page.getByLabel('Canvas surface').focus()
  await page.keyboard.press('Delete')
  await expect.poll(async () => (await graph()).connections.length).toBe(0)
  await saved()
  await page.keyboard.press('Control+a')
  await page.keyboard.press('Delete')
  await expect.poll(async () => (await graph()).cards.length).toBe(0)
  // The canvas is empty by now, but the note that its card showed is still in the list.
  await mainWindow(page).getByRole('treeitem', { name: 'Peas' }).waitFor()
})

test('cards are caught, looked at alone and written on', async () => {
  const { page, graph, button } = await openCanvas('Beans', 'Peas')
  const surface = (await page.getByLabel('Canvas surface').boundingBox())!
  const beans = (await page.getByRole('article', { name: 'Beans' }).boundingBox())!
  // The drag begins on the bare surface beside the cards. Reaching into Beans catches one card,
  // and going on to the right edge catches Peas too.
  await page.mouse.move(surface.x + 20, surface.y + 90)
  await page.mouse.down()
  await page.mouse.move(beans.x + 30, beans.y + 30, { steps: 3 })
  await page.getByText('1 card selected').waitFor()
  await page.mouse.move(surface.x + surface.width - 20, beans.y + 30, { steps: 3 })
  await page.getByText('2 cards selected').waitFor()
  // Escape comes while the button is still down, so the release after it must not bring the
  // selection back.
  await page.keyboard.press('Escape')
  await page.mouse.up()
  await page.getByText('cards selected').waitFor({ state: 'hidden' })

  await button('Select card Beans').dblclick()
  await page.getByRole('article', { name: 'Peas' }).waitFor({ state: 'hidden' })
  await page.keyboard.press('Escape')
  await page.getByRole('article', { name: 'Peas' }).waitFor()

  // A key that deletes text deletes no card, and a wheel over the text leaves the camera alone.
  await button('Interact').click()
  const text = page.getByLabel('Edit Peas')
  await text.click()
  await page.keyboard.press('Control+a')
  await page.keyboard.press('Delete')
  await page.keyboard.type('Sown in March')
  // The pointer still rests on the text from the click, so the wheel turns over it. An equal box
  // afterwards means that the canvas was neither moved nor zoomed.
  const before = await text.boundingBox()
  await page.mouse.wheel(0, 200)
  await text.getByText('Sown in March').waitFor()
  expect(await text.boundingBox()).toEqual(before)
  expect((await graph()).cards).toHaveLength(2)
})

test('a card that was made small is opened by its menu, and its note in a tab', async () => {
  const { page, graph, button, saved } = await openCanvas('Beans')
  await button('Move card Beans').focus()
  await button('Compact card Beans').click()
  await expect.poll(async () => (await graph()).cards[0]?.compact).toBe(true)
  await saved()
  await button('Card options for Beans').click()
  await page.getByRole('menuitem', { name: 'Expand card' }).click()
  // After the menu has closed, the focus must be back on the card and not lost with the menu.
  await button('Move card Beans').and(page.locator(':focus')).waitFor()

  await button('Interact').click()
  await button('Save note').waitFor()
  await button('Open content').click()
  await page.getByRole('tab', { name: 'Beans', selected: true }).waitFor()
})

test('a diagram leads nowhere, and its nodes are moved and connected', async () => {
  // Beans comes first because openCanvas waits for a page's text, which makes the diagram the
  // second card, cards[1].
  const { page, graph, button, saved } = await openCanvas('Beans', 'plan.mmd')
  const diagram = page.getByRole('article', { name: 'plan.mmd' }).locator('svg.mermaid-flowchart')
  // Counting doesn't wait. Without this line an empty card would pass the next check before the
  // diagram is drawn.
  await diagram.getByText('Sow').waitFor()
  expect(await diagram.locator('a, image, img, script, foreignObject').count()).toBe(0)

  const sow = (await button('Diagram node Sow').boundingBox())!
  await page.mouse.move(sow.x + 20, sow.y + 10)
  await page.mouse.down()
  // The pointer goes 50 down and not sideways, so the node's x is expected to stay 0. The list
  // must hold this one node and no other.
  await page.mouse.move(sow.x + 20, sow.y + 60, { steps: 3 })
  await page.mouse.up()
  const positions = async () => (await graph()).cards[1]?.nodePositions
  await expect.poll(positions).toMatchObject([{ diagram: 'flowchart', id: 'A', x: 0 }])
  await saved()
  // The node that was just dragged is where the connection begins, so what is stored names node A
  // and not the whole card.
  await button('Connect content · Middle left').click()
  await button('Connect Beans · Middle right').click()
  await expect
    .poll(async () => (await graph()).connections[0]?.fromTarget)
    .toEqual({ kind: 'mermaid', target: { kind: 'node', diagram: 'flowchart', id: 'A' } })
})

test('a connection begins at words in a file and stays with them', async () => {
  const { page, graph, button } = await openCanvas('Beans', 'plan.md')
  // The double click selects a word, and the connection made next begins there. Its other end is
  // the card Beans as a whole, so it has no toTarget.
  await page.getByText('Sow the beans').filter({ visible: true }).first().dblclick()
  await button('Connect content · Middle left').click()
  await button('Connect Beans · Middle right').click()
  await expect.poll(async () => (await graph()).connections.length).toBe(1)
  const [connection] = (await graph()).connections
  expect(connection?.fromTarget).toMatchObject({ kind: 'markdown' })
  expect(connection).not.toHaveProperty('toTarget')
  // It starts inside the card and not at its side.
  const line = page.locator('.board-edge-line')
  // The second piece of the path is the x of its start. The file's card has its left side at 400,
  // so more than 401 lies within it. While there is no path yet, the value is NaN and the poll
  // goes on.
  await expect
    .poll(async () => Number((await line.getAttribute('d'))?.split(' ')[1]))
    .toBeGreaterThan(401)
})

test('a canvas takes what it adds from its own Desk, and puts it there, whichever is chosen', async () => {
  const { page, graph, button } = await openCanvas('Beans')
  // Another Desk is chosen now, while the canvas that is opened next belongs to Garden.
  await deskRow(page, 'General').click()
  await mainWindow(page).getByRole('treeitem', { name: 'Map' }).click()
  await button('Add card').click()
  await page.getByRole('menuitem', { name: 'Beans' }).click()
  // Beans had a card already, so one note may have two.
  await expect.poll(async () => (await graph()).cards.length).toBe(2)

  await button('Add card').click()
  await page.getByRole('menuitem', { name: 'Note', exact: true }).click()
  await expect.poll(async () => (await graph()).cards.length).toBe(3)
  const garden = mainWindow(page).getByRole('region', { name: 'Garden' }).getByRole('treeitem')
  // Beans, the canvas itself and the new note. The second card of Beans added nothing to the list.
  await expect.poll(() => garden.count()).toBe(3)
})

test('a note from the list becomes a card where it is dropped', async () => {
  const { page, graph } = await openCanvas('Beans')
  const card = (await page.getByRole('article', { name: 'Beans' }).boundingBox())!
  const row = (await mainWindow(page).getByRole('treeitem', { name: 'Beans' }).boundingBox())!
  await page.mouse.move(row.x + 60, row.y + 8)
  await page.mouse.down()
  await page.mouse.move(card.x - 90, card.y + 20, { steps: 4 })
  // The pointer ends on the lower left corner of the card, which is at 0 and 260 on the canvas.
  // The new card's upper left corner is expected there, give or take less than 3.
  await page.mouse.move(card.x, card.y + card.height, { steps: 4 })
  await page.getByText('Drop Beans to add a card').waitFor()
  await page.mouse.up()
  await expect.poll(async () => (await graph()).cards.length).toBe(2)
  const { x, y } = (await graph()).cards[1]!.layout
  expect(Math.abs(x)).toBeLessThan(3)
  expect(Math.abs(y - 260)).toBeLessThan(3)
})
