/**
 * Runs the built application for a test, on a data folder of its own, and drives its main window
 * from outside. Build first: what runs is what lies in `client/dist` and `daemon/dist`.
 */
import { execFile, spawn, type ChildProcess } from 'node:child_process'
import { existsSync } from 'node:fs'
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { promisify } from 'node:util'
import { chromium, type Browser, type Page } from 'playwright-core'
import { eraseFolder } from './erase-folder.ts'

export interface AppOptions {
  /** The folder that holds the build; by default this repository. */
  root?: string
  /** Settings of the application beside the data folder. */
  environment?: NodeJS.ProcessEnv
  /** Words of the command line, such as a link to open. */
  words?: string[]
  /** The path of the main window's page. */
  page?: string
}

const START_PATIENCE = 50_000
const END_PATIENCE = 20_000

export async function startApp(options: AppOptions = {}): Promise<App> {
  const app = new App(await mkdtemp(join(tmpdir(), 'zarvo-test-')), options)
  try {
    await app.start()
  } catch (failure) {
    await app.close().catch(console.error)
    throw failure
  }
  return app
}

export class App {
  readonly dataFolder: string
  readonly #root: string
  readonly #environment: NodeJS.ProcessEnv
  readonly #words: string[]
  readonly #path: string
  #shell: ChildProcess | undefined
  #browser: Browser | undefined
  #page: Page | undefined
  /** What the shell has written since its last start. */
  log = ''

  constructor(dataFolder: string, options: AppOptions) {
    const { root = resolve('.'), environment, words = [], page = '/index.html' } = options
    this.dataFolder = dataFolder
    this.#root = root
    this.#words = words
    this.#path = page
    this.#environment = { ...process.env, ...environment, ZARVO_USER_DATA_DIR: dataFolder }
  }

  /**
   * The main window's page; another one after each restart. Expose no function to it: the runtime
   * has a binding of its own there, and the driver keeps only one of them alive.
   */
  get page(): Page {
    if (!this.#page) throw new Error('The application does not run.')
    return this.#page
  }

  async start(): Promise<void> {
    this.log = ''
    const portFile = join(this.dataFolder, 'chromium', 'application', 'DevToolsActivePort')
    await rm(portFile, { force: true })
    const main = join(this.#root, 'client/dist/desktop/main.js')
    const shell = spawn(process.execPath, [main, '--remote-debugging-port=0', ...this.#words], {
      cwd: this.#root,
      env: this.#environment,
    })
    this.#shell = shell
    for (const stream of [shell.stdout, shell.stderr]) {
      stream.setEncoding('utf8').on('data', (text: string) => (this.log += text))
    }

    const port = await this.#until(async () => {
      const text = await readFile(portFile, 'utf8').catch(() => '')
      return text.split('\n')[0]
    })
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
    this.#browser = browser
    this.#page = await this.#until(async () =>
      browser
        .contexts()
        .flatMap((context) => context.pages())
        .find((page) => new URL(page.url()).pathname === this.#path),
    )
    // Nobody watches, and drawing what moves takes a quarter of a processor without a display.
    await this.#page.emulateMedia({ reducedMotion: 'reduce' })
  }

  /** Ends the application as a person does, and starts it again on the same data. */
  async restart(): Promise<void> {
    await this.quit()
    await this.start()
  }

  /** Asks the application to end, as closing its window does; a page with drafts may refuse. */
  askToEnd(): void {
    this.#shell?.kill('SIGTERM')
  }

  async quit(): Promise<void> {
    const shell = this.#shell
    if (!shell) return
    const ended = new Promise((resolve) => shell.once('exit', resolve))
    if (shell.exitCode === null && shell.signalCode === null) {
      this.askToEnd()
      const inTime = await Promise.race([ended.then(() => true), delay(END_PATIENCE, false)])
      if (!inTime) {
        // Its browser would outlive it.
        const devtools = await this.#browser?.newBrowserCDPSession()
        await devtools?.send('Browser.close').catch(() => undefined)
        shell.kill('SIGKILL')
        this.#shell = undefined
        throw new Error(`The application did not end.\n${this.log}`)
      }
    }
    await this.#browser?.close()
    this.#shell = undefined
    this.#page = undefined
  }

  /** Ends the application and its service, and removes their data. */
  async close(): Promise<void> {
    try {
      await this.quit()
    } finally {
      await this.#stopService()
      await eraseFolder(this.dataFolder)
    }
  }

  /** The service outlives the application that started it. */
  async #stopService(): Promise<void> {
    if (!existsSync(join(this.dataFolder, 'service', 'host.json'))) return
    await promisify(execFile)(
      process.execPath,
      [join(this.#root, 'daemon/dist/daemon-cli.js'), 'stop'],
      { env: this.#environment },
    )
  }

  async #until<Found>(look: () => Promise<Found | undefined | ''>): Promise<Found> {
    const late = Date.now() + START_PATIENCE
    while (Date.now() < late && this.#shell?.exitCode === null) {
      const found = await look()
      if (found) return found
      await delay(20)
    }
    throw new Error(`The application did not start.\n${this.log}`)
  }
}
