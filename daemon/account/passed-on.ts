/** The window's own requests to the cloud. It may ask for records and methods, and for nothing else. */

import { Refusal } from '@zarvo/basics/refusal'
import type { AccountAnswer, CloudRequest } from '@zarvo/contracts/daemon/account'
import type { Cloud, Secrets } from './cloud.ts'

const SERVED = '/api/'
/** The service alone asks these: the answers carry what proves this computer to the cloud. */
const SERVICE_ONLY = /^\/api\/(?:sync\/|environments\/enrollDesktop)/i

/** The cloud's answer as it came, or nothing when there was none in time. */
export async function passOn(
  { method, path, body }: CloudRequest,
  cloud: Cloud,
  secrets: Secrets,
): Promise<AccountAnswer['response']> {
  const place = placeOf(path)
  try {
    const response = await cloud.send(place, { method, body, secrets })
    return { status: response.status, body: await response.text() }
  } catch {
    return undefined
  }
}

/** What a path comes to once it is resolved, which may be another host or what lies beside `/api`. */
function placeOf(path: string): string {
  const base = 'http://cloud'
  const url = path.startsWith(SERVED) && URL.canParse(path, base) ? new URL(path, base) : undefined
  const isServed = url?.origin === base && url.pathname.startsWith(SERVED)
  if (!isServed || SERVICE_ONLY.test(url.pathname)) {
    throw new Refusal('Zarvo’s cloud does not answer that.')
  }
  return url.pathname + url.search
}
