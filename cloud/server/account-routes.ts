/**
 * Signing in and out, over HTTP. These routes lie outside `/api`, so that no window can reach them
 * through the calls that its local service passes on.
 */

import { CHALLENGE_ROUTE } from '@zarvo/contracts/cloud/challenge'
import { CHALLENGE_HEADER } from '@zarvo/contracts/cloud/headers'
import type { Database } from '@zarvo/content-engine/database'
import { fieldsOf } from '@zarvo/contracts/daemon/content/value-checks'
import { identityOf, profileOf } from '../accounts/identities.ts'
import { updateProfile } from '../accounts/profile.ts'
import type { ProviderSignIn } from '../accounts/provider-sign-in.ts'
import { endSession } from '../accounts/sessions.ts'
import type { Fields, SignIn } from '../accounts/sign-in.ts'
import { SignInFailed } from '../base/refusal.ts'
import { localeOf, textsIn } from '../base/texts.ts'
import type { Turns } from '../base/turns.ts'
import type { Streams } from '../stores/streams.ts'
import { type Identify, onAccount } from './callers.ts'
import { notePage, passwordPage } from './pages.ts'
import type { PersonCheck } from './person-check.ts'
import { type Answer, parseBody, type Respond, type Routes } from './web-server.ts'

interface Services {
  database: Database
  turns: Turns
  signIn: SignIn
  providerSignIn: ProviderSignIn
  personCheck: PersonCheck
  streams: Streams
  identify: Identify
}

export function accountRoutes(services: Services): Routes {
  const { database, turns, signIn, providerSignIn, personCheck, streams, identify } = services

  /** A request that makes the cloud mail somebody. */
  const guarded =
    (work: (fields: Fields) => Promise<unknown>): Respond =>
    async ({ headers, body }) => {
      await personCheck.verify(headers[CHALLENGE_HEADER])
      return { json: (await work(jsonOf(body))) ?? {} }
    }

  return {
    'GET /auth/methods': () => ({
      json: { password: true, providers: providerSignIn.providers },
    }),
    [`GET ${CHALLENGE_ROUTE}`]: () => personCheck.page(),

    'POST /auth/sign-in': async ({ body }) => ({ json: await signIn.signIn(jsonOf(body)) }),
    'POST /auth/sign-up': guarded(signIn.signUp),
    'POST /auth/verify-mail': guarded(signIn.mailConfirmation),
    'POST /auth/reset': guarded(signIn.mailPasswordLink),

    'GET /auth/verify': async ({ url }) => {
      const locale = localeOf(url.searchParams.get('locale'))
      const confirmed = await signIn.confirmAddress(url.searchParams.get('token') ?? '')
      const texts = textsIn(locale)
      return confirmed ? notePage(texts.confirmed, texts.confirmedNote, locale) : deadLink(locale)
    },
    'GET /auth/password': ({ url }) => askForPassword(url.searchParams),
    'POST /auth/password': ({ body }) => takePassword(new URLSearchParams(body)),

    'POST /auth/social': ({ body }) => ({ json: providerSignIn.begin(jsonOf(body)) }),
    'GET /auth/social/return': async ({ url, headers }) => {
      const onward = await providerSignIn.returned(url.searchParams)
      if (onward !== undefined) return { redirect: onward }
      const locale = localeOf(/^pt/i.test(headers['accept-language'] ?? '') ? 'pt-BR' : undefined)
      const { signInExpired, signInExpiredNote } = textsIn(locale)
      return notePage(signInExpired, signInExpiredNote, locale, 400)
    },
    'POST /auth/social/finish': async ({ body }) => ({
      json: await providerSignIn.finish(jsonOf(body)),
    }),

    'POST /auth/sign-out': async ({ headers }) => {
      const { session } = await identify(headers)
      await turns.run(() => endSession(database, session))
      return { json: {} }
    },
    'GET /auth/profile': async ({ headers }) => {
      const { subject } = onAccount(await identify(headers))
      return { json: await turns.run(() => profileOf(identityOf(database, subject))) }
    },
    'PUT /auth/profile': async ({ headers, body }) => {
      const { subject, accountId } = onAccount(await identify(headers))
      const change = jsonOf(body)
      const profile = await turns.run(() =>
        database.write(() => updateProfile(database, subject, change)),
      )
      streams.tell(accountId, { type: 'account' })
      return { json: profile }
    },
  }

  async function askForPassword(fields: URLSearchParams, problem?: string): Promise<Answer> {
    const locale = localeOf(fields.get('locale'))
    const secret = fields.get('token') ?? ''
    const email = await signIn.passwordLinkOf(secret)
    return email === undefined ? deadLink(locale) : passwordPage(email, secret, locale, problem)
  }

  async function takePassword(fields: URLSearchParams): Promise<Answer> {
    const locale = localeOf(fields.get('locale'))
    const texts = textsIn(locale)
    try {
      const secret = fields.get('token') ?? ''
      const accountId = await signIn.setPassword(secret, fields.get('password'))
      if (accountId === undefined) return deadLink(locale)
      streams.hangUp(accountId)
      return notePage(texts.passwordSet, texts.passwordSetNote, locale)
    } catch (refusal) {
      const length = refusal instanceof SignInFailed && refusal.failure
      if (length !== 'password-too-short' && length !== 'password-too-long') throw refusal
      return askForPassword(fields, texts[length])
    }
  }
}

function deadLink(locale: ReturnType<typeof localeOf>): Answer {
  const texts = textsIn(locale)
  return notePage(texts.deadLink, texts.deadLinkNote, locale, 404)
}

/** Anything but a JSON object has no fields. */
function jsonOf(body: string): Fields {
  return fieldsOf(parseBody(body))
}
