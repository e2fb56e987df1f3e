/**
 * The service's log, written by all of its processes: what went wrong and what started or stopped.
 * Never a secret, a request or a document. Two full files are kept beside the one being written.
 */

import { appendFileSync, renameSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Log } from '@zarvo/basics/log'

const LARGEST_FILE = 5 * 1024 * 1024

export function openLog(folder: string, now: () => Date): Log {
  const file = join(folder, 'service.log')

  function write(text: string) {
    try {
      if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > LARGEST_FILE) turnOver(file)
      appendFileSync(file, `${now().toISOString()} ${process.pid} ${text}\n`, { mode: 0o600 })
    } catch {
      // A full disk must not also end the work that wanted to tell about it.
    }
  }

  return {
    note: write,
    fault: (failure) =>
      write(failure instanceof Error ? (failure.stack ?? failure.message) : String(failure)),
  }
}

function turnOver(file: string) {
  for (const [from, to] of [
    [`${file}.1`, `${file}.2`],
    [file, `${file}.1`],
  ] as const) {
    try {
      renameSync(from, to)
    } catch {
      // There is no older file yet, or another process has turned this one over just now.
    }
  }
}
