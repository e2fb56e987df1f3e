/** What a cloud can be told about the world around it. Without any of it, it serves one computer. */

import { PROVIDER_IDS, type ProviderClient, type ProviderId } from './accounts/providers.ts'
import type { RelaySettings } from './environments/index.ts'
import type { MailServer } from './mail/index.ts'
import type { PersonCheckKeys } from './server/person-check.ts'

export interface CloudSettings {
  /**
   * The address under which people reach the cloud. Without one, only the computer that it runs on
   * does: what it is sent is not encrypted before a server with a certificate stands before it.
   */
  address?: string
  mail?: MailServer
  personCheck?: PersonCheckKeys
  providers?: Partial<Record<ProviderId, ProviderClient>>
  relay?: RelaySettings
}

type Environment = Readonly<Record<string, string | undefined>>

/**
 * The settings of a cloud that runs as a program of its own, from variables that begin with
 * `ZARVO_CLOUD_`: `ADDRESS`; `MAIL_URL` and `MAIL_FROM`; `PERSON_CHECK_SITE` and
 * `PERSON_CHECK_SECRET`; `RELAY_URL` and `RELAY_SECRET`; for each provider its client, such as
 * `GOOGLE_ID` and `GOOGLE_SECRET`.
 */
export function settingsFrom(environment: Environment): CloudSettings {
  /** Two variables that only mean something together. */
  function pair(first: string, second: string): [string, string] | undefined {
    const [one, other] = [first, second].map((name) => environment[`ZARVO_CLOUD_${name}`])
    if (one && other) return [one, other]
    if (one || other) throw new Error(`ZARVO_CLOUD_${first} and ZARVO_CLOUD_${second} go together.`)
    return undefined
  }

  const mail = pair('MAIL_URL', 'MAIL_FROM')
  const check = pair('PERSON_CHECK_SITE', 'PERSON_CHECK_SECRET')
  const relay = pair('RELAY_URL', 'RELAY_SECRET')
  const providers = PROVIDER_IDS.flatMap((id) => {
    const client = pair(`${id.toUpperCase()}_ID`, `${id.toUpperCase()}_SECRET`)
    return client ? [[id, { id: client[0], secret: client[1] }]] : []
  })
  return {
    address: environment.ZARVO_CLOUD_ADDRESS,
    mail: mail && { url: mail[0], from: mail[1] },
    personCheck: check && { site: check[0], secret: check[1] },
    providers: Object.fromEntries(providers),
    relay: relay && { address: () => relay[0], secret: relay[1] },
  }
}
