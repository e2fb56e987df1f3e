/** Starts the system's Chromium as the windows of an application: no address bar, a profile of its own. */
import { accessSync, constants, mkdirSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium, type BrowserContext } from 'playwright-core'

const PROGRAMS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** The system's Chromium: the one that a setting names, else the first on the search path. */
export function chromiumPath(environment: NodeJS.ProcessEnv = process.env): string | undefined {
  return environment.ZARVO_CHROMIUM || onSearchPath(PROGRAMS, environment)
}

/** The first of some programs that is installed. */
export function onSearchPath(
  programs: string[],
  { PATH = '' }: NodeJS.ProcessEnv = process.env,
): string | undefined {
  return programs
    .flatMap((program) => PATH.split(delimiter).map((folder) => join(folder, program)))
    .find(isExecutable)
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

const isAdministrator = process.getuid?.() === 0
/** Whether a person can see the windows; without a display the browser runs out of sight. */
export const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

export interface FirstWindow {
  title: string
  width: number
  height: number
}

export async function startBrowser(
  profile: string,
  { title, width, height }: FirstWindow,
): Promise<BrowserContext> {
  const executablePath = chromiumPath()
  if (!executablePath) {
    return endWith('Zarvo needs Chromium. Install it, or name it in ZARVO_CHROMIUM.')
  }
  mkdirSync(profile, { recursive: true })
  const starting = chromium.launchPersistentContext(profile, {
    executablePath,
    headless: !hasDisplay,
    // Chromium refuses its sandbox to the system's administrator.
    chromiumSandbox: !isAdministrator,
    viewport: null,
    ignoreDefaultArgs: ['--enable-automation', 'about:blank'],
    args: [
      `--app=data:text/html,<title>${encodeURIComponent(title)}</title>`,
      `--window-size=${width},${height}`,
      // Keeps the browser from warning about the missing sandbox in every window.
      ...(isAdministrator ? ['--test-type'] : []),
      ...process.argv.filter((word) => word.startsWith('--remote-debugging-port=')),
    ],
    // The application ends the browser itself, after its windows have been asked.
    handleSIGINT: false,
    handleSIGTERM: false,
    handleSIGHUP: false,
  })
  return starting.catch((failure: Error) => {
    if (!failure.message.includes('ProcessSingleton')) throw failure
    return endWith('Zarvo runs already. Close it first, or name another data folder.')
  })
}

/** Without a browser there is no application; the person reads why in the terminal, and nothing else. */
function endWith(sentence: string): never {
  console.error(sentence)
  process.exit(1)
}
