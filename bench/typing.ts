// What a keystroke at the end of a document of 5,000 paragraphs costs, and of a file of 50,000 lines,
// against the bare frameworks with the same text: `npm run bench typing`.
import type { CDPSession, Page } from 'playwright-core'
import { openBuiltPage } from './pages/open.ts'
import { median } from './shared/median.ts'

/** Milliseconds of script: what leaves a frame time to be drawn. */
const FRAME = 16
const BOUND = 1.5
const KEYS = 60
/** What `pages/typing.ts` shows, by its address: the bare framework first. */
const TEXTS = [
  ['bare', 'document', 'shared'],
  ['bare source', 'source', 'shared source'],
] as const
type TypingPage = (typeof TEXTS)[number][number]

interface Typist {
  page: Page
  session: CDPSession
  times: number[]
}

const { address, browser, close } = await openBuiltPage('typing')

const lastLine = (page: Page) => page.locator('[contenteditable] > :is(p, .cm-line)').last()

async function sitDown(kind: TypingPage): Promise<Typist> {
  const page = await browser.newPage()
  await page.goto(`${address}#${kind}`)
  await page.locator('[contenteditable]').click()
  await page.keyboard.press('Control+End')
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  return { page, session, times: [] }
}

/** Seconds that the page's scripts have run so far. */
async function scriptTime({ session }: Typist): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? NaN
}

async function typeLetter(typist: Typist): Promise<void> {
  const before = await scriptTime(typist)
  await typist.page.keyboard.press('x')
  // Everything that the keystroke puts off to the next frame counts too.
  await typist.page.evaluate(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  )
  typist.times.push(((await scriptTime(typist)) - before) * 1000)
}

async function compare([bareKind, ...kinds]: (typeof TEXTS)[number]): Promise<void> {
  const typists = new Map<TypingPage, Typist>()
  for (const kind of [bareKind, ...kinds]) typists.set(kind, await sitDown(kind))
  // By turns, so that whatever else the machine does slows all alike.
  for (let key = 0; key < KEYS; key += 1) {
    for (const typist of typists.values()) await typeLetter(typist)
  }
  for (const [kind, { page }] of typists) {
    const text = await lastLine(page).innerText()
    if (!text.endsWith('x'.repeat(KEYS))) throw new Error(`Letters were lost in the ${kind} page.`)
  }
  const bare = median(typists.get(bareKind)?.times ?? [])
  console.log(`a letter takes ${bare.toFixed(2)} ms of script in the ${bareKind} page`)
  for (const [kind, { page, times }] of typists) {
    await page.close()
    if (kind === bareKind) continue
    const time = median(times)
    console.log(
      `${time.toFixed(2)} ms in a ${kind} page, ${(time / bare).toFixed(2)} times as much; ` +
        `at most ${FRAME} ms and ${BOUND} times`,
    )
    if (!(time <= FRAME && time <= BOUND * bare)) process.exitCode = 1
  }
}

try {
  for (const kinds of TEXTS) await compare(kinds)
} finally {
  await close()
}
