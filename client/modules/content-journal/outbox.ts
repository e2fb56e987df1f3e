/** Sends content operations, and keeps each in the journal until the window is done with it. */
import { canonical } from '@zarvo/basics/json'
import { parseContentOperation } from '@zarvo/contracts/daemon'
import type { ContentOperation, ContentOutcome } from '@zarvo/contracts/daemon/content/operation'
import type { ContentBridge } from '../daemon-bridge/index.ts'
import { DiskFull } from '../recovery-storage/index.ts'
import type { ContentJournal } from './journal.ts'

type OperationName = Pick<ContentOperation, 'storeId' | 'operationId'>

export function contentOperationKey({ storeId, operationId }: OperationName): string {
  return `operation:${storeId}:${operationId}`
}

export class ContentOutbox {
  readonly #bridge: ContentBridge
  readonly #journal: ContentJournal

  constructor(bridge: ContentBridge, journal: ContentJournal) {
    this.#bridge = bridge
    this.#journal = journal
  }

  /** The operations kept for a store. One that is no longer valid fails them all. */
  async pending(storeId: string): Promise<ContentOperation[]> {
    const entries = await this.#journal.entries(contentOperationKey({ storeId, operationId: '' }))
    return entries.map(([, value]) => parseContentOperation(value))
  }

  /**
   * Sends an operation after keeping it; `retained` is called in between. Whatever comes of it, the
   * operation stays in the journal until `complete`, so that it can be sent again as it is. One that
   * a full disk has no room to keep is sent all the same: it may be what makes room.
   */
  async submit(input: ContentOperation, retained?: () => void): Promise<ContentOutcome> {
    const operation = parseContentOperation(input)
    const isKept = await this.#keep(operation).then(() => true, unlessFull)
    if (isKept) retained?.()
    const outcome = await this.#bridge.request({ method: 'apply', operation })
    if (outcome.status === 'saved') {
      const { operationId, storeId } = outcome.receipt
      if (operationId !== operation.operationId || storeId !== operation.storeId) {
        throw new Error('Content acknowledgement does not match the retained operation.')
      }
    }
    return outcome
  }

  /** An entry that stays for want of room does no harm: sent again, it gets its first answer. */
  async complete(operation: OperationName): Promise<void> {
    await this.#journal.remove(contentOperationKey(operation)).catch(unlessFull)
  }

  async #keep(operation: ContentOperation): Promise<void> {
    const key = contentOperationKey(operation)
    const kept = await this.#journal.get(key)
    if (kept !== undefined && canonical(kept) !== canonical(operation)) {
      throw new Error('A retained operation ID cannot be reused for different content.')
    }
    await this.#journal.put(key, operation)
  }
}

function unlessFull(failure: unknown): false {
  if (failure instanceof DiskFull) return false
  throw failure
}
