/** What devices ask for all the time: the records and methods of `/api`, and the news. */

import { onAccount, onDevice } from '../accounts/sessions.ts'
import type { Api } from '../api/index.ts'
import type { ApiCall, ApiCloud } from '../api/call.ts'
import type { Records } from '../base/records.ts'
import { endWithRemoved, type Streams } from '../stores/streams.ts'
import type { Identify } from './callers.ts'
import { parseBody, type Routes } from './web-server.ts'

interface Services {
  api: Api
  cloud: ApiCloud
  records: Records
  streams: Streams
  identify: Identify
}

/** Waits for the outside world and never touches the database, so it holds nobody up. */
const OUTSIDE = '/api/web-links/preview'

export function deviceRoutes({ api, cloud, records, streams, identify }: Services): Routes {
  return {
    '/api/': async ({ method, url, headers, body }) => {
      const caller = onAccount(await identify(headers))
      // The path keeps its query here. An empty body becomes undefined, so `parseBody` is not
      // asked to read one.
      const call: ApiCall = {
        method,
        url: url.pathname + url.search,
        body: body === '' ? undefined : parseBody(body),
        caller,
        cloud,
        afterwards: [],
      }
      // The query plays no part: `/api/Web-Links/Preview?url=x` is compared as
      // `/api/web-links/preview`.
      const outside = url.pathname.toLowerCase() === OUTSIDE
      const answer = await (outside ? api(call) : records.turn(() => api(call)))
      // Runs once the turn is over, and only for an answer below 400. A call answered with 409
      // tells the streams nothing, whatever it had put into `afterwards`.
      if (answer.status < 400) for (const tell of call.afterwards) tell(streams)
      return answer
    },

    'GET /sync/events': async ({ headers, response }) => {
      // `identify` lets a removed device through, and `removed` is looked at before `onDevice`, so
      // that the device hears of its removal on the stream.
      const caller = await identify(headers)
      if (caller.removed) endWithRemoved(response)
      else {
        const { subject, accountId, deviceId } = onDevice(caller)
        await records.turn(() => streams.open({ subject, accountId, deviceId }, response))
      }
      return 'streaming' as const
    },
  }
}
