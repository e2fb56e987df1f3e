/** Serves the records and methods that the contracts declare, to signed-in callers. */

import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import {
  Account,
  AccountPreferences,
  Device,
  Environment,
  EnvironmentController,
  Invitation,
  MissingLogic,
  NotificationsController,
  SyncController,
  SyncStore,
  Teamspace,
  TeamspaceMember,
  WebLinksController,
  Workspace,
  WorkspaceAudit,
  WorkspaceController,
  WorkspaceMember,
} from '@zarvo/contracts/cloud'
import type { Database } from '@zarvo/sqlite/database'
import { EntityError, ForbiddenError, SqlDatabase } from 'remult'
import { NodeSqliteDataProvider } from 'remult/remult-node-sqlite'
import { createRemultServer, type RemultServerOptions } from 'remult/server'
import { CallRefusal } from '../base/refusal.ts'
import type { ApiCall } from './call.ts'
import { environmentLogic } from './environments.ts'
import { deviceLogic, syncLogic } from './sync.ts'
import { webLinkLogic } from './web-links.ts'

const PROBLEM = 'Zarvo’s cloud ran into a problem. Try again later.'

/** What reads may ask for. The package has further actions, some answered before they are saved. */
const ACTIONS = [null, 'get', 'count']

export interface ApiAnswer {
  status: number
  /** Nothing for an answer without a body. */
  json?: unknown
}

export type Api = (call: ApiCall) => Promise<ApiAnswer>

export function openApi(database: Database): Api {
  Device.domain = deviceLogic
  EnvironmentController.domain = environmentLogic
  SyncController.domain = syncLogic
  WebLinksController.domain = webLinkLogic

  const server = createRemultServer<ApiCall>(
    {
      entities: [
        Account,
        AccountPreferences,
        Device,
        Environment,
        SyncStore,
        Workspace,
        WorkspaceMember,
        Invitation,
        Teamspace,
        TeamspaceMember,
        WorkspaceAudit,
      ],
      controllers: [
        EnvironmentController,
        NotificationsController,
        SyncController,
        WebLinksController,
        WorkspaceController,
      ],
      dataProvider: new SqlDatabase(new NodeSqliteDataProvider(database.connection)),
      ensureSchema: false,
      defaultGetLimit: 1000,
      logApiEndPoints: false,
      // Devices hear of changes on streams of their own.
      subscriptionServer: { publishMessage: async () => undefined },
      getUser: async ({ caller }) => ({ id: caller.accountId }),
      error: answerFailure,
    },
    {
      getRequestBody: async (call) => (isMethodCall(call) ? argumentIn(call.body) : call.body),
      buildGenericRequestInfo: (call) => ({ internal: call, public: { headers: new Headers() } }),
    },
  )

  return async (call) => {
    if (!ACTIONS.includes(new URL(call.url, 'http://cloud').searchParams.get('__action'))) {
      return { status: 400, json: { message: 'This cloud does not answer that.' } }
    }
    const answer = await server.handle(call)
    if (!answer) return { status: 404, json: { message: 'NotFound' } }
    return { status: answer.statusCode, json: answer.data }
  }
}

/** Rows are posted to `/api/<table>`, while each method has a path below that. */
function isMethodCall({ method, url }: ApiCall): boolean {
  return method === 'POST' && /^\/api\/[^/?]+\/[^/?]/.test(url)
}

/** A method takes one record. What is none has no fields, and fails the method's own checks. */
function argumentIn(body: unknown): { args: [JsonObject] } {
  const { args } = fieldsOf(body)
  return { args: [fieldsOf(Array.isArray(args) ? args[0] : undefined)] }
}

type Failure = Parameters<NonNullable<RemultServerOptions<ApiCall>['error']>>[0]

/** Tells callers a sentence and a code, never a stack or what the database said. */
async function answerFailure(failure: Failure): Promise<void> {
  const { exception, httpStatusCode, responseBody, req, sendError } = failure
  // The package prints this part of every failure it sends.
  delete responseBody.stack
  if (exception instanceof CallRefusal) {
    const { message, status, code } = exception
    sendError(status, { message, ...(code !== undefined && { code }) })
  } else if (exception instanceof MissingLogic) {
    sendError(501, { message: exception.message })
  } else if (isFault(exception)) {
    req?.cloud.log.fault(exception)
    sendError(500, { message: PROBLEM })
  } else {
    sendError(httpStatusCode, { message: String(responseBody.message) })
  }
}

function isFault(exception: unknown): boolean {
  return (
    exception instanceof Error &&
    !(exception instanceof EntityError || exception instanceof ForbiddenError)
  )
}
