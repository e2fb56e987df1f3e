/** Puts a cloud together and lets it take requests. */

import { existsSync, mkdirSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { consoleLog, type Log } from '@zarvo/basics/log'
import { listen, listenOnKeptPort } from '@zarvo/basics/node/port'
import { HOUR } from '@zarvo/basics/time'
import { type Bytes, type CommittedChange, openBytes } from '@zarvo/content-engine'
import { openAccountMails } from './accounts/account-mails.ts'
import { endLinks, openMailLinks } from './accounts/mail-links.ts'
import { openProviderSignIn } from './accounts/provider-sign-in.ts'
import { openSignIn } from './accounts/sign-in.ts'
import { openApi } from './api/index.ts'
import { openTables } from './base/tables.ts'
import { Records } from './base/records.ts'
import { openRelay, type RelaySettings } from './environments/index.ts'
import { mailIntoFiles, mailThrough } from './mail/index.ts'
import { accountRoutes } from './server/account-routes.ts'
import { deviceRoutes } from './server/device-routes.ts'
import { openCallers } from './server/callers.ts'
import { environmentRoutes } from './server/environment-routes.ts'
import { openOriginCheck } from './server/origin-check.ts'
import { pageRoutes } from './server/page-routes.ts'
import { openPersonCheck } from './server/person-check.ts'
import { syncRoutes } from './server/sync-routes.ts'
import { requestListener } from './server/web-server.ts'
import type { CloudSettings } from './settings.ts'
import { CloudStores } from './stores/index.ts'
import { Streams } from './stores/streams.ts'
import { Previews } from './web-links/index.ts'

export interface CloudOptions {
  /** Holds the accounts and, where there is no mail server, the mails. */
  dataFolder: string
  /** Holds the content stores; an embedded cloud shares it with the local service. */
  storesFolder: string
  /** Without one, a port is drawn at the first start and kept. */
  port?: number
  /** Serves the computer it runs on alone, where whoever signs up is in at once. */
  embedded?: boolean
  /**
   * Whoever signs up with an embedded cloud has to show this key. The first account takes over what
   * was written before there was one, and other people of the computer can reach the port as well.
   */
  signUpKey?: string
  clock?: () => Date
  fetch?: typeof fetch
  /** The bytes of files, where the folder of stores is shared; by itself the cloud keeps its own. */
  bytes?: Bytes
  /** Hears of every change that the cloud itself saves in a content store. */
  committed?: (change: CommittedChange) => void
  /** Calls back whenever somebody else may have saved something; gives what ends that. */
  listen?: (look: () => void) => () => void
  /** How devices reach environments; without it, they don't. */
  relay?: RelaySettings
  settings?: CloudSettings
  log?: Log
}

export interface Cloud {
  /** Where people and their devices reach it. */
  origin: string
  close(): Promise<void>
}

const LOOPBACK = '127.0.0.1'
/** What requests under way have to end in when the cloud closes. */
const CLOSE_PATIENCE = 5000

export async function startCloud(options: CloudOptions): Promise<Cloud> {
  const { dataFolder, storesFolder, embedded = false, settings = {}, log = consoleLog } = options
  const { clock: now = () => new Date(), fetch = globalThis.fetch } = options
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
  // The port is kept once there are tables. New ones would turn everybody away whose account was in
  // those that are missing, and hide what they wrote.
  const mustExist = existsSync(portFileIn(dataFolder))
  const database = openTables(join(dataFolder, 'cloud.sqlite'), { mustExist })
  if (embedded) endLinks(database)
  // A device on a slow line may need long for a large file.
  const server = createServer({ requestTimeout: HOUR })
  const port = await startListening(server, options).catch((failure: unknown) => {
    database.close()
    throw failure
  })
  const origin = new URL(settings.address ?? `http://${LOOPBACK}:${port}`).origin

  const records = new Records(database)
  const inTurn = (work: () => void) => {
    records.turn(work).catch((failure: unknown) => log.fault(failure))
  }
  const look = () => inTurn(() => streams.look())
  const bytes = (storeId: string) =>
    options.bytes ?? openBytes(join(dataFolder, 'bytes', storeId), now)
  const stores = new CloudStores({
    folder: storesFolder,
    database,
    embedded,
    now,
    committed(change) {
      options.committed?.(change)
      if (!options.listen) inTurn(() => streams.moved(change))
    },
    bytes,
    log,
  })
  const keepUp = async () => {
    const steps = stores.keepUp()
    // Requests come in between.
    do await setImmediate()
    while (server.listening && !(await records.turn(() => steps.next())).done)
  }
  // Whoever shares the folder looks after it.
  const hourly = embedded
    ? undefined
    : setInterval(() => void keepUp().catch((failure: unknown) => log.fault(failure)), HOUR).unref()
  const streams = new Streams(stores)
  const stopListening = options.listen?.(look)

  const send = settings.mail
    ? mailThrough(settings.mail)
    : mailIntoFiles(join(dataFolder, 'mail'), now)
  const mails = openAccountMails({ origin, send, now, log })
  const signIn = openSignIn({ records, mails, now, embedded })
  const mailLinks = openMailLinks(records, mails, now)
  const clients = settings.providers ?? {}
  const providerSignIn = openProviderSignIn({ origin, clients, records, now, fetch, log })
  const personCheck = openPersonCheck(settings.personCheck, fetch)
  const identify = openCallers(records, now, embedded)
  const api = openApi(database)
  const relay = openRelay(options.relay ?? settings.relay, { now, fetch, log })
  const cloud = { database, stores, previews: new Previews(now), relay, now, log }

  const routes = {
    ...accountRoutes({
      records,
      signIn,
      mails,
      mailLinks,
      providerSignIn,
      personCheck,
      streams,
      identify,
      signUpKey: options.signUpKey,
    }),
    ...pageRoutes({ mailLinks, providerSignIn, streams }),
    ...deviceRoutes({ api, cloud, records, streams, identify }),
    ...syncRoutes({ records, stores, bytes, identify }),
    ...environmentRoutes({ records, relay, now }),
  }
  const hosts = embedded ? [`${LOOPBACK}:${port}`, `localhost:${port}`] : undefined
  server.on('request', requestListener(openOriginCheck(origin, hosts), routes, log))

  return {
    origin,
    async close() {
      stopListening?.()
      clearInterval(hourly)
      streams.close()
      await close(server)
      await records.turn(() => {
        stores.close()
        database.close()
      })
    },
  }
}

const portFileIn = (dataFolder: string) => join(dataFolder, 'port')

/** On this computer alone, unless people are told an address that leads here from elsewhere. */
function startListening(server: Server, { dataFolder, port, settings }: CloudOptions) {
  const host = settings?.address === undefined ? LOOPBACK : undefined
  return port === undefined
    ? listenOnKeptPort(server, portFileIn(dataFolder), host)
    : listen(server, port, host)
}

function close(server: Server): Promise<void> {
  return new Promise((resolve) => {
    const late = setTimeout(() => server.closeAllConnections(), CLOSE_PATIENCE)
    server.close(() => {
      clearTimeout(late)
      resolve()
    })
    server.closeIdleConnections()
  })
}
