// Kills the service's processes at random moments while several of them write, again and again, and
// then looks for all that they had acknowledged, and for all that was typed into the files of an open
// folder: `npm run bench crash`, with a seed and the number of rounds if you like.
import { execFile, execFileSync, spawn } from 'node:child_process'
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'
import { promisify } from 'node:util'
import { DatabaseSync } from '@photostructure/sqlite'
import type { ContentChangePage } from '@zarvo/content-domain/answers'
import type { ContentHome } from '@zarvo/content-domain/resources'
import { chanceFrom } from '@zarvo/content-engine/test/chance'
import { openDataFolder } from '../daemon/base/data-folder.ts'
import { runningHost } from '../daemon/host-process/descriptor.ts'
import { typeThroughKills } from './folder/typing.ts'

const WRITERS = 4

if (process.argv[2] === 'write') await import('../daemon/test/writer.ts')
else await measure(Number(process.argv[2] ?? Date.now() % 100_000), Number(process.argv[3] ?? 75))

async function measure(seed: number, rounds: number) {
  console.log(`seed ${seed}: ${rounds} rounds, each with ${WRITERS} writers and a host to kill`)
  const home = mkdtempSync(join(tmpdir(), 'zarvo-crash-'))
  const environment = { ...process.env, ZARVO_USER_DATA_DIR: home }
  const folder = openDataFolder(join(home, 'service'))
  const { below } = chanceFrom(seed)
  const acknowledged: string[] = []

  /** Writes until it is killed, and gives the ids that came out before. */
  async function writeAndDie(moment: number): Promise<string[]> {
    const child = spawn(process.execPath, [process.argv[1] ?? '', 'write', '1000000'], {
      env: environment,
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    const output = text(child.stdout)
    await pause(moment)
    child.kill('SIGKILL')
    // The last line may be torn: what was not told whole was not acknowledged.
    return (await output).split('\n').slice(0, -1)
  }

  async function startHost() {
    const program = ['daemon/dist/daemon-cli.js', 'attach']
    const { stdout } = await promisify(execFile)(process.execPath, program, { env: environment })
    if (!JSON.parse(stdout).ok) throw new Error(`The host did not start: ${stdout}`)
  }

  for (let round = 0; round < rounds; round += 1) {
    const writers = Array.from({ length: WRITERS }, () => writeAndDie(300 + below(700)))
    await startHost()
    acknowledged.push(...(await Promise.all(writers)).flat())
    const host = runningHost(folder)
    if (host) process.kill(host.pid, 'SIGKILL')
  }

  for (const file of readdirSync(home, { recursive: true, encoding: 'utf8' })) {
    if (!file.endsWith('.sqlite')) continue
    const database = new DatabaseSync(join(home, file))
    const [check] = database.prepare('PRAGMA integrity_check').all()
    if (check.integrity_check !== 'ok') throw new Error(`${file} is damaged.`)
    database.close()
  }
  const saved = new Set(savedOperations(environment))
  const lost = acknowledged.filter((id) => !saved.has(id))
  console.log(`${acknowledged.length} changes acknowledged, ${lost.length} lost, no file damaged`)
  if (lost.length > 0 || acknowledged.length === 0) process.exitCode = 1

  const typing = await typeThroughKills(folder, environment, below, rounds)
  console.log(
    `${typing.words} words typed and ${typing.outsideWords} changed by another editor, ${typing.kills} ` +
      `processes killed: ${typing.lost.length} lost, ${typing.doubled.length} doubled`,
  )
  if (typing.lost.length > 0 || typing.doubled.length > 0) process.exitCode = 1
  const host = runningHost(folder)
  if (host) process.kill(host.pid, 'SIGKILL')
  rmSync(home, { recursive: true, force: true })
}

/** Reads the whole feed of the personal store, as a window would. */
function* savedOperations(environment: NodeJS.ProcessEnv): Generator<string> {
  const ask = <Answer>(request: object): Answer => {
    const program = ['daemon/dist/daemon-cli.js', 'content']
    const input = JSON.stringify(request)
    return JSON.parse(
      execFileSync(process.execPath, program, { env: environment, input }).toString(),
    )
  }
  const { storeId } = ask<ContentHome>({ method: 'home' })
  for (let after = 0; ;) {
    const { changes, cursor } = ask<ContentChangePage>({ method: 'changes', storeId, after })
    if (changes.length === 0) return
    for (const { receipt } of changes) yield receipt.operationId
    after = cursor
  }
}
