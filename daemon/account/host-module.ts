/**
 * The account's requests, which the host answers: signing in and out, the profile, and what a window
 * asks of the cloud. Every answer tells how the account stands.
 */

import { Refusal } from '@zarvo/basics/refusal'
import { newPasswordFailure, SignInError } from '@zarvo/contracts/cloud/profile'
import {
  type AccountAnswer,
  type AccountCommand,
  type AccountProfile,
  parseAccountCommand,
  type SignInMethods,
} from '@zarvo/contracts/daemon/account'
import type { Context } from '../base/context.ts'
import type { StartModule } from '../base/host-module.ts'
import { checked } from '../base/refusal.ts'
import { openSignals } from '../signals/index.ts'
import { openVault, SIGN_UP_KEY } from '../vault/index.ts'
import { openBrowserSignIn } from './browser-sign-in.ts'
import { openCloudEvents } from './cloud-events.ts'
import { Cloud, type Secrets } from './cloud.ts'
import type { CloudPlace } from './cloud-place.ts'
import { type AskEnvironments, openAccount, type OwnEnvironment } from './index.ts'
import {
  type Admission,
  type ContentSync,
  type DeviceDescription,
  openMembership,
} from './membership.ts'
import { passOn } from './passed-on.ts'

/**
 * What the host hands in. `cloud` is a place and not an address, because its origin can come and
 * go while the module runs.
 */
export interface AccountOptions {
  cloud: CloudPlace
  fetch: typeof fetch
  device: DeviceDescription
  sync: ContentSync
  environment: OwnEnvironment
}

/**
 * Each command type maps to a handler that takes only that command. A handler returns just what it
 * adds; `answer` puts the account's standing around it, so returning nothing is fine.
 */
type Answers = {
  [Type in AccountCommand['type']]: (
    command: AccountCommand & { type: Type },
  ) => Promise<AccountAnswer | void> | AccountAnswer | void
}

/**
 * Nothing is opened until the host calls the returned function. That call builds one `Cloud` for
 * sign-in, events and requests, then follows whatever session the membership already holds.
 */
