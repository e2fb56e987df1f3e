// Starts the built application on what this machine offers: the desktop runtime, its stand-in on
// the system's Chromium, or the local web bridge and an ordinary browser.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'

const options = process.argv.slice(2).filter((word) => word !== '--browser')
const runtime = resolve('node_modules/electron')

const hasDisplay =
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

/** The desktop runtime's program, fetched once; nothing where it cannot be had. */
function desktopRuntime() {
  const named = join(runtime, 'path.txt')
  const { version } = JSON.parse(readFileSync(join(runtime, 'package.json'), 'utf8'))
  const tried = resolve('.cache', `no-desktop-runtime-${version}-${process.version}`)
  if (!existsSync(named) && !existsSync(tried)) {
    console.log('Fetching the desktop runtime…')
    const fetched = spawnSync(process.execPath, [join(runtime, 'install.js')], {
      stdio: 'ignore',
      timeout: 120_000,
    })
    if (fetched.status !== 0 || !existsSync(named)) {
      mkdirSync('.cache', { recursive: true })
      writeFileSync(tried, '')
      console.log('It cannot be had here, so Zarvo opens in the system’s Chromium.')
    }
  }
  return existsSync(named) ? join(runtime, 'dist', readFileSync(named, 'utf8')) : undefined
}

function command() {
  if (process.argv.includes('--browser') || !hasDisplay) {
    return [process.execPath, ['daemon/dist/daemon-cli.js', 'web', ...options]]
  }
  const program = desktopRuntime()
  return program
    ? [program, ['client/dist/desktop', ...options]]
    : [process.execPath, ['client/dist/desktop/main.js', ...options]]
}

// Zarvo tells people in a browser what to type when they come back.
const ZARVO_WEB_COMMAND = ['bin/start', ...process.argv.slice(2)].join(' ')
const child = spawn(...command(), {
  stdio: 'inherit',
  env: { ...process.env, ZARVO_WEB_COMMAND },
})
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal))
child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)))
