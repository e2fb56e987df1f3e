/**
 * The bytes of files, shared by all content stores. Each piece lies deflated under the digest of
 * what it holds and never changes, so whoever finds a name may rely on the bytes behind it.
 */

import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { constants, deflateRawSync, inflateRawSync } from 'node:zlib'
import { DAY } from '@zarvo/basics/time'
import type { ContentBytes } from '@zarvo/content-engine'
import { writePrivateFile } from '../base/private-file.ts'

export interface Bytes extends ContentBytes {
  /** Drops what none of these digests names and nobody has asked to keep for a day. */
  dropAllBut(named: ReadonlySet<string>): void
}

export function openBytes(folder: string, now: () => Date): Bytes {
  const pathOf = (digest: string) => join(folder, digest.slice(0, 2), digest)

  /** Says whether the bytes are there, and makes them young: what will name them is not saved yet. */
  function renewed(path: string): boolean {
    try {
      utimesSync(path, now(), now())
      return true
    } catch {
      return false
    }
  }

  /**
   * Takes the piece away first and looks at its age then: whoever puts the same bytes meanwhile has
   * either renewed them before, and they come back, or finds none and writes them again.
   */
  function dropIfOld(path: string) {
    const aside = `${path}.old`
    renameSync(path, aside)
    if (now().getTime() - statSync(aside).mtimeMs > DAY) rmSync(aside)
    else renameSync(aside, path)
  }

  return {
    put(digest, bytes) {
      const path = pathOf(digest)
      if (renewed(path)) return
      mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
      // Large files are mostly compressed already: trying hard would only cost time.
      writePrivateFile(path, deflateRawSync(bytes, { level: constants.Z_BEST_SPEED }))
    },
    get(digest) {
      const path = pathOf(digest)
      return existsSync(path) ? inflateRawSync(readFileSync(path)) : undefined
    },
    has: (digest) => existsSync(pathOf(digest)),
    dropAllBut(named) {
      for (const file of readdirSync(folder, { recursive: true, withFileTypes: true })) {
        if (!file.isFile() || named.has(file.name)) continue
        const path = join(file.parentPath, file.name)
        if (now().getTime() - statSync(path).mtimeMs > DAY) dropIfOld(path)
      }
    },
  }
}
