// What many content requests at once cost, against one: `npm run bench requests`.
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const AT_ONCE = 30
const BOUND = 8
const RUNS = 9

const home = mkdtempSync(join(tmpdir(), 'zarvo-requests-'))
const environment = { ...process.env, ZARVO_USER_DATA_DIR: home }

function request(): Promise<unknown> {
  const child = spawn(process.execPath, ['daemon/dist/daemon-cli.js', 'content'], {
    env: environment,
    stdio: ['pipe', 'ignore', 'inherit'],
  })
  child.stdin.end('{"method":"home"}')
  return new Promise((resolve) => child.once('exit', resolve))
}

async function milliseconds(count: number): Promise<number> {
  const begun = performance.now()
  await Promise.all(Array.from({ length: count }, request))
  return performance.now() - begun
}

const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? NaN

await request()
const one: number[] = []
const many: number[] = []
// By turns, so that whatever else the machine does slows both alike.
for (let run = 0; run < RUNS; run += 1) {
  one.push(await milliseconds(1))
  many.push(await milliseconds(AT_ONCE))
}
rmSync(home, { recursive: true, force: true })

const ratio = median(many) / median(one)
console.log(
  `one request ${median(one).toFixed(0)} ms, ${AT_ONCE} at once ${median(many).toFixed(0)} ms`,
)
console.log(`${ratio.toFixed(1)} times one; at most ${BOUND}`)
if (!(ratio <= BOUND)) process.exitCode = 1
