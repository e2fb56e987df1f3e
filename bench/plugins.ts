// What plugins cost: 18 that are on may hardly delay the moment at which the window can be used, since they
// start behind it, a request to the window and back is hardly noticed, and plugins that mean harm hold up no
// frame of the window.
import { performance } from 'node:perf_hooks'
import { setTimeout as delay } from 'node:timers/promises'
import { manifestOf } from '@zarvo/plugin-sdk/testing'
import { type App, startApp } from '../tests/app.ts'
import { askPluginStorage, putPlugin } from '../tests/plugin-storage.ts'
import { median } from './shared/median.ts'
import { DESK_ROW, fillWindow } from './window/full-window.ts'
import { installPlugins } from './window/installed-plugins.ts'

const PLUGINS = 18
const RUNS = 7
const DELAY = 300
const REQUEST = 2
const FRAME = 50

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

const OPENS_VIEW = "export default { activate: ({ views }) => views.open('page') }"
/** What each runs in its worker and in its view. Those that mean harm take all the time that they can get. */
const HARMLESS = { reader: [OPENS_VIEW, '<p>Read'] }
const HOSTILE = {
  loop: ['for (;;) {}', '<p>'],
  flood: ["for (;;) postMessage({ kind: 'log', message: 'a' })", '<p>'],
  heavy: [
    "export default { activate: ({ storage }) => setInterval(() => { for (let n = 0; n < 4; n++) storage.get('a'.repeat(6e4)).catch(() => {}) }, 20) }",
    '<p>',
  ],
  view: [OPENS_VIEW, '<script>for (;;) zarvo.postMessage(1)</script>'],
}

/** The longest time between two frames of the window within five seconds, in which these plugins start. */
async function worstFrame(app: App, plugins: Record<string, string[]>): Promise<number> {
  const bundles = Object.entries(plugins).map(([name, [script, page]]) => {
    const views = [{ id: 'page', title: name, html: 'page.html' }]
    const manifest = manifestOf({ id: `acme.${name}` }, { views })
    return { manifest, files: { 'main.js': script, 'page.html': page } }
  })
  for (const bundle of bundles) await putPlugin(app.page, bundle)
  const worst = await app.page.evaluate(async () => {
    // The window looks at what is installed when the person comes back to it.
    document.dispatchEvent(new Event('visibilitychange'))
    let longest = 0
    let last = performance.now()
    const end = last + 5000
    while (last < end) {
      const now = await new Promise<number>((resolve) => requestAnimationFrame(resolve))
      longest = Math.max(longest, now - last)
      last = now
    }
    return longest
  })
  for (const { manifest } of bundles)
    await askPluginStorage(app.page, { method: 'remove', id: manifest.id })
  return worst
}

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
const frames = { calm: 0, hostile: 0 }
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
    request = (await askPluginStorage(apps.with.page, asked)).value
  }
  await apps.with.quit()
  await apps.without.start()
  await apps.without.page.locator(DESK_ROW).first().waitFor()
  await delay(3000)
  // The first time counts for nothing: the window still loads what it needs for any plugin.
  for (let time = 0; time < 2; time++) {
    frames.calm = await worstFrame(apps.without, HARMLESS)
    frames.hostile = await worstFrame(apps.without, HOSTILE)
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
console.log(
  `the longest frame takes ${frames.hostile.toFixed(0)} ms beside plugins that mean harm, at most ${FRAME}, and ${frames.calm.toFixed(0)} ms beside one that means none`,
)
const isHeldUp = frames.hostile > Math.max(FRAME, 2 * frames.calm)
if (!(later <= DELAY && Number(request) < REQUEST) || isHeldUp) process.exitCode = 1
