/** The host's event stream: one answer that never ends, with a JSON object on each line. */

import { request as httpRequest, type IncomingMessage } from 'node:http'
import { jsonObject, type JsonObject } from '@zarvo/basics/json'
import { Lines } from '@zarvo/basics/lines'
import { ExecutionFailure } from '@zarvo/contracts/daemon/execution-cause'
import type { HostDescriptor } from './host-request.ts'

const OPEN_TIMEOUT = 10_000
/**
 * Held against what `stream.pending` reports after each piece of text, so it bounds a line whose
 * end has not come yet, not the whole stream.
 */
const LONGEST_UNFINISHED_LINE = 1_048_576

export type HostEvent = JsonObject & { type?: unknown }

/** Opens the stream and checks that it is one. The signal ends it, at any time. */
export async function openHostStream(
  descriptor: HostDescriptor,
  body: { clientId: string; parentOrigin: string },
  signal: AbortSignal,
): Promise<AsyncIterable<HostEvent>> {
  const response = await answerOf(descriptor, JSON.stringify(body), signal)
  const { statusCode: status = 0, headers } = response
  // An answer that names no encoding counts as plain. A compressed one is refused, because the
  // reader below takes the body directly as UTF-8 text.
  const encoding = headers['content-encoding'] ?? 'identity'
  const isStream = headers['content-type']?.includes('application/x-ndjson')
  if (status < 200 || status > 299 || !isStream || encoding !== 'identity') {
    // The body of a refused answer is never read, and it may have no end, so its connection has to
    // be closed here.
    response.destroy()
    throw new ExecutionFailure(
      'Could not attach to the local host. Reconnect to the project.',
      status === 403 ? 'unauthorized' : 'endpoint-unreachable',
    )
  }
  // A generator runs only once it is iterated: a broken line or a lost connection later fails the
  // caller's loop, not this function.
  return events(response)
}

function answerOf(
  descriptor: HostDescriptor,
  body: string,
  signal: AbortSignal,
): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    const request = httpRequest(`${descriptor.url}/events`, {
      method: 'POST',
      headers: {
        Authorization: `Bearer ${descriptor.token}`,
        'Content-Type': 'application/json',
        'Accept-Encoding': 'identity',
      },
      agent: false,
      signal,
    })
    // Limits only the wait for the answer's head. Once that has come the timer is cleared, and the
    // stream may stay silent for as long as it likes. Destroying the request with an error leads
    // to the handler below, which rejects.
    const late = setTimeout(() => request.destroy(new Error('Too late.')), OPEN_TIMEOUT)
    request.on('response', (response) => {
      clearTimeout(late)
      resolve(response)
    })
    request.on('error', () => {
      clearTimeout(late)
      reject(new ExecutionFailure('Could not connect to the local host.', 'endpoint-unreachable'))
    })
    request.end(body)
  })
}

async function* events(response: IncomingMessage): AsyncGenerator<HostEvent> {
  const stream = new Lines()
  // With the encoding set, a character whose bytes are split between two pieces still arrives
  // whole.
  for await (const text of response.setEncoding('utf8')) {
    const lines = stream.take(text)
    if (stream.pending > LONGEST_UNFINISHED_LINE) {
      throw new Error('Host event exceeded the stream limit.')
    }
    for (const line of lines) {
      // A blank line skips the parser, which would throw on it. Any other line that is not JSON
      // throws and ends the stream.
      const event: unknown = line.trim() && JSON.parse(line)
      if (jsonObject(event)) yield event
    }
  }
}
