/**
 * One call of `/api` and the cloud that it reached. The contracts hold one slot for the logic of each
 * controller, while a process may run several clouds: so the logic itself keeps nothing and takes
 * what it works on from here.
 */

import type { Log } from '@zarvo/basics/log'
import type { Database } from '@zarvo/sqlite/database'
import { remult } from 'remult'
import type { Caller } from '../accounts/sessions.ts'
import type { Relay } from '../environments/index.ts'
import type { CloudStores } from '../stores/index.ts'
import type { Streams } from '../stores/streams.ts'
import type { Previews } from '../web-links/index.ts'

export interface ApiCall {
  method: string
  /** The path with its query. */
  url: string
  body: unknown
  caller: Caller
  cloud: ApiCloud
  /** What devices have to hear once the change is saved. */
  afterwards: ((streams: Streams) => void)[]
}

export interface ApiCloud {
  database: Database
  stores: CloudStores
  previews: Previews
  relay: Relay
  now: () => Date
  log: Log
}

declare module 'remult' {
  interface RemultContext {
    request?: ApiCall
  }
}

export function currentCall(): ApiCall {
  const call = remult.context.request
  if (!call) throw new Error('The logic of the API runs inside a call only.')
  return call
}
