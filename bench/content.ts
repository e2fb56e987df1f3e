// What a content request costs as a process, against the least that any process costs:
// `npm run bench content`.
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const BOUND = 2
const RUNS = 31

const home = mkdtempSync(join(tmpdir(), 'zarvo-content-'))
const environment = { ...process.env, ZARVO_USER_DATA_DIR: home }

async function milliseconds(words: string[]): Promise<number> {
  const begun = performance.now()
  const child = spawn(process.execPath, words, {
    env: environment,
    stdio: ['pipe', 'ignore', 'inherit'],
  })
  child.stdin.end('{"method":"home"}')
  await new Promise((resolve) => child.once('exit', resolve))
  return performance.now() - begun
}

const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1] ?? NaN

const empty: number[] = []
const content: number[] = []
// By turns, so that whatever else the machine does slows both alike.
for (let run = 0; run < RUNS; run += 1) {
  empty.push(await milliseconds(['--eval', '0']))
  content.push(await milliseconds(['daemon/dist/daemon-cli.js', 'content']))
}
rmSync(home, { recursive: true, force: true })

const ratio = median(content) / median(empty)
console.log(
  `an empty process ${median(empty).toFixed(0)} ms, a request ${median(content).toFixed(0)} ms`,
)
console.log(`${ratio.toFixed(2)} times an empty process; at most ${BOUND}`)
if (!(ratio <= BOUND)) process.exitCode = 1
