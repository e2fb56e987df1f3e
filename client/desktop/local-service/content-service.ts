/** Answers the page's content requests. */
import { parseContentRequest, type ContentRequest } from '@zarvo/contracts/daemon/content/request'
import { assertRequestSize } from '@zarvo/service-client/request-size'
import type { ServiceCommands } from '@zarvo/service-client/service-commands'

/** A query that the account's own index can answer for every Desk at once. */
export interface AccountSyncQuery {
  type: 'query'
  kind: 'tasks' | 'calendar' | 'base-records'
  queries: unknown[]
}

/** Asks the signed-in account; its answer holds the result under `sync.queried` when it has one. */
export type AskAccount = (query: AccountSyncQuery) => Promise<unknown>

/** After this long the stores on this device answer: the host may be starting, or be busy. */
const ACCOUNT_PATIENCE = 5000

export class ContentService {
  readonly #commands: ServiceCommands
  readonly #askAccount: AskAccount | undefined

  constructor(commands: ServiceCommands, askAccount?: AskAccount) {
    this.#commands = commands
    this.#askAccount = askAccount
  }

  async request(value: unknown): Promise<unknown> {
    const request = parseContentRequest(value)
    const text = JSON.stringify(request)
    assertRequestSize('content', Buffer.byteLength(text))
    const queried = await this.#fromAccount(request)
    return queried ? queried.result : this.#commands.run('content', text)
  }

  /** The account's answer, or nothing: then the stores on this device answer. */
  async #fromAccount(request: ContentRequest): Promise<{ result: unknown } | undefined> {
    const query = accountSyncQuery(request)
    if (!this.#askAccount || !query) return
    let timer: NodeJS.Timeout | undefined
    const late = new Promise<void>((resolve) => {
      timer = setTimeout(resolve, ACCOUNT_PATIENCE)
    })
    const asked = this.#askAccount(query).catch(() => undefined)
    const answer = await Promise.race([asked, late])
    clearTimeout(timer)
    const queried = (answer as { sync?: { queried?: unknown } } | undefined)?.sync?.queried
    if (typeof queried === 'object' && queried !== null) return queried as { result: unknown }
  }
}

const acrossAllDesks = (query: { workIds: unknown }) => query.workIds === 'all'

export function accountSyncQuery(request: ContentRequest): AccountSyncQuery | undefined {
  switch (request.method) {
    case 'tasks':
    case 'calendar':
      if (!acrossAllDesks(request.query)) return
      return { type: 'query', kind: request.method, queries: [request.query] }
    case 'tasks-across':
    case 'calendar-across': {
      if (!request.queries.some(acrossAllDesks)) return
      const kind = request.method === 'tasks-across' ? 'tasks' : 'calendar'
      return { type: 'query', kind, queries: request.queries }
    }
    case 'base-records':
      return { type: 'query', kind: 'base-records', queries: [request.query] }
  }
}
