/**
 * Signing in with a provider in the person's browser. The device that began it waits on a loopback
 * address, to which the browser comes back with a code. Only that device can turn the code into a
 * session: it alone knows the verifier whose digest it gave at the start.
 */

import { createHash } from 'node:crypto'
import type { JsonObject } from '@zarvo/basics/json'
import type { Log } from '@zarvo/basics/log'
import { hasUnits } from '@zarvo/basics/text'
import { MINUTE } from '@zarvo/basics/time'
import { isOneOf } from '@zarvo/basics/values'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import type { Records } from '../base/records.ts'
import { OneTime } from '../base/one-time.ts'
import { newSecret } from '../base/secrets.ts'
import {
  askProvider,
  PROVIDER_IDS,
  type ProviderClient,
  type ProviderId,
  PROVIDERS,
} from './providers.ts'
import { identityBehind, type ProviderPerson } from './provider-links.ts'
import { type SignedIn, startSession } from './sessions.ts'

const RETURN_PATH = '/auth/social/return'

/** A sign-in for which the browser is away at the provider. */
interface Begun {
  provider: ProviderId
  client: ProviderClient
  codeVerifier: string
  /** Where the device waits, and what it wants back to know its own sign-in by. */
  redirect: string
  state: string
  codeChallenge: string
}

interface Services {
  origin: string
  clients: Partial<Record<ProviderId, ProviderClient>>
  records: Records
  now: () => Date
  fetch: typeof fetch
  log: Log
}

export type ProviderSignIn = ReturnType<typeof openProviderSignIn>

export function openProviderSignIn({ origin, clients, records, now, fetch, log }: Services) {
  const begun = new OneTime<Begun>(10 * MINUTE, now)
  const finished = new OneTime<{ person: ProviderPerson; codeChallenge: string }>(MINUTE, now)

  return {
    /** The providers that know this cloud. */
    providers: PROVIDER_IDS.filter((id) => clients[id] !== undefined),

    /** Answers the provider's page, for the person's browser. */
    begin({ provider, redirect, state, codeChallenge }: JsonObject): { authorizationUrl: string } {
      const client = isOneOf(PROVIDER_IDS, provider) ? clients[provider] : undefined
      const complete =
        isOneOf(PROVIDER_IDS, provider) &&
        isLoopback(redirect) &&
        hasUnits(state, 1, 512) &&
        hasUnits(codeChallenge, 43, 43)
      if (!client || !complete) throw new SignInError('provider-failed')
      const codeVerifier = newSecret()
      const url = new URL(PROVIDERS[provider].authorize)
      url.search = new URLSearchParams({
        response_type: 'code',
        client_id: client.id,
        redirect_uri: origin + RETURN_PATH,
        scope: PROVIDERS[provider].scope,
        state: begun.put({ provider, client, codeVerifier, redirect, state, codeChallenge }),
        code_challenge: challengeOf(codeVerifier),
        code_challenge_method: 'S256',
        prompt: 'select_account',
      }).toString()
      return { authorizationUrl: url.href }
    },

    /** Where the browser goes on to after the provider; nowhere when the sign-in is too old. */
    async returned(answer: URLSearchParams): Promise<string | undefined> {
      const attempt = begun.take(answer.get('state') ?? '')
      if (!attempt) return undefined
      const { provider, client, codeVerifier, codeChallenge } = attempt
      const onward = new URL(attempt.redirect)
      onward.searchParams.set('state', attempt.state)
      try {
        const code = answer.get('code')
        if (answer.get('error') === 'access_denied') throw new SignInError('cancelled')
        if (code === null) throw new SignInError('provider-failed')
        const exchange = { code, codeVerifier, redirect: origin + RETURN_PATH }
        const person = await askProvider(provider, client, exchange, fetch)
        onward.searchParams.set('code', finished.put({ person, codeChallenge }))
      } catch (failure) {
        if (!(failure instanceof SignInError)) log.fault(failure)
        const reason = failure instanceof SignInError ? failure.failure : 'provider-failed'
        onward.searchParams.set('failure', reason)
      }
      return onward.href
    },

    /** Turns the code that came back into a session, for the device that began the sign-in. */
    finish({ code, codeVerifier }: JsonObject): Promise<SignedIn> {
      const found = typeof code === 'string' ? finished.take(code) : undefined
      if (!found) throw new SignInError('expired')
      const proven =
        typeof codeVerifier === 'string' && challengeOf(codeVerifier) === found.codeChallenge
      if (!proven) throw new SignInError('provider-failed')
      return records.write((database) =>
        startSession(database, identityBehind(database, found.person, now()), now()),
      )
    },
  }
}

function challengeOf(codeVerifier: string): string {
  return createHash('sha256').update(codeVerifier).digest('base64url')
}

/** Anywhere else, the code could be read by somebody who is not this computer's person. */
function isLoopback(redirect: unknown): redirect is string {
  if (typeof redirect !== 'string' || !URL.canParse(redirect)) return false
  const { protocol, hostname } = new URL(redirect)
  return protocol === 'http:' && ['127.0.0.1', '[::1]'].includes(hostname)
}
