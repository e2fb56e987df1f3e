/**
 * Someone types into the files of an open folder, while the processes that save it are killed at random
 * moments and another editor changes the same files. In the end every word of both is looked for.
 */

import { randomUUID } from 'node:crypto'
import {
  linkSync,
  mkdtempSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { WorkspaceAnswer, WorkspaceMethod } from '@zarvo/contracts/daemon/workspace-calls'
import type { DataFolder } from '../../daemon/base/data-folder.ts'
import { hostProcesses } from '../../daemon/test/service.ts'
import { WorkspaceHostClient } from '../../service-client/workspace-host-client.ts'

export interface Typing {
  words: number
  outsideWords: number
  kills: number
  lost: string[]
  doubled: string[]
}

export async function typeThroughKills(
  folder: DataFolder,
  environment: NodeJS.ProcessEnv,
  below: (limit: number) => number,
  rounds: number,
): Promise<Typing> {
  const appRoot = resolve('.')
  const root = realpathSync(mkdtempSync(join(tmpdir(), 'zarvo-typing-')))
  const client = new WorkspaceHostClient(
    { appRoot, executable: process.execPath, environment },
    { appRoot, parentOrigin: 'zarvo://app' },
  )
  let session: WorkspaceAnswer<'session'> | undefined
  const ask = async <Method extends WorkspaceMethod>(method: Method, argument?: unknown) =>
    (await client.run(method, argument, session?.workspace)) as WorkspaceAnswer<Method>
  /** The client notices only little by little that the host is gone. */
  async function open(): Promise<WorkspaceAnswer<'session'>> {
    try {
      return (session = await ask('openProject', root))
    } catch {
      await pause(20)
      return open()
    }
  }

  // One is replaced at each save; the other has a second name, and is written over.
  const files = ['replaced.txt', 'written-over.txt'].map((name) => join(root, name))
  const lines = Array.from({ length: 60 }, (_, line) => `line ${line}\n`)
  for (const file of files) writeFileSync(file, lines.join(''))
  linkSync(files[1] ?? '', join(root, 'second-name.txt'))

  let count = 0
  let kills = 0
  const words: string[] = []
  /** Adds a line of its own somewhere. */
  const withWord = (text: string, kind: string) => {
    const word = `${kind}-${(count += 1)}-`
    words.push(word)
    const present = text.split(/(?<=\n)/)
    present.splice(below(present.length + 1), 0, `${word}\n`)
    return present.join('')
  }

  /** Kills what saves the folder, and first the host, which would have it done again. */
  async function kill(moment: number) {
    await pause(moment)
    const { host, folders } = hostProcesses(folder)
    for (const pid of [host, ...folders]) {
      process.kill(pid, 'SIGKILL')
      kills += 1
    }
  }

  /** An editor that knows nothing of the service, while nothing is being saved. */
  function changeOutside(file: string) {
    const text = withWord(readFileSync(file, 'utf8'), 'outside')
    if (file === files[1]) return writeFileSync(file, text)
    writeFileSync(`${file}~`, text)
    renameSync(`${file}~`, file)
  }

  /** As a window does: the same save is sent until it has an answer. */
  async function type(file: string) {
    const { revision, source: baseSource = '' } = await ask('readProjectFile', file)
    const source = withWord(baseSource, 'typed')
    const save = { file, revision, source, baseSource, operationId: randomUUID() }
    for (;;) {
      const killed = below(10) < 7 ? kill(below(12)) : undefined
      try {
        await ask('saveProjectFile', save)
        return
      } catch (failure) {
        if (String(failure).includes('retained in journal')) return
      } finally {
        await killed
      }
      if (below(10) < 7) changeOutside(file)
      await open()
    }
  }

  await open()
  for (let round = 0; round < rounds; round += 1) {
    await type(files[round % files.length] ?? '')
    await open()
  }

  const onDisk = files.map((file) => readFileSync(file, 'utf8')).join('')
  const { sourceRecovery } = await open()
  const reviews = await Promise.all(sourceRecovery.map(({ id }) => ask('sourceRecovery', id)))
  const retained = reviews.flatMap(({ accepted }) => Object.values(accepted)).join('')
  await client.close()
  rmSync(root, { recursive: true })
  const isTyped = (word: string) => word.startsWith('typed')
  return {
    words: words.filter(isTyped).length,
    outsideWords: words.filter((word) => !isTyped(word)).length,
    kills,
    lost: words.filter((word) => !`${onDisk}${isTyped(word) ? retained : ''}`.includes(word)),
    doubled: words.filter((word) => onDisk.split(word).length > 2),
  }
}
