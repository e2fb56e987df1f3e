/**
 * The host: the long-running part of the service, which keeps terminals, agents and folders going
 * between the requests of its clients. It checks who asks and about what, and hands the request to
 * the module that registered an answer for it.
 */

import { jsonObject, type JsonObject } from '@zarvo/basics/json'
import type { Log } from '@zarvo/basics/log'
import { Refusal } from '@zarvo/basics/refusal'
import { assertFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import type { Activity, Call, StartModule } from '../base/host-module.ts'
import { answer, checked } from '../base/refusal.ts'
import { within } from '../base/within.ts'
import type { HostIdentity, RunningHost } from '../host-process/index.ts'
import { Clients } from './clients.ts'
import { openHttpHost, type HttpRequest } from './http.ts'
import { Modules } from './modules.ts'

export interface HostOptions extends HostIdentity {
  modules: readonly StartModule[]
  log: Log
  logFolder: string
}

/** How long the end waits for requests under way, in milliseconds. */
const REQUEST_PATIENCE = 5000

/**
 * Starts the modules and listens. Closing takes no new request, gives those under way a few seconds,
 * and ends the modules.
 */
export async function openHost(options: HostOptions): Promise<RunningHost> {
  const { instanceId, build, log } = options
  const modules = new Modules(log, options.logFolder)
  const clients = new Clients(modules, log)
  await modules.start(options.modules, {
    tell: clients.tell.bind(clients),
    moved: clients.moved.bind(clients),
  })

  /** The answers to the host's own routes; the rest is for the modules. */
  const routes: Record<string, (body: JsonObject, signal: AbortSignal) => unknown> = {
    '/instance': () => {
      const activity: Activity = { ...modules.activity, clients: clients.count }
      return { instanceId, build, activity }
    },
    '/open': async ({ project }) => (await modules.runtimes()).open(text(project)),
    '/environment/open': async ({ reattach }) => {
      const target = await (await modules.runtimes()).environment()
      if (jsonObject(reattach) && reattach.generation !== target.workspace.generation) {
        throw new ExecutionFailure(
          'Local execution was replaced by another instance. Reconnect explicitly.',
          'identity-mismatch',
        )
      }
      return target
    },
    '/attach': async ({ clientId, workspace, project, environment }) => {
      const runtimes = await modules.runtimes()
      const target = await (environment ? runtimes.environment() : runtimes.open(text(project)))
      checked((given) => assertFolderSession(target.workspace, given), workspace)
      clients.attach(text(clientId), target)
    },
    '/release': ({ clientId, workspace }) => {
      if (jsonObject(workspace)) clients.release(text(clientId), text(workspace.daemonFolderId))
    },
    '/detach': ({ clientId }) => clients.detach(text(clientId)),
  }

  async function respond(path: string, body: JsonObject, signal: AbortSignal): Promise<unknown> {
    if (Object.hasOwn(routes, path)) return routes[path]?.(body, signal)
    const call: Call = { client: String(body.clientId ?? ''), argument: body.argument, signal }
    const handler = await modules.handler(path)
    // All other paths are services of the person.
    if (!path.startsWith('/rpc/')) return handler(call)
    return handler({ ...call, target: clients.target(call.client, body.workspace) })
  }

  async function take({ path, body, response, signal }: HttpRequest) {
    if (path === '/events' && jsonObject(body) && typeof body.clientId === 'string') {
      return clients.connect(body.clientId, response)
    }
    const result = await answerText(() => {
      if (jsonObject(body)) return respond(path, body, signal)
      throw new Refusal('The request is too large or could not be read.')
    }, log)
    response.writeHead(200, {
      'Content-Type': 'application/json',
      'Content-Length': Buffer.byteLength(result),
    })
    response.end(result)
  }

  const http = await openHttpHost(options.token, take, log)
  return {
    url: http.url,
    async close() {
      clients.detachAll()
      await within(REQUEST_PATIENCE, http.close())
      await modules.close()
    },
  }
}

/** An answer that cannot be written is a fault like any other, and no reason for the host to end. */
async function answerText(operation: () => unknown, log: Log): Promise<string> {
  try {
    return JSON.stringify(await answer(operation, log))
  } catch (failure) {
    return JSON.stringify(await answer(() => Promise.reject(failure as Error), log))
  }
}

function text(value: unknown): string {
  if (typeof value !== 'string') throw new Refusal('The request could not be read.')
  return value
}
