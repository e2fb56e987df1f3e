/**
 * Signing in with a provider in the person's own browser. The browser comes back to an address on
 * this computer with a code, which only the service that began the sign-in can turn into a session.
 */

import { createHash, randomBytes } from 'node:crypto'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { ACCOUNT_SIGN_IN_FAILURES, type AccountSignInFailure } from '@zarvo/contracts/cloud/profile'
import type { AccountAnswer } from '@zarvo/contracts/daemon/account'
import { isOneOf } from '@zarvo/contracts/daemon/content/identity'
import type { Log } from '../base/log.ts'
import { type Cloud, SignInFailed } from './cloud.ts'
import type { Admission } from './membership.ts'

/** How long the person may take in the browser, in milliseconds. */
const PATIENCE = 10 * 60_000

const RETURN_PATH = '/signed-in'

export interface BrowserSignIn {
  /** The sign-in that is under way or has failed. */
  readonly current: AccountAnswer['signingIn']
  /** Answers the provider's page. A sign-in that was under way is given up. */
  begin(provider: string): Promise<string>
  cancel(): void
}

interface Options {
  cloud: Cloud
  log: Log
  enter(admission: Admission): Promise<void>
  /** Hears when `current` tells how it ended. */
  ended(): void
}

export function openBrowserSignIn({ cloud, log, enter, ended }: Options): BrowserSignIn {
  let current: AccountAnswer['signingIn']
  let listener: Server | undefined
  let late: NodeJS.Timeout | undefined

  function cancel() {
    clearTimeout(late)
    listener?.close()
    listener = undefined
    current = undefined
  }

  /** Where the browser is sent back to, with what came of it. */
  async function listen(state: string, returned: (answer: URLSearchParams) => Promise<void>) {
    const server = createServer(async (request, response) => {
      const { pathname, searchParams } = new URL(request.url ?? '/', 'http://device')
      if (pathname !== RETURN_PATH || searchParams.get('state') !== state) {
        response.writeHead(404).end()
        return
      }
      await returned(searchParams)
      const done = new URL('/auth/social/done', await cloud.origin())
      if (current?.failure) done.searchParams.set('failure', current.failure)
      response.writeHead(303, { Location: done.href, Connection: 'close' }).end()
    })
    await new Promise<void>((listening, failed) => {
      server.once('error', failed).listen(0, '127.0.0.1', listening)
    })
    return server
  }

  return {
    get current() {
      return current
    },
    cancel,

    async begin(provider) {
      cancel()
      const state = randomBytes(32).toString('base64url')
      const codeVerifier = randomBytes(32).toString('base64url')
      const codeChallenge = createHash('sha256').update(codeVerifier).digest('base64url')

      const end = (failure?: AccountSignInFailure) => {
        cancel()
        if (failure) current = { provider, failure }
        ended()
      }
      const server = await listen(state, async (answer) => {
        const failure = answer.get('failure')
        if (isOneOf(ACCOUNT_SIGN_IN_FAILURES, failure)) return end(failure)
        const body = { code: answer.get('code'), codeVerifier }
        try {
          await enter(await cloud.ask('/auth/social/finish', { method: 'POST', body }))
          end()
        } catch (reason) {
          if (!(reason instanceof SignInFailed)) log.fault(reason)
          end(reason instanceof SignInFailed ? reason.failure : 'unavailable')
        }
      })
      listener = server
      current = { provider }
      late = setTimeout(() => end('expired'), PATIENCE)

      const { port } = server.address() as AddressInfo
      const redirect = `http://127.0.0.1:${port}${RETURN_PATH}`
      try {
        const { authorizationUrl } = await cloud.ask<{ authorizationUrl: string }>('/auth/social', {
          method: 'POST',
          body: { provider, redirect, state, codeChallenge },
        })
        // The window opens it in the person's browser, which would also run other kinds of address.
        if (!/^https?:/.test(authorizationUrl)) throw new SignInFailed('provider-failed')
        return authorizationUrl
      } catch (failure) {
        cancel()
        throw failure
      }
    },
  }
}
