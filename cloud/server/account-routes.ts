/**
 * Signing in and out, over HTTP. These routes lie outside `/api`, so that no window can reach them
 * through the calls that its local service passes on.
 */

import { fieldsOf, type JsonObject } from '@zarvo/basics/json'
import { digestOf } from '@zarvo/basics/node/digest'
import { CHALLENGE_ROUTE } from '@zarvo/contracts/cloud/challenge'
import { CHALLENGE_HEADER, COMPUTER_KEY_HEADER } from '@zarvo/contracts/cloud/headers'
import type { AccountMails } from '../accounts/account-mails.ts'
import { identityOf, mailboxOf, profileOf } from '../accounts/identities.ts'
import type { MailLinks } from '../accounts/mail-links.ts'
import { updateProfile } from '../accounts/profile.ts'
import type { ProviderSignIn } from '../accounts/provider-sign-in.ts'
import { endSession, onAccount } from '../accounts/sessions.ts'
import type { SignIn } from '../accounts/sign-in.ts'
import type { Records } from '../base/records.ts'
import { CallRefusal } from '../base/refusal.ts'
import type { Streams } from '../stores/streams.ts'
import type { Identify } from './callers.ts'
import type { PersonCheck } from './person-check.ts'
import { type Exchange, parseBody, type Respond, type Routes } from './web-server.ts'

interface Services {
  records: Records
  signIn: SignIn
  mails: AccountMails
  mailLinks: MailLinks
  providerSignIn: ProviderSignIn
  personCheck: PersonCheck
  streams: Streams
  identify: Identify
  signUpKey?: string
}

export function accountRoutes(services: Services): Routes {
  const { records, signIn, mails, mailLinks, providerSignIn, personCheck } = services
  const { streams, identify, signUpKey } = services

  /** A request that makes the cloud mail somebody. */
  const guarded =
    (work: (fields: JsonObject, exchange: Exchange) => Promise<unknown>): Respond =>
    async (exchange) => {
      await personCheck.verify(exchange.headers[CHALLENGE_HEADER])
      return { json: (await work(fieldsIn(exchange.body), exchange)) ?? {} }
    }

  const signUp = guarded(({ email, password, locale }, exchange) =>
    signIn.signUp(callerOf(exchange), email, password, locale),
  )

  /** Whether the request comes from the local service that this cloud runs in. */
  function isOwnService({ headers }: Exchange): boolean {
    const key = headers[COMPUTER_KEY_HEADER]
    // The digests take the same time to compare, however much of the key was guessed.
    return (
      signUpKey !== undefined && typeof key === 'string' && digestOf(key) === digestOf(signUpKey)
    )
  }

  /** Tells the person's own service from other programs on the computer, and networks from each other. */
  function callerOf(exchange: Exchange): string {
    if (signUpKey !== undefined) return isOwnService(exchange) ? 'own service' : 'another program'
    const { sender, headers } = exchange
    // What stands before the cloud on the same computer says at the end of this whom it speaks for.
    const [client] = String(headers['x-forwarded-for'] ?? '')
      .split(',')
      .slice(-1)
    return (isLoopback(sender) && client?.trim()) || sender
  }

  return {
    'GET /auth/methods': () => ({ json: { password: true, providers: providerSignIn.providers } }),
    [`GET ${CHALLENGE_ROUTE}`]: () => personCheck.page(),

    'POST /auth/sign-up': (exchange) => {
      if (signUpKey !== undefined && !isOwnService(exchange)) {
        throw new CallRefusal('Sign up in Zarvo on this computer.', 403)
      }
      return signUp(exchange)
    },
    'POST /auth/verify-mail': guarded(({ email, locale }, exchange) =>
      mailLinks.mailConfirmation(callerOf(exchange), email, locale),
    ),
    'POST /auth/reset': guarded(async ({ email, locale }, exchange) => {
      await mailLinks.mailPasswordLink(callerOf(exchange), email, locale)
      // Whoever asks there reads the files of this computer's own cloud as well, if they find them.
      if (isOwnService(exchange)) return { mail: (await mails.written(mailboxOf(email))) ?? null }
      return undefined
    }),

    'POST /auth/sign-in': async (exchange) => {
      const { email, password } = fieldsIn(exchange.body)
      return { json: await signIn.signIn(callerOf(exchange), email, password) }
    },
    'POST /auth/social': ({ body }) => ({ json: providerSignIn.begin(fieldsIn(body)) }),
    'POST /auth/social/finish': async ({ body }) => ({
      json: await providerSignIn.finish(fieldsIn(body)),
    }),
    'POST /auth/sign-out': async ({ headers }) => {
      const { session } = await identify(headers)
      await records.turn((database) => endSession(database, session))
      return { json: {} }
    },

    'GET /auth/profile': async ({ headers }) => {
      const { subject } = onAccount(await identify(headers))
      const identity = await records.turn((database) => identityOf(database, subject))
      return { json: profileOf(identity) }
    },
    'PUT /auth/profile': async ({ headers, body }) => {
      const { subject, accountId } = onAccount(await identify(headers))
      const change = fieldsIn(body)
      const profile = await records.write((database) => updateProfile(database, subject, change))
      streams.tell(accountId, { type: 'account' })
      return { json: profile }
    },
  }
}

const isLoopback = (sender: string) => /^(::ffff:)?127\.|^::1$/.test(sender)

/** Anything but a JSON object has no fields. */
function fieldsIn(body: string): JsonObject {
  return fieldsOf(parseBody(body))
}
