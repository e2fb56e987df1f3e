// How soon a large working copy can be used, against what Git alone needs to look at it, and how much a
// window hears when very much changes at once: `npm run bench folder`.
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { FileChanges, WorkspaceOpened } from '@zarvo/contracts/daemon/workspace-events'
import { hostProcesses, testService } from '../daemon/test/service.ts'
import { WorkspaceHostClient } from '../service-client/workspace-host-client.ts'
import { median } from './shared/median.ts'

/**
 * Commits 100,000 small files to a temporary repository, times `git status` by turns with opening
 * the same folder through the client, and then counts the events that 10,000 new files cause. The
 * median opening must be shorter than Git's median, and the events must number from one to ten.
 * The folder's processes are killed after each run, so the folder is opened once more before the
 * events are counted.
 */
const FILES = 100_000
const IN_EACH = 100
const CHANGES = 10_000
const MOST_EVENTS = 10
const RUNS = 5

const appRoot = resolve('.')
const service = testService()
/**
 * Links in the path are resolved, such as the one that leads to the temporary folder on macOS.
 */
const root = realpathSync(mkdtempSync(join(tmpdir(), 'zarvo-large-')))
const git = (...words: string[]) => execFileSync('git', words, { cwd: root, stdio: 'pipe' })

const client = new WorkspaceHostClient(
  { appRoot, executable: process.execPath, environment: service.environment },
  { appRoot, parentOrigin: 'zarvo://app' },
)

async function milliseconds(work: () => unknown): Promise<number> {
  const begun = performance.now()
  await work()
  return performance.now() - begun
}

try {
  for (let folder = 0; folder < FILES / IN_EACH; folder += 1) {
    // The 1,000 folders are spread over 30 groups: folder 31 lies in `group 1`.
    const path = join(root, `group ${folder % 30}`, `folder ${folder}`)
    mkdirSync(path, { recursive: true })
    for (let file = 0; file < IN_EACH; file += 1)
      writeFileSync(join(path, `${file}.txt`), `${file}\n`)
  }
  git('init', '--quiet')
  git('add', '--all')
  // The identity is given for this commit alone, so it also works where Git has none configured.
  git('-c', 'user.name=Ada', '-c', 'user.email=ada@example.com', 'commit', '--quiet', '-m', 'All')

  await client.run('openExecutionEnvironment', undefined)
  const times = { open: [] as number[], status: [] as number[] }
  // By turns, so that whatever else the machine does slows both alike.
  for (let run = 0; run < RUNS; run += 1) {
    times.status.push(await milliseconds(() => git('status')))
    times.open.push(
      await milliseconds(async () => {
        const { workspace } = (await client.run('openProject', root)) as WorkspaceOpened
        await client.run('listDirectory', root, workspace)
      }),
    )
    // The next run must not find a process that already has the folder open, or only the first
    // opening would count as one.
    for (const pid of hostProcesses(service.folder).folders) process.kill(pid, 'SIGKILL')
  }
  const [open, status] = [median(times.open), median(times.status)]
  console.log(
    `${FILES} files: open after ${open.toFixed(0)} ms, git status ${status.toFixed(0)} ms`,
  )
  if (!(open < status)) process.exitCode = 1

  const { workspace } = (await client.run('openProject', root)) as WorkspaceOpened
  await client.run('listDirectory', root, workspace)
  await pause(1000)
  const heard: FileChanges[] = []
  client.onFilesChanged((changes) => heard.push(changes))
  // Nothing is awaited since the listener was added, so this drops only what it was told while
  // being added.
  heard.length = 0
  // These writes block the event loop, so events are heard only during the pause that follows, and
  // later ones are not counted.
  for (let file = 0; file < CHANGES; file += 1) writeFileSync(join(root, `new ${file}`), '')
  await pause(2000)
  console.log(`${CHANGES} new files told in ${heard.length} events; at most ${MOST_EVENTS}`)
  // Silence fails too: no event at all would mean that the window missed the new files.
  if (!(heard.length > 0 && heard.length <= MOST_EVENTS)) process.exitCode = 1
} finally {
  await client.close()
  await service.remove()
  rmSync(root, { recursive: true, force: true })
}
