// How long it takes from the launch to a window that can be used, for someone with 200 Desks, 20
// open tabs and 5 plugins that are on, against a blank window that the same runtime opens.
import { cpSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { performance } from 'node:perf_hooks'
import { startApp, type App } from '../tests/app.ts'
import { median } from './shared/median.ts'
import { DESK_ROW, fillWindow } from './window/full-window.ts'
import { installPlugins } from './window/installed-plugins.ts'

const BOUND = 2.5
const RUNS = 7

/** An application that is nothing but a blank window. */
function blankApplication(): string {
  const root = mkdtempSync(join(tmpdir(), 'zarvo-blank-'))
  const shell = join(root, 'client/dist/desktop')
  cpSync('client/dist/desktop/node_modules', join(shell, 'node_modules'), { recursive: true })
  symlinkSync(resolve('node_modules'), join(root, 'node_modules'))
  writeFileSync(join(shell, 'package.json'), '{"type":"module"}')
  writeFileSync(
    join(shell, 'main.js'),
    `import { app, BrowserWindow } from 'electron'
    app.setPath('userData', process.env.ZARVO_USER_DATA_DIR)
    app.whenReady().then(() => new BrowserWindow({ width: 1440, height: 940 }).loadURL('about:blank'))`,
  )
  return root
}

/** Starts the application anew on the data it has, and clicks as soon as something can be clicked. */
async function timeToClick(app: App, target: string): Promise<number> {
  await app.quit()
  const launched = performance.now()
  await app.start()
  await app.page.locator(target).first().click()
  return performance.now() - launched
}

const root = blankApplication()
const blank = await startApp({ root, page: 'blank' })
const zarvo = await startApp()
const times = { blank: [] as number[], zarvo: [] as number[] }
try {
  // The person is signed in, and the service there already, when the application starts again.
  await fillWindow(zarvo)
  await installPlugins(zarvo, 5)
  // By turns, so that whatever else the machine does slows both alike.
  for (let run = 0; run < RUNS; run += 1) {
    times.blank.push(await timeToClick(blank, 'html'))
    times.zarvo.push(await timeToClick(zarvo, DESK_ROW))
  }
} finally {
  await blank.close()
  await zarvo.close()
  rmSync(root, { recursive: true, force: true })
}

const ratio = median(times.zarvo) / median(times.blank)
console.log(
  `a blank window after ${median(times.blank).toFixed(0)} ms, Zarvo after ${median(times.zarvo).toFixed(0)} ms`,
)
console.log(`${ratio.toFixed(2)} times a blank window; at most ${BOUND}`)
if (!(ratio <= BOUND)) process.exitCode = 1
