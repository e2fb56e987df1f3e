/**
 * Signing in with a provider in the person's own browser. The browser comes back to an address on
 * this computer with a code, which only the service that began the sign-in can turn into a session.
 */

import { createHash, randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { Log } from '@zarvo/basics/log'
import { listen } from '@zarvo/basics/node/port'
import { MINUTE } from '@zarvo/basics/time'
import { isOneOf } from '@zarvo/basics/values'
import {
  ACCOUNT_SIGN_IN_FAILURES,
  type AccountSignInFailure,
  SignInError,
} from '@zarvo/contracts/cloud/profile'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import type { Cloud } from './cloud.ts'
import type { Admission } from './membership.ts'

/** How long the person may take in the browser, in milliseconds. */
const PATIENCE = 10 * MINUTE

const RETURN_PATH = '/signed-in'

export interface BrowserSignIn {
  /** The sign-in that is under way or has failed. */
  readonly current: AccountAnswer['signingIn']
  /**
   * Answers the provider's page, or nothing when `current` tells why there is none. A sign-in that
   * was under way is given up.
   */
  begin(provider: string): Promise<string | undefined>
  cancel(): void
}

interface Options {
  cloud: Cloud
  log: Log
  enter(admission: Admission): Promise<void>
  /** Ends the session of a sign-in that the person has given up. */
  decline(admission: Admission): void
  /** Hears when `current` tells how it ended. */
  ended(): void
}

/** One try, until it ends or the person gives it up. */
interface Attempt {
  provider: string
  /** Aborts when nobody waits for it any more. */
  signal: AbortSignal
  end(failure?: AccountSignInFailure): void
}

export function openBrowserSignIn(options: Options): BrowserSignIn {
  const { cloud, log, enter, decline, ended } = options
  let current: AccountAnswer['signingIn']
  let waiting = new AbortController()

  function cancel() {
    waiting.abort()
    current = undefined
  }

  /** Turns what the browser brought back into a session, or gives the reason why that failed. */
  async function finish(answer: URLSearchParams, codeVerifier: string, signal: AbortSignal) {
    const failure = answer.get('failure')
    if (isOneOf(ACCOUNT_SIGN_IN_FAILURES, failure)) return failure
    try {
      const body = { code: answer.get('code'), codeVerifier }
      const request = { method: 'POST', body } as const
      const admission = await cloud.ask<Admission>('/auth/social/finish', request)
      if (signal.aborted) {
        decline(admission)
        return 'cancelled'
      }
      await enter(admission)
      return undefined
    } catch (reason) {
      if (reason instanceof SignInError) return reason.failure
      log.fault(reason)
      return 'unavailable'
    }
  }

  /** Waits for the browser on a free port of this computer, and answers the provider's page. */
  async function open({ provider, signal, end }: Attempt) {
    const state = newSecret()
    const codeVerifier = newSecret()
    const codeChallenge = createHash('sha256').update(codeVerifier).digest('base64url')
    const origin = await cloud.origin().catch(() => {
      throw new SignInError('unreachable')
    })
    const late = setTimeout(end, PATIENCE, 'expired')
    signal.addEventListener('abort', () => clearTimeout(late))
    /** Browsers may ask for the same address twice, while its code works once. */
    let finishing: ReturnType<typeof finish> | undefined
    const server = createServer((request, response) => {
      answerBrowser(request, response).catch(log.fault)
    })
    async function answerBrowser(request: IncomingMessage, response: ServerResponse) {
      const [path, query] = (request.url ?? '').split('?')
      const answer = new URLSearchParams(query)
      if (path !== RETURN_PATH || answer.get('state') !== state) {
        response.writeHead(404).end()
        return
      }
      clearTimeout(late)
      finishing ??= finish(answer, codeVerifier, signal)
      const failure = await finishing
      end(failure)
      const note = `${origin}/auth/social/done${failure ? `?failure=${failure}` : ''}`
      response.writeHead(303, { Location: note, Connection: 'close' }).end()
    }
    const port = await listen(server, 0, '127.0.0.1')
    signal.addEventListener('abort', () => server.close())
    if (signal.aborted) server.close()

    const redirect = `http://127.0.0.1:${port}${RETURN_PATH}`
    const { authorizationUrl } = await cloud.ask<{ authorizationUrl: string }>('/auth/social', {
      method: 'POST',
      body: { provider, redirect, state, codeChallenge },
    })
    // The window has the system open it, which would also run other kinds of address.
    if (!/^https?:/.test(authorizationUrl)) throw new SignInError('provider-failed')
    return authorizationUrl
  }

  return {
    get current() {
      return current
    },
    cancel,

    async begin(provider) {
      cancel()
      waiting = new AbortController()
      const { signal } = waiting
      current = { provider }
      const end = (failure?: AccountSignInFailure) => {
        // The person may have given this one up and begun another.
        if (signal.aborted) return
        cancel()
        if (failure) current = { provider, failure }
        ended()
      }
      try {
        const page = await open({ provider, signal, end })
        return signal.aborted ? undefined : page
      } catch (reason) {
        end(reason instanceof SignInError ? reason.failure : 'unavailable')
        if (!(reason instanceof SignInError)) throw reason
        return undefined
      }
    },
  }
}

function newSecret(): string {
  return randomBytes(32).toString('base64url')
}
