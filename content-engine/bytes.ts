/**
 * The bytes of files, shared by all content stores. Each piece lies deflated under the digest of
 * what it holds and never changes, so whoever finds a name may rely on the bytes behind it.
 */

import {
  copyFileSync,
  existsSync,
  linkSync,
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
import { digestOf } from '@zarvo/basics/node/digest'
import { writePrivateFile } from '@zarvo/basics/node/private-file'
import { DAY } from '@zarvo/basics/time'
import type { ContentBytes } from './surface.ts'

export interface Bytes extends ContentBytes {
  /** Puts pieces into another such folder too, which takes no more room where the disk allows that. */
  copyInto(other: string, digests: Iterable<string>): void
  /** Drops what none of these digests names and nobody has asked to keep for a day. */
  dropAllBut(named: ReadonlySet<string>): void
}

const SAMPLE = 64 * 1024

/** Large files are mostly compressed already, and trying again would only cost time. */
function levelFor(bytes: Uint8Array): number {
  const { Z_BEST_SPEED, Z_NO_COMPRESSION } = constants
  if (bytes.byteLength <= SAMPLE) return Z_BEST_SPEED
  const sample = bytes.subarray(0, SAMPLE)
  const shrinks = deflateRawSync(sample, { level: Z_BEST_SPEED }).byteLength < 0.95 * SAMPLE
  return shrinks ? Z_BEST_SPEED : Z_NO_COMPRESSION
}

/** What a piece holds; nothing when the disk has lost part of it. */
function heldIn(path: string): Uint8Array | undefined {
  const deflated = readFileSync(path)
  try {
    return inflateRawSync(deflated)
  } catch {
    return undefined
  }
}

export function openBytes(folder: string, now: () => Date): Bytes {
  const placeIn = (root: string, digest: string) => join(root, digest.slice(0, 2), digest)
  const pathOf = (digest: string) => placeIn(folder, digest)

  /** Says whether the bytes are there, and makes them young: what will name them is not saved yet. */
  function renewed(path: string): boolean {
    try {
      utimesSync(path, now(), now())
      return true
    } catch {
      return false
    }
  }

  /** A damaged piece must not stand for the same bytes when they come again. */
  function isWhole(path: string, digest: string): boolean {
    try {
      return digestOf(heldIn(path) ?? '') === digest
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
      if (renewed(path) && isWhole(path, digest)) return
      mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
      writePrivateFile(path, deflateRawSync(bytes, { level: levelFor(bytes) }))
    },
    get(digest) {
      const path = pathOf(digest)
      return existsSync(path) ? heldIn(path) : undefined
    },
    has: (digest) => existsSync(pathOf(digest)),
    copyInto(other, digests) {
      for (const digest of digests) {
        const [path, copy] = [pathOf(digest), placeIn(other, digest)]
        if (!existsSync(path) || existsSync(copy)) continue
        mkdirSync(dirname(copy), { recursive: true, mode: 0o700 })
        try {
          linkSync(path, copy)
        } catch {
          // Not every disk gives one file two names.
          copyFileSync(path, copy)
        }
      }
    },
    dropAllBut(named) {
      if (!existsSync(folder)) return
      for (const file of readdirSync(folder, { recursive: true, withFileTypes: true })) {
        if (!file.isFile() || named.has(file.name)) continue
        const path = join(file.parentPath, file.name)
        if (now().getTime() - statSync(path).mtimeMs > DAY) dropIfOld(path)
      }
    },
  }
}
