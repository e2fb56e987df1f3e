/**
 * The host: the long-running part of the service, which keeps terminals, agents and folders going
 * between the requests of its clients. It checks who asks and about what, and hands the request to
 * the module that registered an answer for it.
 */

import { jsonObject, type JsonObject } from '@zarvo/basics/json'
import { assertFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import type { Log } from '../base/log.ts'
import { answer, checked, Refusal } from '../base/refusal.ts'
import { within } from '../base/within.ts'
import type { HostIdentity, RunningHost } from '../host-process/index.ts'
import type { Activity, Call, Handlers, HostModule, StartModule } from '../base/host-module.ts'
import { Clients } from './clients.ts'
import { openHttpHost, type HttpRequest } from './http.ts'

export interface HostOptions extends HostIdentity {
  modules: readonly StartModule[]
  log: Log
}

/** How long a stop waits for requests and for modules, in milliseconds. */
const STOP_PATIENCE = 5000

/**
 * Starts the modules and listens. Closing takes no new request, gives those under way a few seconds,
 * and ends the modules.
 */
export async function openHost(options: HostOptions): Promise<RunningHost> {
  const { instanceId, build, log } = options
  const modules: HostModule[] = []
  const clients = new Clients((client, folderId) => {
    for (const module of modules) {
      try {
        module.released?.(client, folderId)
      } catch (failure) {
        log.fault(failure)
      }
    }
  }, log)
  const listeners = {
    tell: clients.tell.bind(clients),
    moved: clients.moved.bind(clients),
  }
  for (const start of options.modules) {
    try {
      modules.push(await start(listeners))
    } catch (failure) {
      // The rest of the service is worth having without it: what it would answer is refused.
      log.fault(failure)
    }
  }

  function handler(kind: 'methods' | 'services', name: string): Handlers[string] {
    for (const { [kind]: handlers } of modules) {
      const found = handlers && Object.hasOwn(handlers, name) && handlers[name]
      if (found) return found
    }
    throw new Refusal('This version of the local Zarvo service does not offer that.')
  }

  function runtimes() {
    const runtimes = modules.find((module) => module.runtimes)?.runtimes
    if (!runtimes) {
      throw new Refusal('This version of the local Zarvo service opens no folders or terminals.')
    }
    return runtimes
  }

  function activity(): Activity {
    const running = modules.map((module) => module.activity?.() ?? {})
    const sum = (key: 'terminals' | 'operations') =>
      running.reduce((total, { [key]: count = 0 }) => total + count, 0)
    return { terminals: sum('terminals'), clients: clients.count, operations: sum('operations') }
  }

  /** The answers to the host's own routes; the rest is for the modules. */
  const routes: Record<string, (body: JsonObject, signal: AbortSignal) => unknown> = {
    '/instance': () => ({ instanceId, build, activity: activity() }),
    '/open': ({ project }) => runtimes().open(text(project)),
    '/environment/open': async ({ reattach }) => {
      const target = await runtimes().environment()
      if (jsonObject(reattach) && reattach.generation !== target.workspace.generation) {
        throw new ExecutionFailure(
          'Local execution was replaced by another instance. Reconnect explicitly.',
          'identity-mismatch',
        )
      }
      return target
    },
    '/attach': async ({ clientId, workspace, project, environment }) => {
      const target = environment
        ? await runtimes().environment()
        : await runtimes().open(text(project))
      checked((given) => assertFolderSession(target.workspace, given), workspace)
      clients.attach(text(clientId), target)
    },
    '/release': ({ clientId, workspace }) => {
      if (jsonObject(workspace)) clients.release(text(clientId), text(workspace.daemonFolderId))
    },
    '/detach': ({ clientId }) => clients.detach(text(clientId)),
  }

  function respond(path: string, body: JsonObject, signal: AbortSignal): unknown {
    if (Object.hasOwn(routes, path)) return routes[path]?.(body, signal)
    const call: Call = { client: String(body.clientId ?? ''), argument: body.argument, signal }
    const method = /^\/rpc\/(\w+)$/.exec(path)?.[1]
    if (method === undefined) return handler('services', path.slice(1))(call)
    return handler(
      'methods',
      method,
    )({
      ...call,
      target: clients.target(call.client, body.workspace),
    })
  }

  const http = await openHttpHost(options.token, async (request: HttpRequest) => {
    const { path, body, response, signal } = request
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
  })

  return {
    url: http.url,
    async close() {
      clients.detachAll()
      await within(STOP_PATIENCE, http.close())
      for (const module of modules.toReversed()) {
        await within(STOP_PATIENCE, stopped(module)).catch((failure: unknown) => log.fault(failure))
      }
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

async function stopped(module: HostModule): Promise<void> {
  await module.stop?.()
}

function text(value: unknown): string {
  if (typeof value !== 'string') throw new Refusal('The request could not be read.')
  return value
}
