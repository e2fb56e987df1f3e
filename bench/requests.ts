// What a content request costs as a process, alone and among many, and what it costs a browser:
// `npm run bench requests`.
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const AT_ONCE = 30
/** How many times one request they may take together. */
const CROWD_BOUND = 8
/** The share of a process's time that the same request may take through the bridge. */
const BRIDGE_BOUND = 0.1
const RUNS = 9

const home = mkdtempSync(join(tmpdir(), 'zarvo-requests-'))
const environment = { ...process.env, ZARVO_USER_DATA_DIR: home }
const HOME_REQUEST = '{"method":"home"}'

function launch(words: string[], input: string): Promise<unknown> {
  const child = spawn(process.execPath, words, {
    env: environment,
    stdio: ['pipe', 'ignore', 'inherit'],
  })
  child.stdin.end(input)
  return new Promise((resolve) => child.once('exit', resolve))
}

const request = () => launch(['daemon/dist/daemon-cli.js', 'content'], HOME_REQUEST)
const emptyProcess = () => launch(['--eval', '0'], '')

async function milliseconds(work: () => Promise<unknown>): Promise<number> {
  const begun = performance.now()
  await work()
  return performance.now() - begun
}

const many = (work: () => Promise<unknown>) => () =>
  Promise.all(Array.from({ length: AT_ONCE }, work))
const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? NaN

/** Lets a browser in, and gives what its page does for one request. */
async function pageRequest(link: string): Promise<() => Promise<unknown>> {
  const { origin } = new URL(link)
  const welcome = await fetch(link, { redirect: 'manual' })
  const [cookie = ''] = welcome.headers.getSetCookie()
  const page = await fetch(origin, { headers: { cookie: cookie.split(';')[0] ?? '' } })
  const [, token = ''] = /zarvo-bridge-token" content="(\w+)"/.exec(await page.text()) ?? []
  return async () => {
    const answer = await fetch(`${origin}/__zarvo/content`, {
      method: 'POST',
      headers: { origin, 'x-zarvo-token': token },
      body: HOME_REQUEST,
    })
    if (!answer.ok) throw new Error(`The bridge answered ${answer.status}.`)
    return answer.json()
  }
}

const bridge = spawn(process.execPath, ['daemon/dist/daemon-cli.js', 'web'], { env: environment })
try {
  const printed = await new Promise((resolve) => bridge.stdout.once('data', resolve))
  const [link = ''] = /http\S+/.exec(String(printed)) ?? []
  const throughBridge = await pageRequest(link)
  await Promise.all([request(), throughBridge()])

  const alone: number[] = []
  const crowd: number[] = []
  const browser: number[] = []
  const emptyAlone: number[] = []
  const emptyCrowd: number[] = []
  // By turns, so that whatever else the machine does slows all alike.
  for (let run = 0; run < RUNS; run += 1) {
    alone.push(await milliseconds(request))
    crowd.push(await milliseconds(many(request)))
    browser.push(await milliseconds(throughBridge))
    emptyAlone.push(await milliseconds(emptyProcess))
    emptyCrowd.push(await milliseconds(many(emptyProcess)))
  }

  const times = [alone, crowd, browser].map((each) => median(each).toFixed(1))
  console.log(
    `one request ${times[0]} ms, ${AT_ONCE} at once ${times[1]} ms, from a browser ${times[2]} ms`,
  )
  const together = median(crowd) / median(alone)
  const emptyTogether = median(emptyCrowd) / median(emptyAlone)
  const share = median(browser) / median(alone)
  console.log(`at once ${together.toFixed(1)} times one; at most ${CROWD_BOUND}`)
  // Tells a machine that is slow at starting processes from requests that wait for each other.
  console.log(`empty processes take ${emptyTogether.toFixed(1)} times one here`)
  console.log(`from a browser ${share.toFixed(3)} of one; at most ${BRIDGE_BOUND}`)
  if (!(together <= CROWD_BOUND && share <= BRIDGE_BOUND)) process.exitCode = 1
} finally {
  bridge.kill()
  rmSync(home, { recursive: true, force: true, maxRetries: 5 })
}
