/** What this device has and the cloud does not, as a file that people keep. */

import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { writePrivateFile } from '@zarvo/basics/node/private-file'
import { Refusal } from '@zarvo/basics/refusal'
import { uploadsOf } from '@zarvo/contracts/cloud/sync'
import type { Bytes, ContentBytes, Store } from '@zarvo/content-engine'
import type { SignedIn } from '../account/index.ts'
import { nameOf } from './backups.ts'

export function hasUnsent({ replica }: Store): boolean {
  return replica.pending > 0 || replica.attention.length > 0
}

/** The changes, and the names of the files that go with them. */
function unsentIn(copies: readonly Store[], { profile }: SignedIn, now: Date) {
  const stores = copies.filter(hasUnsent).map(({ identity: { storeId }, replica }) => ({
    storeId,
    operations: replica.allUnsent(),
    attention: replica.attention.map((entry) => ({
      ...entry,
      ...replica.both(entry.id, entry.commitId),
    })),
  }))
  const commits = stores.flatMap(({ operations, attention }) => [
    ...operations,
    ...attention.flatMap((entry) => entry.commits ?? []),
  ])
  return {
    unsent: { account: profile.email, exportedAt: now.toISOString(), stores },
    digests: new Set(commits.flatMap(uploadsOf)),
  }
}

/** As JSON, with the bytes of the files in it. */
export function exportUnsent(
  copies: readonly Store[],
  signedIn: SignedIn,
  { bytes, now }: { bytes: ContentBytes; now: Date },
): string {
  const { unsent, digests } = unsentIn(copies, signedIn, now)
  const files = [...digests].flatMap((digest) => {
    const held = bytes.get(digest)
    return held ? [[digest, Buffer.from(held).toString('base64')]] : []
  })
  return JSON.stringify({ ...unsent, files: Object.fromEntries(files) }, undefined, 2)
}

/**
 * Writes it among the backups, and makes sure that it can be read. The files lie in a folder beside it: of
 * a journey's photos there may be more than fits the memory.
 */
export function keepUnsent(
  folder: string,
  copies: readonly Store[],
  signedIn: SignedIn,
  { bytes, now }: { bytes: Bytes; now: Date },
): void {
  const { unsent, digests } = unsentIn(copies, signedIn, now)
  const text = JSON.stringify(unsent, undefined, 2)
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const path = join(folder, `unsent-${nameOf(now)}`)
  bytes.copyInto(`${path}-bytes`, digests)
  writePrivateFile(`${path}.json`, text)
  if (readFileSync(`${path}.json`, 'utf8') === text) return
  throw new Refusal('A copy of the changes could not be kept, so nothing was erased.')
}
