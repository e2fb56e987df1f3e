// What a keystroke at the end of a document of 5,000 paragraphs costs, and of a file of 50,000 lines,
// against the bare frameworks with the same text; and in half a megabyte of Markdown against some
// kilobytes: `npm run bench typing`.
import type { CDPSession, Page } from 'playwright-core'
import { openBuiltPage } from './pages/open.ts'
import { median } from './shared/median.ts'

/** Milliseconds of script: what leaves a frame time to be drawn. */
const SCRIPT = { time: 16, times: 1.5 }
/** Milliseconds of all work, which has to fit between two letters of somebody who types fast. */
const ALL = { time: 33, times: 5 }
const KEYS = 60
/** What `pages/typing.ts` shows, by its address: the bare framework first. */
const TEXTS = [
  ['bare', 'document', 'shared'],
  ['bare source', 'source', 'shared source'],
] as const
/** The small file first. */
const FILES = [
  ['short Markdown', 'Markdown'],
  ['short Markdown source', 'Markdown source'],
] as const
type TypingPage = (typeof TEXTS | typeof FILES)[number][number]

interface Typist {
  page: Page
  session: CDPSession
  times: number[]
}

const { address, browser, close } = await openBuiltPage('typing')

const lastLine = (page: Page) =>
  page.locator('[contenteditable=true] > :is(p, .cm-line, .md-line)').last()

async function sitDown(kind: TypingPage): Promise<Typist> {
  const page = await browser.newPage()
  await page.goto(`${address}#${kind}`)
  await page.locator('[contenteditable=true]').click()
  await page.keyboard.press('Control+End')
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  return { page, session, times: [] }
}

/** What the page's scripts do, or all that its thread does: layout and painting too. */
type Work = 'ScriptDuration' | 'TaskDuration'

/** Seconds that the page has worked so far. */
async function workTime({ session }: Typist, work: Work): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === work)?.value ?? NaN
}

async function typeLetter(typist: Typist, work: Work): Promise<void> {
  const before = await workTime(typist, work)
  await typist.page.keyboard.press('x')
  // Everything that the keystroke puts off to the next frame counts too.
  await typist.page.evaluate(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  )
  typist.times.push(((await workTime(typist, work)) - before) * 1000)
}

async function compare(
  [bareKind, ...kinds]: readonly TypingPage[],
  work: Work,
  most: { time: number; times: number },
): Promise<void> {
  if (!bareKind) return
  const typists = new Map<TypingPage, Typist>()
  for (const kind of [bareKind, ...kinds]) typists.set(kind, await sitDown(kind))
  // By turns, so that whatever else the machine does slows all alike.
  for (let key = 0; key < KEYS; key += 1) {
    for (const typist of typists.values()) await typeLetter(typist, work)
  }
  for (const [kind, { page }] of typists) {
    const text = await lastLine(page).innerText()
    if (!text.endsWith('x'.repeat(KEYS))) throw new Error(`Letters were lost in the ${kind} page.`)
  }
  const bare = median(typists.get(bareKind)?.times ?? [])
  console.log(`a letter takes ${bare.toFixed(2)} ms of ${work} in the ${bareKind} page`)
  for (const [kind, { page, times }] of typists) {
    await page.close()
    if (kind === bareKind) continue
    const time = median(times)
    console.log(
      `${time.toFixed(2)} ms in a ${kind} page, ${(time / bare).toFixed(2)} times as much; ` +
        `at most ${most.time} ms and ${most.times} times`,
    )
    if (!(time <= most.time && time <= most.times * bare)) process.exitCode = 1
  }
}

try {
  for (const kinds of TEXTS) await compare(kinds, 'ScriptDuration', SCRIPT)
  for (const kinds of FILES) await compare(kinds, 'TaskDuration', ALL)
} finally {
  await close()
}
