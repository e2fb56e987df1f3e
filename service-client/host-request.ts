/** Requests to the local service's host, on the loopback interface and with its token. */

import { request as httpRequest } from 'node:http'
import {
  ExecutionFailure,
  serviceValue,
  type ServiceResult,
} from '@zarvo/contracts/daemon/execution-cause'

export interface HostDescriptor {
  /** The host's base address; the paths of requests are appended to it. */
  url: string
  token: string
  instanceId: string
}

/** Nobody takes connections at the host's address: nothing of the request was delivered. */
export class HostGone extends ExecutionFailure {
  constructor() {
    super(NOT_CONNECTED, 'endpoint-unreachable')
  }
}

const NOT_CONNECTED = 'Could not connect to the local host.'

/** Sends one request and resolves with the answer's value. */
export async function hostRequest(
  descriptor: HostDescriptor,
  path: string,
  body: object = {},
  timeout = 120_000,
): Promise<unknown> {
  const { status, text } = await post(descriptor, path, JSON.stringify(body), timeout)
  if (status === 403) {
    throw new ExecutionFailure(
      'Local host returned 403: it rejected this client’s credential.',
      'unauthorized',
    )
  }
  if (status < 200 || status > 299) {
    throw new Error(`Local host returned ${status}. Reconnect to the project.`)
  }
  return serviceValue(JSON.parse(text) as ServiceResult)
}

/**
 * The global `fetch` gives up after five minutes without an answer, which a long agent run needs;
 * plain HTTP waits as long as it is told to, and follows no redirect.
 */
function post(descriptor: HostDescriptor, path: string, body: string, timeout: number) {
  return new Promise<{ status: number; text: string }>((resolve, reject) => {
    const late = AbortSignal.timeout(timeout)
    const fail = (failure?: NodeJS.ErrnoException) => {
      if (late.aborted) {
        reject(new ExecutionFailure('Local host did not respond in time.', 'timeout'))
      } else if (failure?.code === 'ECONNREFUSED') {
        reject(new HostGone())
      } else {
        reject(new ExecutionFailure(NOT_CONNECTED, 'endpoint-unreachable'))
      }
    }
    const request = httpRequest(
      descriptor.url + path,
      {
        method: 'POST',
        headers: {
          Authorization: `Bearer ${descriptor.token}`,
          'Content-Type': 'application/json',
          'Content-Length': Buffer.byteLength(body),
        },
        // A kept connection may be closed by the host just as the next request goes out on it.
        agent: false,
        signal: late,
      },
      (response) => {
        const status = response.statusCode ?? 0
        if (status >= 300 && status < 400) {
          response.destroy()
          return fail()
        }
        const pieces: Buffer[] = []
        response.on('data', (piece: Buffer) => pieces.push(piece))
        response.on('end', () => resolve({ status, text: Buffer.concat(pieces).toString('utf8') }))
        response.on('error', fail)
      },
    )
    request.on('error', fail)
    request.end(body)
  })
}