export function accountModule(context: Context, options: AccountOptions): StartModule {
  return () => {
    const account = context.use(openAccount)
    const signals = context.use(openSignals)
    const cloud = new Cloud(options.cloud, options.fetch)
    const membership = openMembership(context, cloud, options.device, options.sync)
    const browser = openBrowserSignIn({
      cloud,
      enter,
      decline: membership.decline,
      // Nobody is waiting on a request when the browser comes back, so the signal announces the
      // end; the next `answer` reads the outcome from `browser.current`.
      ended: () => signals.raise('account'),
      log: context.system.log,
    })
    /** Whether the person has signed in since the environment last heard. */
    let hasSignedIn = false
    // Runs inside every `cloudEvents.follow()`, with no secrets when nobody is signed in. The flag
    // is cleared once told, so one sign-in is reported as new a single time, and later follows
    // pass false.
    const followEnvironment = (secrets?: Secrets) => {
      // The cast holds because `ask` is handed on only when there are secrets. It stays bound to
      // that session; the next follow brings another.
      const ask = (method: string, argument?: object) =>
        cloud.call(method, secrets as Secrets, argument, 'environments')
      options.environment.follow(secrets && (ask as AskEnvironments), hasSignedIn)
      hasSignedIn = false
    }
    const moved = (change?: object) => options.sync.hear(change)
    const cloudEvents = openCloudEvents(context, cloud, membership, followEnvironment, moved)
    /** What the cloud offered when it was last asked, for when it is away. */
    let methods: SignInMethods = { password: true, providers: [] }

    // Both password and browser sign-ins end here. The flag has to be set before `follow`, which
    // reads it at once. When the membership refuses, the flag stays as it was and the error still
    // reaches the caller.
    async function enter(admission: Admission) {
      try {
        await membership.enter(admission)
        hasSignedIn = true
      } finally {
        // Even a sign-in that failed may have renewed the credential of this device.
        cloudEvents.follow()
      }
    }

    // Throws a `Refusal` and not a `SignInError`, so `respond` lets it through as an error instead
    // of turning it into a `failure` field.
    function secretsOfPerson(): Secrets {
      const secrets = membership.secrets()
      if (!secrets) throw new Refusal('Sign in to Zarvo first.')
      return secrets
    }

    const post = <Answer>(path: string, body: object, challenge?: string) =>
      cloud.ask<Answer>(path, { method: 'POST', body, challenge })

    /** Asks as this computer's own service, by which its own cloud knows the person from strangers. */
    async function postAsOwn<Answer>(path: string, body: object, challenge?: string) {
      // That cloud draws the key when it starts.
      await cloud.origin().catch(() => undefined)
      // Read only after the wait above, since an earlier look could miss the key. A cloud that did
      // not start is ignored there because the request itself then fails and says so.
      const computerKey = context.use(openVault).secret(SIGN_UP_KEY)
      return cloud.ask<Answer>(path, { method: 'POST', body, challenge, computerKey })
    }

    // The cloud's reply is the whole profile, and that is what gets kept, not the change that was
    // sent.
    async function changeProfile(change: { name: string } | { picture: string | null }) {
      const request = { method: 'PUT', body: change, secrets: secretsOfPerson() } as const
      try {
        account.keepProfile(await cloud.ask<AccountProfile>('/auth/profile', request))
      } catch (reason) {
        // A `SignInError` left as it is would come out of `respond` as a sign-in failure. A
        // `CloudRefusal` already carries a sentence and passes unchanged.
        throw reason instanceof SignInError ? new Refusal(sentenceOf(reason)) : reason
      }
    }

    const answers: Answers = {
      status: () => undefined,
      async 'sign-in-methods'() {
        // A failed request falls back to the last known methods; before any success that is
        // password only, with no providers.
        methods = await cloud.ask<SignInMethods>('/auth/methods', {}).catch(() => methods)
        return { methods }
      },
      async 'sign-in'({ email, password }) {
        await enter(await postAsOwn<Admission>('/auth/sign-in', { email, password }))
      },
      async 'sign-up'({ email, password, locale, challenge }) {
        const failure = newPasswordFailure(password)
        // Checked before anything is sent, so an unfit password costs no request; `respond` turns
        // the error into `{ failure }`.
        if (failure) throw new SignInError(failure)
        const person = { email, password, locale }
        const made = await postAsOwn<Partial<Admission>>('/auth/sign-up', person, challenge)
        const { session, profile } = made
        // Any cloud but the one on this computer first has the address confirmed.
        if (session !== undefined && profile) await enter({ session, profile })
      },
      'resend-verification': ({ email, locale, challenge }) =>
        post('/auth/verify-mail', { email, locale }, challenge),
      async 'reset-password'({ email, locale, challenge }) {
        type Sent = Pick<AccountAnswer, 'mail'>
        const { mail } = await postAsOwn<Sent>('/auth/reset', { email, locale }, challenge)
        return { mail }
      },
      'social-sign-in': async ({ provider }) => ({
        authorizationUrl: await browser.begin(provider),
      }),
      'social-sign-in-cancel': () => browser.cancel(),
      async 'sign-out'({ discardUnsent = false }) {
        // Sync goes first, while the session still exists. If it throws, the membership is not
        // left and the person stays signed in.
        await options.sync.leave(discardUnsent)
        await membership.leave()
        cloudEvents.follow()
      },
      'update-profile': ({ name }) => changeProfile({ name }),
      'set-picture'({ picture }) {
        // The two kinds of picture that the cloud takes differ from their first bytes on.
        const type = picture.startsWith('/9j/') ? 'jpeg' : 'webp'
        // A picture that begins `/9j/4AAQ` becomes `data:image/jpeg;base64,/9j/4AAQ`; one without
        // that start is labelled webp.
        return changeProfile({ picture: `data:image/${type};base64,${picture}` })
      },
      'remove-picture': () => changeProfile({ picture: null }),
      async sync({ sync }) {
        const signedIn = account.read()
        if (!signedIn) return undefined
        const { type, deviceId } = sync
        const isRemoval = type === 'remove-device'
        // Only `remove-device` asks for a signature. For other types `removal` is false and the
        // command goes on as it came.
        const removal = isRemoval && (await options.environment.signRemovalOf(String(deviceId)))
        const command = removal ? { ...sync, removal } : sync
        return { sync: await options.sync.answer(command, signedIn) }
      },
      environment: async ({ environment }) => ({
        environment: await options.environment.answer(environment),
      }),
      async cloud({ request }) {
        // Taken before the request, so that a 401 is matched with the session that asked, even if
        // somebody else has signed in meanwhile.
        const secrets = secretsOfPerson()
        const response = await passOn(request, cloud, secrets)
        if (response) cloudEvents.notice(response.status, secrets)
        return { response }
      },
    }

    async function respond(command: AccountCommand): Promise<AccountAnswer | void> {
      // The compiler cannot tie `command.type` to the matching handler, hence the cast.
      type Respond = (command: AccountCommand) => ReturnType<Answers['sync']>
      try {
        return await (answers[command.type] as Respond)(command)
      } catch (reason) {
        if (reason instanceof SignInError) return { failure: reason.failure }
        throw reason
      }
    }

    async function answer(argument: unknown): Promise<AccountAnswer> {
      // The command runs first, so the account read next already shows its effect, such as a
      // completed sign-in.
      const more = await respond(checked(parseAccountCommand, argument))
      // Whoever is signed in needs no address to get in, and waits for none.
      const signedIn = account.read()
      if (!signedIn) await cloud.origin().catch(() => undefined)
      // Read after the wait, which may have brought an origin or a reason.
      const { origin, reason } = options.cloud
      // Without a cloud nobody gets in, and whoever waits for that wants to know why.
      if (!signedIn && reason) throw reason
      // Absent parts are left out entirely. `more` comes last, so a handler's own fields win. A
      // refused sign-in, for example, gives `cloud` and `failure` but no `account`.
      return {
        ...(signedIn && { account: signedIn.profile }),
        ...(browser.current && { signingIn: browser.current }),
        ...(origin !== undefined && { cloud: origin }),
        ...more,
      }
    }

    cloudEvents.follow()
    return {
      handlers: { account: ({ argument }) => answer(argument) },
      // Stops the event stream and gives up a browser sign-in, which also closes its local server,
      // before the membership closes.
      close() {
        cloudEvents.close()
        browser.cancel()
        membership.close()
      },
    }
  }
}

function sentenceOf({ failure }: SignInError): string {
  return failure === 'unreachable'
    ? 'Zarvo’s cloud could not be reached. Check your connection, then try again.'
    : 'Zarvo could not do that right now. Try again later.'
}
