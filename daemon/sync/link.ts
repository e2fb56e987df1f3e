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
import type { SyncStatus } from '@zarvo/contracts/daemon/account'
import { type Cloud, readJson, type Secrets } from '../account/index.ts'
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
class Unreachable extends Error {}

export type Failure = NonNullable<SyncStatus['failure']>

export function failureOf(reason: unknown): Failure {
  if (!(reason instanceof LinkFailure)) {
    return reason instanceof Unreachable ? 'offline' : 'unexpected'
  }
  if (reason.status === 401) return 'signed-out'
  return reason.status >= 500 ? 'cloud' : 'refused'
}

/** Whether the cloud turns this device away, since it was removed from the account. */
export function isRemoval(reason: unknown): boolean {
  return reason instanceof LinkFailure && reason.code === 'device-removed'
}

/** Whether nothing else that is asked of the cloud would go better. */
export function concernsAll(reason: unknown): boolean {
  return isRemoval(reason) || ['offline', 'signed-out'].includes(failureOf(reason))
}

export interface Link extends OriginLink {
  /** The bytes of a file. */
  download(storeId: string, digest: string): Promise<Uint8Array>
  /** Looks into files whose bytes are not on this device. */
  search(query: { storeId: string } & StoreSearchInput): Promise<StoreSearchPage>
}

/**
 * How long nothing may go either way, in milliseconds. A large file takes as long as it takes: behind one
 * that a slow line can never send, everything else would wait for ever.
 */
const LONGEST_SILENCE = 120_000
/** What goes in one piece. */
const PIECE = 64 * 1024

const pack = promisify(gzip)

/** `signal` gives what breaks off a request that nobody waits for any more. */
export function linkTo(
  cloud: Cloud,
  secrets: () => Secrets | undefined,
  signal: () => AbortSignal,
): Link {
  /** Gives the bytes of the answer. */
  async function send(
    path: string,
    { body, ...request }: Parameters<Cloud['send']>[1] & { body?: Uint8Array },
  ): Promise<Buffer> {
    const present = secrets()
    if (!present) throw new LinkFailure(401, 'signed-out')
    const silence = new AbortController()
    const timer = setTimeout(() => silence.abort(), LONGEST_SILENCE)
    const moved = () => void timer.refresh()
    try {
      const response = await cloud
        .send(
          path,
          { ...request, ...(body && { body: inPieces(body, moved) }), secrets: present },
          AbortSignal.any([signal(), silence.signal]),
        )
        .catch(unreachable)
      const answer = await received(response, moved).catch(unreachable)
      if (response.ok) return answer
      throw refusalIn(response.status, answer)
    } finally {
      clearTimeout(timer)
    }
  }

  async function ask<Answer>(path: string, question: unknown): Promise<Answer> {
    const answer = await send(path, {
      method: 'POST',
      body: await pack(JSON.stringify(question), { level: 1 }),
      headers: { 'content-encoding': 'gzip' },
    })
    // A network's own sign-in page may answer in the cloud's place.
    return (readJson(answer.toString('utf8')) ?? unreachable(answer)) as Answer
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
    download: (storeId, digest) => send(pathOf(storeId, digest), {}),
  }
}

/** Tells of each piece as it goes. */
function inPieces(bytes: Uint8Array, moved: () => void): Uint8Array | ReadableStream {
  if (bytes.byteLength <= PIECE) return bytes
  let sent = 0
  return new ReadableStream<Uint8Array>({
    pull(stream) {
      moved()
      stream.enqueue(bytes.subarray(sent, sent + PIECE))
      sent += PIECE
      if (sent >= bytes.byteLength) stream.close()
    },
  })
}

async function received({ body }: Response, moved: () => void): Promise<Buffer> {
  const pieces: Uint8Array[] = []
  for await (const piece of body ?? []) {
    moved()
    pieces.push(piece)
  }
  return Buffer.concat(pieces)
}

function refusalIn(status: number, answer: Buffer): Error {
  const told = readJson(answer.toString('utf8'))
  const { code, epoch } = jsonObject(told) ? told : {}
  if (code === OTHER_RUN) return new OtherRun(String(epoch))
  return new LinkFailure(status, typeof code === 'string' ? code : undefined)
}

function unreachable(cause: unknown): never {
  throw new Unreachable('unreachable', { cause })
}
