/** What going to another tab or Desk costs the window's thread. */
import { setTimeout as delay } from 'node:timers/promises'
import { startApp } from '../../tests/app.ts'
import { DESK_ROW, fillWindow, TABS } from './full-window.ts'

const PLACES = { tab: '[role=tab]', Desk: DESK_ROW }

/** Milliseconds of the thread's own time for each change, by what was changed. */
export async function switchingTimes(): Promise<Record<keyof typeof PLACES, number[]>> {
  const app = await startApp()
  try {
    await fillWindow(app)
    const { page } = app
    const session = await page.context().newCDPSession(page)
    // Time in which the thread itself ran, however busy the machine is.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' })
    const worked = async () => {
      const { metrics } = await session.send('Performance.getMetrics')
      return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN)
    }
    /** Runs a script, and waits until everything has been drawn. */
    async function cost(click: string): Promise<number> {
      const before = await worked()
      await page.evaluate(`
        ${click}
        new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 100)))`)
      return (await worked()) - before
    }

    const times = { tab: [] as number[], Desk: [] as number[] }
    await delay(2000)
    for (let turn = 0; turn < 2 * TABS; turn += 1) {
      for (const kind of ['tab', 'Desk'] as const) {
        const click = `document.querySelectorAll('${PLACES[kind]}')[${turn % TABS}].click()`
        // Without a click: what asking costs by itself.
        const idle = await cost('')
        times[kind].push((await cost(click)) - idle)
      }
    }
    return times
  } finally {
    await app.close()
  }
}
