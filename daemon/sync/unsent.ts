/** What this device has and the cloud does not, as a file that people keep. */

import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { writePrivateFile } from '@zarvo/basics/node/private-file'
import { Refusal } from '@zarvo/basics/refusal'
import { uploadsOf } from '@zarvo/contracts/cloud/sync'
import type { ContentBytes, Store } from '@zarvo/content-engine'
import type { SignedIn } from '../account/index.ts'
import { nameOf } from './backups.ts'

export function hasUnsent({ replica }: Store): boolean {
  return replica.pending > 0 || replica.attention.length > 0
}

/** As JSON, with the bytes of the files that go with it. */
export function unsentIn(
  copies: readonly Store[],
  { profile }: SignedIn,
  { bytes, now }: { bytes: ContentBytes; now: Date },
): string {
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
  const files = [...new Set(commits.flatMap(uploadsOf))].flatMap((digest) => {
    const held = bytes.get(digest)
    return held ? [[digest, Buffer.from(held).toString('base64')]] : []
  })
  const unsent = { account: profile.email, exportedAt: now.toISOString(), stores }
  return JSON.stringify({ ...unsent, files: Object.fromEntries(files) }, undefined, 2)
}

/** Writes it among the backups, and makes sure that it can be read. */
export function keepUnsent(folder: string, unsent: string, now: Date): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const path = join(folder, `unsent-${nameOf(now)}.json`)
  writePrivateFile(path, unsent)
  if (readFileSync(path, 'utf8') === unsent) return
  throw new Refusal('A copy of the changes could not be kept, so nothing was erased.')
}
