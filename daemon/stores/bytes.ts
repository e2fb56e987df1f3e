/**
 * The bytes of files, shared by all content stores. Each piece lies deflated under the digest of
 * what it holds and never changes, so whoever finds a name may rely on the bytes behind it.
 */

import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { constants, deflateRawSync, inflateRawSync } from 'node:zlib'
import type { ContentBytes } from '@zarvo/content-engine'
import { writePrivateFile } from '../base/private-file.ts'

export function openBytes(folder: string): ContentBytes {
  const pathOf = (digest: string) => join(folder, digest.slice(0, 2), digest)
  return {
    put(digest, bytes) {
      const path = pathOf(digest)
      if (existsSync(path)) return
      mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
      // Large files are mostly compressed already: trying hard would only cost time.
      writePrivateFile(path, deflateRawSync(bytes, { level: constants.Z_BEST_SPEED }))
    },
    get(digest) {
      const path = pathOf(digest)
      return existsSync(path) ? inflateRawSync(readFileSync(path)) : undefined
    },
    has: (digest) => existsSync(pathOf(digest)),
  }
}
