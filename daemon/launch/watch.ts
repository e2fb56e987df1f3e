/**
 * Sees to it that programs end with the process that started them, however that ends. It writes down
 * what runs, and a small shell beside it waits for its end: a process that was killed cannot end
 * anything any more. Should both be killed, the next one to start programs ends what was left.
 */

import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { jsonObject } from '@zarvo/basics/json'
import type { System } from '../base/context.ts'
import { readJsonFile, writePrivateFile } from '@zarvo/basics/node/private-file'
import { endSession, hangUp } from './end.ts'
import { startOf } from './session.ts'

export interface Noted {
  leader: number
  startedAt?: string
  /** The person's shell, when it runs in a terminal. */
  shell?: string
}

interface Notes {
  owner: Noted
  programs: Noted[]
}

/** Begins the names of the files in which processes note what runs for them. */
const NOTES = 'programs-'

/** What the shell does: a word says that all is well, and the end of its input that nobody is there. */
const WAIT = 'read -r _ && exit; exec "$@"'

export interface Watch {
  /** Resolves when nothing of an earlier process runs any more. */
  ready: Promise<void>
  note(programs: Noted[]): void
  close(): void
}

export function openWatch({ folder, programs, environment, log }: System): Watch {
  // There, the system itself ends what a process has started.
  const isNeeded = process.platform !== 'win32'
  const file = join(folder.run, `${NOTES}${randomUUID()}.json`)
  const owner = noted(process.pid)
  let shell: ChildProcess | undefined

  function start() {
    const end = [process.execPath, join(programs, 'daemon-cli.js'), 'end-programs', file]
    // In a session of its own, or what ends this process on a terminal would end it too.
    shell = spawn('/bin/sh', ['-c', WAIT, 'sh', ...end], {
      detached: true,
      env: environment,
      stdio: ['pipe', 'ignore', 'ignore'],
    })
    shell.on('error', log.fault).unref()
    const input = shell.stdin as (ChildProcess['stdin'] & { unref?(): void }) | null
    input?.on('error', () => undefined)
    input?.unref?.()
  }

  return {
    ready: isNeeded ? endAllLeft(folder.run) : Promise.resolve(),
    note(running) {
      if (!isNeeded) return
      try {
        writePrivateFile(file, JSON.stringify({ owner, programs: running } satisfies Notes))
        if (!shell) start()
      } catch (failure) {
        // On a full disk people can still work in their terminals.
        log.fault(failure)
      }
    },
    close() {
      shell?.kill('SIGKILL')
      rmSync(file, { force: true })
    },
  }
}

export function noted(leader: number, shell?: string): Noted {
  return { leader, startedAt: startOf(leader), ...(shell !== undefined && { shell }) }
}

/** Ends what processes left that are gone. */
async function endAllLeft(folder: string): Promise<void> {
  const files = readdirSync(folder).filter((name) => name.startsWith(NOTES))
  await Promise.all(
    files.map(async (name) => {
      const owner = notesIn(join(folder, name))?.owner
      if (!owner || startOf(owner.leader) !== owner.startedAt) await endLeft(join(folder, name))
    }),
  )
}

/** Ends what one process left. Its number may be that of another program by now. */
export async function endLeft(file: string): Promise<void> {
  const left = (notesIn(file)?.programs ?? []).filter(({ leader, startedAt }) =>
    [undefined, startedAt].includes(startOf(leader)),
  )
  await Promise.all(
    left.map(({ leader, shell }) =>
      shell === undefined ? endSession(leader) : hangUp(leader, shell),
    ),
  )
  rmSync(file, { force: true })
}

function notesIn(file: string): Notes | undefined {
  const notes = readJsonFile(file)
  return jsonObject(notes) && Array.isArray(notes.programs)
    ? (notes as unknown as Notes)
    : undefined
}
