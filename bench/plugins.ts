// What plugins cost: 18 that are on may hardly delay the moment at which the window can be used, since they
// start behind it, and a request to the window and back is hardly noticed.
import { performance } from 'node:perf_hooks'
import { setTimeout as delay } from 'node:timers/promises'
import { type App, startApp } from '../tests/app.ts'
import { DESK_ROW, fillWindow } from './window/full-window.ts'
import { askPluginStorage, installPlugins } from './window/installed-plugins.ts'

const PLUGINS = 18
const RUNS = 7
const DELAY = 300
const REQUEST = 2

const TIMES_REQUESTS = `export default {
  async activate({ storage }) {
    await new Promise((resolve) => setTimeout(resolve, 3000))
    const times = []
    for (let turn = 0; turn < 200; turn++) {
      const start = performance.now()
      await storage.get('a')
      times.push(performance.now() - start)
    }
    await storage.set('median', times.sort((a, b) => a - b)[100])
  },
}`

const median = (times: number[]) =>
  times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? NaN

/** Starts the application anew on what it has, and clicks as soon as something can be clicked. */
async function timeToClick(app: App): Promise<number> {
  await app.quit()
  const launched = performance.now()
  await app.start()
  await app.page.locator(DESK_ROW).first().click()
  return performance.now() - launched
}

const apps = { without: await startApp(), with: await startApp() }
const times = { without: [] as number[], with: [] as number[] }
let request: unknown
try {
  await fillWindow(apps.without)
  await fillWindow(apps.with)
  await installPlugins(apps.with, PLUGINS, TIMES_REQUESTS)
  // By turns, so that whatever else the machine does slows both alike.
  for (let run = 0; run < RUNS; run++) {
    times.without.push(await timeToClick(apps.without))
    await apps.without.quit()
    times.with.push(await timeToClick(apps.with))
    await apps.with.quit()
  }
  await apps.with.start()
  while (request === undefined || request === null) {
    await delay(500)
    const asked = { method: 'get', owner: 'acme.p0', key: 'median' } as const
    request = (await askPluginStorage(apps.with, asked)).value
  }
} finally {
  await apps.without.close()
  await apps.with.close()
}

const later = median(times.with) - median(times.without)
console.log(
  `usable after ${median(times.without).toFixed(0)} ms, with ${PLUGINS} plugins after ${median(times.with).toFixed(0)} ms: ${later.toFixed(0)} ms later, at most ${DELAY}`,
)
console.log(`a request and its answer take ${Number(request).toFixed(2)} ms, at most ${REQUEST}`)
if (!(later <= DELAY && Number(request) < REQUEST)) process.exitCode = 1
