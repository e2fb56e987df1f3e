/** The way from this device to the origins of its stores at the cloud. */

import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { jsonObject } from '@zarvo/basics/json'
import { digestOf } from '@zarvo/basics/node/digest'
import type { StoreSearchInput, StoreSearchPage } from '@zarvo/contracts/cloud/search'
import {
  OTHER_RUN,
  SYNC_ROUTES,
  type SyncAppended,
  type SyncCommit,
  type SyncDocuments,
  type SyncPacked,
  type SyncPage,
} from '@zarvo/contracts/cloud/sync'
import { SYNC_LIMITS } from '@zarvo/contracts/cloud/sync-limits'
import type { Cloud, Secrets } from '../account/index.ts'
import { type OriginLink, OtherRun } from './round.ts'

/** The cloud answered, and not with what was asked for. */
export class LinkFailure extends Error {
  constructor(
    readonly status: number,
    readonly code?: string,
  ) {
    super(`The cloud answered ${status} ${code ?? ''}`)
  }
}

/** There was no answer, or half of one. */
export class Unreachable extends Error {}

export interface Link extends OriginLink {
  /** The bytes of a file. */
  download(storeId: string, digest: string): Promise<Uint8Array>
  /** Looks into files whose bytes are not on this device. */
  search(query: { storeId: string } & StoreSearchInput): Promise<StoreSearchPage>
}

/** What an answer may take, in milliseconds: a whole file or page may come over a slow line. */
const PATIENCE = 120_000

const pack = promisify(gzip)

/** `signal` gives what breaks off a request that nobody waits for any more. */
export function linkTo(
  cloud: Cloud,
  secrets: () => Secrets | undefined,
  signal: () => AbortSignal,
): Link {
  async function send(path: string, request: Parameters<Cloud['send']>[1]): Promise<Response> {
    const present = secrets()
    if (!present) throw new LinkFailure(401, 'signed-out')
    const ended = AbortSignal.any([signal(), AbortSignal.timeout(PATIENCE)])
    const response = await cloud
      .send(path, { ...request, secrets: present }, ended)
      .catch(unreachable)
    if (response.ok) return response
    const answer: unknown = await response.json().catch(() => undefined)
    const { code, epoch } = jsonObject(answer) ? answer : {}
    if (code === OTHER_RUN) throw new OtherRun(String(epoch))
    throw new LinkFailure(response.status, typeof code === 'string' ? code : undefined)
  }

  async function ask<Answer>(path: string, question: unknown): Promise<Answer> {
    const response = await send(path, {
      method: 'POST',
      body: await pack(JSON.stringify(question), { level: 1 }),
      headers: { 'content-encoding': 'gzip' },
    })
    return (await response.json().catch(unreachable)) as Answer
  }

  const pathOf = (storeId: string, digest: string) => `${SYNC_ROUTES.bytes}${storeId}/${digest}`

  async function upload(storeId: string, digest: string, bytes: Uint8Array): Promise<void> {
    const headers = { 'content-type': 'application/octet-stream' }
    await send(pathOf(storeId, digest), { method: 'PUT', body: bytes, headers })
  }

  /** A change too large for a request goes before it, by itself. */
  async function packed(storeId: string, commit: SyncCommit): Promise<SyncCommit | SyncPacked> {
    const text = JSON.stringify(commit)
    if (text.length <= SYNC_LIMITS.commitBytes) return commit
    const bytes = Buffer.from(text)
    if (bytes.byteLength > SYNC_LIMITS.blobBytes) return commit
    const digest = digestOf(bytes)
    await upload(storeId, digest, bytes)
    return { packed: digest }
  }

  return {
    async append({ storeId, seen, commits }) {
      const sent: (SyncCommit | SyncPacked)[] = []
      for (const commit of commits) {
        sent.push('packed' in commit ? commit : await packed(storeId, commit))
      }
      return ask<SyncAppended>(SYNC_ROUTES.append, { storeId, seen, commits: sent })
    },
    log: (request) => ask<SyncPage>(SYNC_ROUTES.log, request),
    documents: (request) => ask<SyncDocuments>(SYNC_ROUTES.documents, request),
    search: (query) => ask<StoreSearchPage>(SYNC_ROUTES.search, query),
    upload,
    async download(storeId, digest) {
      const response = await send(pathOf(storeId, digest), {})
      return new Uint8Array(await response.arrayBuffer().catch(unreachable))
    },
  }
}

function unreachable(cause: unknown): never {
  throw new Unreachable('unreachable', { cause })
}
