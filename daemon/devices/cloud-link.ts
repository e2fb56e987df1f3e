/** What this computer asks of the cloud by itself, proven with its own key. */

import { jsonObject } from '@zarvo/basics/json'
import { Refusal } from '@zarvo/basics/refusal'
import {
  ENVIRONMENT_LINK_PATH,
  ENVIRONMENT_SIGNATURE_HEADER,
  type EnvironmentLinkMethod,
  type EnvironmentLinkMethods,
} from '@zarvo/contracts/cloud/environment-link'
import { cloudRequest, toBase64url } from '@zarvo/sync-core'
import { type CloudPlace, CloudRefusal } from '../account/index.ts'
import type { EnvironmentKey } from './key.ts'

/**
 * The link keeps these for its whole life and signs nothing with them but the time; who asks is
 * settled by the key and the credential beside them.
 */
export interface CloudLinkOptions {
  cloud: CloudPlace
  fetch: typeof fetch
  now: () => Date
}

/**
 * The parameters stay a tuple, so a method that takes nothing is asked by its name alone, as in
 * `cloud('joins')`.
 */
type Argument<Method extends EnvironmentLinkMethod> = Parameters<EnvironmentLinkMethods[Method]>
type Answer<Method extends EnvironmentLinkMethod> = ReturnType<EnvironmentLinkMethods[Method]>

export type AskCloud = <Method extends EnvironmentLinkMethod>(
  method: Method,
  ...argument: Argument<Method>
) => Promise<Answer<Method>>

/** The person waits for no answer longer than this, in milliseconds. */
export const CLOUD_PATIENCE = 3000

/** `credential` is what the cloud gave for the enrolment. */
export function openCloudLink(
  { cloud, fetch, now }: CloudLinkOptions,
  key: EnvironmentKey,
  credential: string,
): AskCloud {
  return async (method, ...[argument]) => {
    // Read at each call, so a cloud that is found after the link was opened is used from then on.
    const { origin } = cloud
    if (origin === undefined) throw unreachable()
    const body = argument === undefined ? '' : JSON.stringify(argument)
    // The same moment goes into the signed request and into the header. Reading the clock twice
    // could give two values, and the signature would no longer fit the time sent with it.
    const at = now().getTime()
    // `fetch` sends a string as UTF-8 too, so the signed bytes are those of the body. Without an
    // argument both are empty.
    const bytes = new TextEncoder().encode(body)
    const signature = await key.sign(cloudRequest(key.environmentId, method, at, bytes))
    const response = await fetch(new URL(ENVIRONMENT_LINK_PATH + method, origin), {
      method: 'POST',
      headers: {
        authorization: `Bearer ${credential}`,
        'content-type': 'application/json',
        [ENVIRONMENT_SIGNATURE_HEADER]: `${at}.${toBase64url(signature)}`,
      },
      body,
      redirect: 'error',
      signal: AbortSignal.timeout(CLOUD_PATIENCE),
    }).catch((cause: unknown) => {
      // A lost connection, a redirect and the timeout all end here, and the cause goes along.
      throw unreachable(cause)
    })
    // An answer that is no JSON counts as none, so the status below decides what it means.
    const answer: unknown = await response.json().catch(() => undefined)
    if (response.ok) return (answer ?? undefined) as Answer<typeof method>
    // A 503, or a 404 with a page of HTML, says nothing about this computer and may pass. A 403
    // with `code` and `message` is the cloud's own refusal, whose code callers can act on.
    if (response.status >= 500 || !jsonObject(answer)) throw unreachable()
    throw new CloudRefusal(String(answer.message), String(answer.code))
  }
}

export function unreachable(cause?: unknown): Refusal {
  return new Refusal('Zarvo’s cloud could not be reached. Check your connection, then try again.', {
    cause,
  })
}
