/** What environments and the relay ask, which have no session of a person. */

import type { IncomingHttpHeaders } from 'node:http'
import { fieldsOf } from '@zarvo/basics/json'
import {
  ENVIRONMENT_LINK_PATH,
  ENVIRONMENT_SIGNATURE_HEADER,
  type EnvironmentLinkMethod,
} from '@zarvo/contracts/cloud/environment-link'
import { RELAY_ROUTES } from '@zarvo/contracts/relay'
import type { Database } from '@zarvo/sqlite/database'
import { cloudRequest } from '@zarvo/sync-core'
import type { Records } from '../base/records.ts'
import { CallRefusal } from '../base/refusal.ts'
import { joinRequests } from '../environments/join-requests.ts'
import {
  environmentBehind,
  type EnvironmentRow,
  isPresent,
  isSignedBy,
  Keyring,
  recordIn,
  type Relay,
  tellEnvironments,
} from '../environments/index.ts'
import { parseBody, type Respond, type Routes } from './web-server.ts'

interface Services {
  records: Records
  relay: Relay
  now: () => Date
}

/**
 * Runs inside the write that `serve` opens, for an environment whose signature has been checked.
 * What it returns becomes the JSON of the answer, and undefined becomes null.
 */
type Answer = (database: Database, environment: EnvironmentRow, argument: unknown) => unknown

export function environmentRoutes({ records, relay, now }: Services): Routes {
  const answers: Record<EnvironmentLinkMethod, Answer> = {
    // Gives null to the environment while there is no relay or its address is not known.
    ticket: (_, environment) => relay.connectTicket(environment),
    keyring: (database, { accountId }) => new Keyring(database, accountId).listing(),
    addRecord(database, { accountId }, argument) {
      new Keyring(database, accountId).add(recordIn(fieldsOf(argument).record))
      tellEnvironments(database, relay, accountId, 'keyring')
    },
    joins: (database, { accountId }) => ({
      requests: joinRequests(database, now()).waiting(accountId),
    }),
    answerJoin(database, { accountId }, argument) {
      const id = String(fieldsOf(argument).id)
      const requests = joinRequests(database, now())
      const { record } = fieldsOf(argument)
      // The missing `record` is the refusal: there is no field that says yes or no. With a record
      // the request is admitted, and that record goes in with it.
      if (record === undefined) requests.answer(accountId, id, 'denied')
      else requests.admit(accountId, id, recordIn(record))
      tellEnvironments(database, relay, accountId, 'joins')
      tellEnvironments(database, relay, accountId, 'keyring')
    },
  }

  function serve(method: EnvironmentLinkMethod): Respond {
    return ({ headers, body }) =>
      records.write((database) => {
        // Comes before `parseBody`, so a body is read as JSON only once its signature has passed.
        // A throw here also ends the write before a method has run.
        const environment = identify(database, method, headers, body)
        const argument = body === '' ? undefined : parseBody(body)
        return { status: 200, json: answers[method](database, environment, argument) ?? null }
      })
  }

  // Wants three things: a credential that finds an environment, a time within fifteen minutes of
  // the cloud's clock, and a signature by the key in that environment's row. Whichever is lacking,
  // the caller gets the same 401 and does not learn which it was.
  function identify(
    database: Database,
    method: EnvironmentLinkMethod,
    headers: IncomingHttpHeaders,
    body: string,
  ): EnvironmentRow {
    const [, credential = ''] = /^Bearer (\S+)$/i.exec(headers.authorization ?? '') ?? []
    const environment = environmentBehind(database, credential)
    // The header holds the time, a dot and the signature: `5000.abc` gives the time 5000 and the
    // signature `abc`. A missing header turns into the text `undefined`, which leaves NaN as the
    // time and no signature.
    const [time, signature] = String(headers[ENVIRONMENT_SIGNATURE_HEADER]).split('.')
    const at = Number(time)
    if (environment && isPresent(at, now())) {
      // Method and time are signed along with the body, so a signature made for `joins` does not
      // fit `answerJoin`, nor another time. The body goes in as the text that came, since parsing
      // and writing it again could change its bytes.
      const signed = cloudRequest(environment.id, method, at, new TextEncoder().encode(body))
      if (isSignedBy(environment.publicKey, signed, signature)) return environment
    }
    throw new CallRefusal('This computer has to enroll again.', 401, 'not-enrolled')
  }

  // The table's keys make the routes, so a method that is added to `answers` gets its path and its
  // signature check without a further step.
  const methods = Object.keys(answers) as EnvironmentLinkMethod[]
  return {
    ...Object.fromEntries(
      methods.map((method) => [`POST ${ENVIRONMENT_LINK_PATH}${method}`, serve(method)]),
    ),
    [`POST ${RELAY_ROUTES.presence}`]: async ({ body }) => {
      const report = relay.presence(fieldsOf(parseBody(body)).token)
      // `presence` also gives undefined where the cloud has no relay settings, so there every
      // report is refused.
      if (!report) throw new CallRefusal('Only the relay reports this.', 403)
      await records.write((database) => {
        // Has to come before the changes. If A and B are online and a full report names only B as
        // online, A ends at 0 and B goes to 0 and back to 1. A keeps its old `last_seen_at`, as
        // only the named ones get a new time.
        if (report.isAll) database.run('UPDATE environments SET online = 0 WHERE online = 1')
        for (const { environmentId, online } of report.changes) {
          database.run(
            'UPDATE environments SET online = ?, last_seen_at = ? WHERE id = ?',
            online ? 1 : 0,
            now().getTime(),
            environmentId,
          )
        }
      })
      return {}
    },
  }
}
