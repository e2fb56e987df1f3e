// What it costs to open a diff of 20,000 lines and to scroll through it, against one that fits on a
// few screens: `npm run bench diff`.
import type { CDPSession } from 'playwright-core'
import { openBuiltPage } from './pages/open.ts'
import { median } from './shared/median.ts'

const SHORT = 200
const LONG = 20_000
/** How many times as much work the long one may be to open. */
const OPEN_BOUND = 2
/** Milliseconds of work that a frame has room for. */
const FRAME = 16
const RUNS = 15
const FRAMES = 100
/** What a quick wheel moves in a frame. */
const PIXELS = 200

const { address, browser, close } = await openBuiltPage('diff')
const page = await browser.newPage({ viewport: { width: 1200, height: 900 } })
await page.goto(address)
const session = await page.context().newCDPSession(page)
// The page's own time: what else the machine does at the moment is left out.
await session.send('Performance.enable', { timeDomain: 'threadTicks' })

/** The milliseconds that the page worked for something: scripts, styles, layout and drawing. */
async function work(task: () => Promise<unknown>): Promise<number> {
  const before = await taskTime(session)
  await task()
  return (await taskTime(session)) - before
}

async function taskTime(of: CDPSession): Promise<number> {
  const { metrics } = await of.send('Performance.getMetrics')
  return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN) * 1000
}

const open = (lines: number) => page.evaluate(`openDiff(${lines})`)
const scroll = () => page.evaluate(`scrollDiff(${FRAMES}, ${PIXELS})`)

try {
  const short: number[] = []
  const long: number[] = []
  const frames: number[] = []
  for (let run = 0; run < RUNS; run += 1) {
    short.push(await work(() => open(SHORT)))
    long.push(await work(() => open(LONG)))
    frames.push((await work(scroll)) / FRAMES)
  }
  const ratio = median(long) / median(short)
  console.log(
    `${SHORT} lines open in ${median(short).toFixed(0)} ms of work, ` +
      `${LONG} in ${median(long).toFixed(0)} ms`,
  )
  console.log(`${ratio.toFixed(2)} times as much; at most ${OPEN_BOUND}`)
  console.log(`a frame of scrolling takes ${median(frames).toFixed(1)} ms; at most ${FRAME}`)
  if (!(ratio <= OPEN_BOUND && median(frames) <= FRAME)) process.exitCode = 1
} finally {
  await close()
}
