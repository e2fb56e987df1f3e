// What a frame costs on a canvas of 500 cards and 300 connections while a card is dragged and while the
// camera pans and zooms: `npm run bench canvas`.
import { randomUUID } from 'node:crypto'
import type { ContentHome } from '@zarvo/content-domain/resources'
import type { ContentCommand, ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import { contentDocument } from '@zarvo/contracts/daemon/content/rich-document'
import { startApp } from '../tests/app.ts'
import { signUp } from '../tests/person.ts'
import { askContent } from '../tests/service.ts'
import { median } from './shared/median.ts'

const CARDS = 500
const CONNECTIONS = 300
const COLUMNS = 25
const BATCH = 100
const FRAMES = 90
/** Milliseconds of the page's thread: what leaves a frame time to be drawn. */
const FRAME = 16

/**
 * Started outside the `try`, since there is no app to close when the start itself fails.
 */
const app = await startApp()
try {
  const { page, dataFolder } = app
  await signUp(page)
  const { storeId } = await askContent<ContentHome>(dataFolder, { method: 'home' })
  /** One operation takes so many commands. */
  async function apply(commands: ContentCommand[]): Promise<void> {
    // The 500 cards go out as five operations, each awaited before the next, so commands arrive in
    // the order of the list.
    for (let made = 0; made < commands.length; made += BATCH) {
      const operation = {
        operationId: randomUUID(),
        storeId,
        revisions: {},
        commands: commands.slice(made, made + BATCH),
      }
      const { status } = await askContent<ContentOutcome>(dataFolder, {
        method: 'apply',
        operation,
      })
      if (status !== 'saved') throw new Error('The canvas could not be made.')
    }
  }
  // Ids are drawn here, so later commands can name a parent or a card without reading anything
  // back.
  const desk = randomUUID()
  const canvas = randomUUID()
  const text = contentDocument('Peas and beans climb the wall behind the shed.')
  const notes = Array.from({ length: CARDS }, (_, index) => ({
    id: randomUUID(),
    title: `Note ${index}`,
  }))
  // The order matters: pages name the work as their parent, cards name the pages, and connections
  // name the cards.
  await apply([{ type: 'create-work', id: desk, title: 'Garden' }])
  await apply(
    notes.map(({ id, title }) => ({
      type: 'create-page',
      id,
      parentId: desk,
      title,
      document: text,
    })),
  )
  // Neither in rows nor in columns: every edge is a line that ways may follow.
  const cards = notes.map(({ id }, index) => ({
    id: randomUUID(),
    target: { storeId, resourceId: id },
    layout: {
      x: (index % COLUMNS) * 480 + ((index * 7919) % 97),
      y: Math.floor(index / COLUMNS) * 420 + ((index * 104_729) % 89),
      width: 300 + ((index * 31) % 40),
      height: 260 + ((index * 17) % 40),
    },
  }))
  // Card 0 leads to 1, card 1 to 26 and card 2 to 29: the next card, the one a row below, and the
  // one a row below and two further on.
  const links = Array.from({ length: CONNECTIONS }, (_, index) => ({
    id: randomUUID(),
    from: cards[index]!.id,
    to: cards[(index + [1, COLUMNS, COLUMNS + 2][index % 3]!) % CARDS]!.id,
    label: '',
  }))
  await apply([
    { type: 'create-canvas', id: canvas, parentId: desk, title: 'Map', preset: 'blank' },
  ])
  await apply(cards.map((card) => ({ type: 'add-canvas-card', id: canvas, card })))
  await apply(
    links.map((connection) => ({ type: 'add-canvas-connection', id: canvas, connection })),
  )

  await page.getByRole('button', { name: 'Garden', exact: true }).click()
  // Both times printed below count from just before the click.
  const opened = performance.now()
  await page.getByRole('treeitem', { name: 'Map', exact: true }).click()
  await page.locator('.board-card').first().waitFor()
  console.log(`the canvas is there after ${Math.round(performance.now() - opened)} ms`)
  // The count is handed over as an argument, because the function runs in the page and cannot see
  // this module's constants.
  await page.waitForFunction(
    (count) => document.querySelectorAll('.board-edge').length === count,
    CONNECTIONS,
  )
  console.log(`all its lines after ${Math.round(performance.now() - opened)} ms`)

  const session = await page.context().newCDPSession(page)
  // `threadTicks` counts the time that the thread is at work, so waiting for a frame adds nothing.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  // A running total in seconds, turned into milliseconds; callers subtract two readings. A missing
  // metric gives NaN.
  const worked = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN)
  }
  const nextFrame = () =>
    page.evaluate(() => new Promise((resolve) => void requestAnimationFrame(resolve)))
  /** The thread's work from one frame to the next. */
  async function frames(step: (turn: number) => unknown): Promise<number> {
    const times: number[] = []
    // Each reading ends one turn and begins the next, so no work between turns is lost.
    let before = await worked()
    for (let turn = 0; turn < FRAMES; turn += 1) {
      await step(turn)
      await nextFrame()
      const now = await worked()
      times.push(now - before)
      before = now
    }
    return median(times)
  }
  async function measure(name: string, step: (turn: number) => Promise<unknown>): Promise<void> {
    // Without a step: what asking costs by itself.
    const idle = await frames(() => {})
    // If a turn takes 9 ms with the step and 2 ms without, 7 ms are reported.
    const time = (await frames(step)) - idle
    console.log(`${name} takes ${time.toFixed(1)} ms a frame; at most ${FRAME}`)
    // Negated so that NaN fails too. Setting the exit code, not exiting, lets the other
    // measurements and the closing go on.
    if (!(time <= FRAME)) process.exitCode = 1
  }

  const stage = (await page.getByLabel('Canvas surface').boundingBox())!
  const middle = { x: stage.x + stage.width / 2, y: stage.y + stage.height / 2 }
  await page.mouse.move(middle.x, middle.y)
  // With Control held the wheel zooms, as in the last measurement. The `.card-cover` awaited next
  // is what the drag takes hold of.
  await page.keyboard.down('Control')
  for (let turn = 0; turn < 6; turn += 1) await page.mouse.wheel(0, -40)
  await page.keyboard.up('Control')
  await page.locator('.card-cover').first().waitFor()
  await page.waitForTimeout(1500)

  // Fifteen turns one way and fifteen back: 90 turns end where they began sideways, but 720 pixels
  // further along vertically.
  await measure('panning', (turn) => page.mouse.wheel(turn % 30 < 15 ? 12 : -12, 8))
  await page.waitForTimeout(500)
  // Looked up only now, since panning has moved the cards.
  const cover = await page.evaluate(({ x, y }) => {
    const boxes = [...document.querySelectorAll('.card-cover')].map((element) =>
      element.getBoundingClientRect(),
    )
    // Measured from 20 pixels inside the corner, the very point that is pressed afterwards.
    const away = (box: DOMRect) => Math.hypot(box.x + 20 - x, box.y + 20 - y)
    const [nearest] = boxes.toSorted((a, b) => away(a) - away(b))
    return { x: nearest!.x + 20, y: nearest!.y + 20 }
  }, middle)
  await page.mouse.move(cover.x, cover.y)
  await page.mouse.down()
  // Positions count from where the card was seized: sideways up to 178 pixels, vertically up to
  // 117 before jumping back every 40 turns. The button is already down during the idle frames, so
  // holding the card is subtracted too.
  await measure('dragging a card', (turn) =>
    page.mouse.move(cover.x + turn * 2, cover.y + (turn % 40) * 3),
  )
  await page.mouse.up()
  // Gives work that the drop leaves behind time to end before the next idle frames are measured.
  await page.waitForTimeout(500)
  await page.keyboard.down('Control')
  // The direction turns every 20 frames, which keeps the zoom within a narrow range: the wheel
  // never gets more than 240 from its start.
  await measure('zooming', (turn) => page.mouse.wheel(0, turn % 40 < 20 ? 12 : -12))
  await page.keyboard.up('Control')
} finally {
  await app.close()
}
