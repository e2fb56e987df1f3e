/**
 * A content service in memory, for tests of whatever talks to one. Its bridge answers exactly as
 * the real service does, and can be made to answer late, badly or not at all.
 */

import { randomUUID } from 'node:crypto'
import { plainCopy } from '@zarvo/basics/json'
import type {
  ContentCommand,
  ContentOperation,
  ContentOutcome,
  ContentReceipt,
  ContentRefusalCode,
} from '@zarvo/contracts/daemon/content/operation'
import { type ContentRequest, parseContentRequest } from '@zarvo/contracts/daemon/content/request'
import type { ContentAnnouncement } from '@zarvo/contracts/daemon/execution-registry'
import { contentRequest, createStore } from './index.ts'
import type {
  ApplyContext,
  ContentBytes,
  HeldStores,
  Store,
  StoreIdentity,
  StoreServices,
  Viewer,
} from './surface.ts'

export function bytesInMemory(): ContentBytes {
  const held = new Map<string, Uint8Array>()
  return {
    put: (digest, bytes) => void held.set(digest, bytes),
    get: (digest) => held.get(digest),
    has: (digest) => held.has(digest),
  }
}

/** The present, but never the same moment twice: lists sort by it. */
function risingClock(): () => Date {
  let last = 0
  return () => {
    last = Math.max(last + 1, Date.now())
    return new Date(last)
  }
}

/** Services that keep everything in memory and let no fault pass unseen. */
export function servicesInMemory(given: Partial<StoreServices> = {}): StoreServices {
  return {
    bytes: bytesInMemory(),
    clock: risingClock(),
    declarations: () => ({ recordTypes: [], predicates: [] }),
    committed: () => {},
    fault(failure) {
      throw failure
    },
    ...given,
  }
}

/** An operation with an id of its own; revisions are left out unless a test is about them. */
export function operationFor(
  store: Store,
  commands: ContentCommand[],
  revisions: ContentOperation['revisions'] = {},
): ContentOperation {
  return { operationId: randomUUID(), storeId: store.identity.storeId, revisions, commands }
}

/** Applies commands that a test takes for granted, and answers their receipt. */
export function save(
  store: Store,
  commands: ContentCommand[],
  context: ApplyContext = { viewer: {} },
): ContentReceipt {
  const outcome = store.apply(operationFor(store, commands), context)
  if (outcome.status === 'refused') throw new Error(outcome.error.message)
  return outcome.receipt
}

export interface ContentServiceOptions {
  /** The personal store's id, for tests that have to come out the same each time. */
  storeId?: string
  services?: Partial<StoreServices>
  viewer?: Viewer
  /** Workspace stores that the device holds beside the personal one. */
  workspaces?: StoreIdentity[]
  /** Gives every `list` in pages of one item. */
  smallPages?: boolean
}

type Carry = () => unknown
type Interference = (carry: Carry) => Promise<unknown>

export interface ContentService {
  /** What a page gets as its content bridge. */
  bridge: { request(request: ContentRequest): Promise<unknown> }
  /** The personal store. */
  store: Store
  stores: HeldStores
  /** Carries out the next request of a method at once, but answers only when told to. */
  hold(method: ContentRequest['method']): () => void
  /** Fails the next request of a method, and carries nothing out. */
  fail(method: ContentRequest['method'], sentence: string): void
  /** Carries out the next request of a method and fails all the same. */
  lose(method: ContentRequest['method'], sentence: string): void
  /** Refuses the next operation. */
  refuse(code: ContentRefusalCode, message: string): void
  /** Fails every request, as when the service has ended, until the answered function is called. */
  stop(sentence: string): () => void
  /** Saves a change as another window would, and answers the announcement of it. */
  saveElsewhere(commands: ContentCommand[], store?: Store): ContentAnnouncement
}

export function contentServiceInMemory(options: ContentServiceOptions = {}): ContentService {
  const services = servicesInMemory(options.services)
  const { storeId = randomUUID(), viewer = {}, workspaces = [], smallPages = false } = options
  const personal: StoreIdentity = {
    kind: 'personal',
    storeId,
    role: 'origin',
    ...(viewer.accountId !== undefined && { accountId: viewer.accountId }),
  }
  const held = [personal, ...workspaces].map((identity) =>
    createStore(':memory:', identity, services),
  )
  const store = held[0]!
  const stores: HeldStores = {
    personal: () => store,
    all: () => held,
    get: (storeId) => held.find(({ identity }) => identity.storeId === storeId),
  }
  const interferences = new Map<string, Interference[]>()
  let stopped: string | undefined
  const interfere = (method: ContentRequest['method'], interference: Interference) => {
    interferences.set(method, [...(interferences.get(method) ?? []), interference])
  }

  async function request(value: ContentRequest): Promise<unknown> {
    const checked = parseContentRequest(value)
    if (stopped !== undefined) throw new Error(stopped)
    // Answers cross processes as JSON, so no caller ever shares an object with the store.
    const carry = () => plainCopy(smallPages ? oneByOne(checked) : answer(checked))
    const interference = interferences.get(checked.method)?.shift()
    return interference ? interference(carry) : carry()
  }

  const answer = (value: ContentRequest) => contentRequest(stores, value, viewer)

  function oneByOne(value: ContentRequest): unknown {
    if (value.method !== 'list') return answer(value)
    const { resources, next } = contentRequest(stores, value, viewer)
    return resources.length > 1
      ? { resources: resources.slice(0, 1), next: resources[0]!.id }
      : { resources, next }
  }

  return {
    bridge: { request },
    store,
    stores,
    hold(method) {
      let release = () => {}
      const released = new Promise<void>((resolve) => {
        release = resolve
      })
      interfere(method, async (carry) => {
        const value = carry()
        await released
        return value
      })
      return release
    },
    fail: (method, sentence) => interfere(method, () => Promise.reject(new Error(sentence))),
    lose(method, sentence) {
      interfere(method, async (carry) => {
        carry()
        throw new Error(sentence)
      })
    },
    refuse(code, message) {
      const outcome: ContentOutcome = { status: 'refused', error: { code, message } }
      interfere('apply', async () => outcome)
    },
    stop(sentence) {
      stopped = sentence
      return () => {
        stopped = undefined
      }
    },
    saveElsewhere(commands, target = store) {
      const { storeId, sequence } = save(target, commands, { viewer })
      const { workIds } = target.announcements(sequence - 1)[0]!
      return { type: 'content', storeId, workIds, after: sequence - 1, cursor: sequence }
    },
  }
}
