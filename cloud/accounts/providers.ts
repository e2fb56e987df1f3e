/** The outside services that can vouch for a person, and how each is asked. */

import { fieldsOf } from '@zarvo/basics/json'
import { SignInError } from '@zarvo/contracts/cloud/profile'
import type { ProviderPerson } from './provider-links.ts'

/** What this cloud is known as to a provider. */
export interface ProviderClient {
  id: string
  secret: string
}

interface Provider {
  authorize: string
  token: string
  scope: string
  /** Reads the person out of the provider's answer to the code, asking further where it must. */
  person(grant: Record<string, unknown>, fetch: typeof globalThis.fetch): Promise<Person>
}

type Person = Omit<ProviderPerson, 'provider'>

/** How long a provider may take for each answer, while the person looks at an empty page. */
const PATIENCE = 10_000

/** The tenant under which Microsoft keeps private accounts, whose addresses it has confirmed. */
const MICROSOFT_PRIVATE = '9188040d-6c67-4c5b-b112-36a304b66dad'

export const PROVIDERS = {
  google: {
    authorize: 'https://accounts.google.com/o/oauth2/v2/auth',
    token: 'https://oauth2.googleapis.com/token',
    scope: 'openid email profile',
    async person(grant) {
      const claims = claimsOf(grant)
      return personOf(claims.sub, claims, claims.email_verified === true)
    },
  },
  github: {
    authorize: 'https://github.com/login/oauth/authorize',
    token: 'https://github.com/login/oauth/access_token',
    scope: 'read:user user:email',
    async person({ access_token: token }, fetch) {
      const ask = async (path: string): Promise<unknown> => {
        const headers = { authorization: `Bearer ${token}`, accept: 'application/json' }
        const signal = AbortSignal.timeout(PATIENCE)
        return readAnswer(await fetch(`https://api.github.com${path}`, { headers, signal }))
      }
      const user = fieldsOf(await ask('/user'))
      const emails = await ask('/user/emails')
      const listed = Array.isArray(emails) ? emails.map(fieldsOf) : []
      const { email, verified } = listed.find(({ primary }) => primary === true) ?? {}
      return personOf(user.id, { email, name: user.name ?? user.login }, verified === true)
    },
  },
  microsoft: {
    authorize: 'https://login.microsoftonline.com/common/oauth2/v2.0/authorize',
    token: 'https://login.microsoftonline.com/common/oauth2/v2.0/token',
    scope: 'openid email profile',
    async person(grant) {
      const claims = claimsOf(grant)
      // An organisation can give its people any address: it counts when Microsoft checked the domain.
      const verified = claims.tid === MICROSOFT_PRIVATE || isSet(claims.xms_edov)
      return personOf(claims.sub, claims, verified)
    },
  },
} satisfies Record<string, Provider>

export type ProviderId = keyof typeof PROVIDERS

export const PROVIDER_IDS = ['google', 'github', 'microsoft'] as const satisfies ProviderId[]

/** Exchanges the code that a provider sent back for the person who signed in there. */
export async function askProvider(
  id: ProviderId,
  client: ProviderClient,
  exchange: { code: string; redirect: string; codeVerifier: string },
  fetch: typeof globalThis.fetch,
): Promise<ProviderPerson> {
  const provider: Provider = PROVIDERS[id]
  const answer = await fetch(provider.token, {
    method: 'POST',
    headers: { accept: 'application/json' },
    body: new URLSearchParams({
      grant_type: 'authorization_code',
      client_id: client.id,
      client_secret: client.secret,
      code: exchange.code,
      redirect_uri: exchange.redirect,
      code_verifier: exchange.codeVerifier,
    }),
    signal: AbortSignal.timeout(PATIENCE),
  })
  return { provider: id, ...(await provider.person(fieldsOf(await readAnswer(answer)), fetch)) }
}

async function readAnswer(answer: Response): Promise<unknown> {
  if (!answer.ok) throw new SignInError('provider-failed')
  return answer.json()
}

/** The claims about the person. They come straight from the provider, so no signature is needed. */
function claimsOf({ id_token: token }: Record<string, unknown>): Record<string, unknown> {
  const [, claims = ''] = typeof token === 'string' ? token.split('.') : []
  try {
    return fieldsOf(JSON.parse(Buffer.from(claims, 'base64url').toString('utf8')))
  } catch {
    throw new SignInError('provider-failed')
  }
}

function isSet(claim: unknown): boolean {
  return claim === true || claim === 1 || claim === '1' || claim === 'true'
}

function personOf(
  id: unknown,
  { email, name }: { email?: unknown; name?: unknown },
  emailVerified: boolean,
): Person {
  if (typeof id !== 'string' && typeof id !== 'number') throw new SignInError('provider-failed')
  if (typeof email !== 'string') throw new SignInError('provider-email-unverified')
  return { id: String(id), email, emailVerified, name: typeof name === 'string' ? name : '' }
}
