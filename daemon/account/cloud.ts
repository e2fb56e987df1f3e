/** The service's own way to the cloud, with the secrets that the vault keeps for it. */

import { jsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import { isOneOf } from '@zarvo/basics/values'
import {
  CHALLENGE_HEADER,
  COMPUTER_KEY_HEADER,
  DEVICE_CREDENTIAL_HEADER,
} from '@zarvo/contracts/cloud/headers'
import { ACCOUNT_SIGN_IN_FAILURES, SignInError } from '@zarvo/contracts/cloud/profile'
import { within } from '../base/within.ts'
import type { CloudPlace } from './cloud-place.ts'

/** What shows the cloud who asks. */
export interface Secrets {
  session: string
  /** The credential of this device, once it belongs to the account. */
  device?: string
}

export interface CloudAsk {
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** JSON text, bytes, a stream of them, or a value to send as JSON. */
  body?: unknown
  headers?: Record<string, string>
  secrets?: Secrets
  challenge?: string
  /** Goes with a sign-up on the cloud of this computer. */
  computerKey?: string
}

/** The cloud said no; programs act on its code. */
export class CloudRefusal extends Refusal {
  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message)
  }
}

/** How long the cloud may take for an answer, in milliseconds. */
const PATIENCE = 20_000

export class Cloud {
  readonly #place: CloudPlace
  readonly #fetch: typeof fetch

  constructor(place: CloudPlace, fetch: typeof globalThis.fetch) {
    this.#place = place
    this.#fetch = fetch
  }

  /** Fails when the cloud does not start in time. */
  async origin(): Promise<string> {
    await within(PATIENCE, this.#place.settled())
    const { origin } = this.#place
    if (origin === undefined) throw new Error('The cloud has not started.')
    return origin
  }

  /** Sends a request and gives the answer as it comes. Fails when there is none. */
  async send(
    path: string,
    { method = 'GET', body, headers, secrets, challenge, computerKey }: CloudAsk,
    signal?: AbortSignal,
  ) {
    const url = new URL(path, await this.origin())
    return this.#fetch(url, {
      method,
      body: isSentAsIs(body) ? body : JSON.stringify(body),
      headers: {
        ...(body !== undefined && { 'content-type': 'application/json' }),
        ...(secrets && { authorization: `Bearer ${secrets.session}` }),
        ...(secrets?.device !== undefined && { [DEVICE_CREDENTIAL_HEADER]: secrets.device }),
        ...(challenge !== undefined && { [CHALLENGE_HEADER]: challenge }),
        ...(computerKey !== undefined && { [COMPUTER_KEY_HEADER]: computerKey }),
        ...headers,
      },
      redirect: 'error',
      ...(body instanceof ReadableStream && { duplex: 'half' }),
      signal: signal ?? AbortSignal.timeout(PATIENCE),
    })
  }

  /** Asks for something that belongs to signing in, and reads the answer. */
  async ask<Answer>(path: string, request: CloudAsk): Promise<Answer> {
    const { response, text } = await this.send(path, request)
      .then(async (response) => ({ response, text: await response.text() }))
      .catch((reason: unknown) => {
        const isLate = reason instanceof DOMException && reason.name === 'TimeoutError'
        throw new SignInError(isLate ? 'expired' : 'unreachable')
      })
    const answer = readJson(text)
    // Whatever else answers in the cloud's place, such as a network's own sign-in page, has no JSON.
    if (response.ok && answer !== undefined) return answer as Answer
    const { failure, message, code } = jsonObject(answer) ? answer : {}
    if (isOneOf(ACCOUNT_SIGN_IN_FAILURES, failure)) throw new SignInError(failure)
    // A refusal of the cloud is a sentence for the person; what went wrong there is not.
    if (response.status < 500 && typeof message === 'string') {
      throw new CloudRefusal(message, typeof code === 'string' ? code : undefined)
    }
    throw new SignInError('unavailable')
  }

  /** Runs one of the cloud's methods; without another name, one about this device's part in the account. */
  async call<Answer>(
    method: string,
    secrets: Secrets,
    argument?: object,
    controller = 'sync',
  ): Promise<Answer> {
    const body = { args: argument ? [argument] : [] }
    const { data } = await this.ask<{ data: Answer }>(`/api/${controller}/${method}`, {
      method: 'POST',
      body,
      secrets,
    })
    return data
  }
}

/** Waits until the cloud has answered; that it refuses is an answer too. */
export async function answered(request: Promise<unknown>): Promise<void> {
  try {
    await request
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure
  }
}

function isSentAsIs(
  body: unknown,
): body is string | Uint8Array<ArrayBuffer> | ReadableStream | undefined {
  if (body === undefined || typeof body === 'string') return true
  return body instanceof Uint8Array || body instanceof ReadableStream
}

/** Nothing when the text is none. */
export function readJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
