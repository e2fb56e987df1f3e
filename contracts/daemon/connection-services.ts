/**
 * The outside services that plugins may reach through one of the person's connections. A connection
 * counts as a service only by its server's own address, never by the name that the person gave it.
 */

import { GOOGLE_SCOPE, SERVICE_HOSTS } from './provider-hosts.ts'

/** How a credential travels: as a bearer token, or bare in a header of its own. */
export type CredentialTransport = { type: 'bearer' } | { type: 'header'; name: string }

export interface ConnectionService {
  title: string
  /** The canonical addresses of its MCP server. */
  urls: readonly string[]
  /**
   * The provider's own API, where it takes the credential that the person has for the MCP server. It
   * is offered only once the probe has shown that this credential works there.
   */
  api?: {
    base: string
    /** The path of its GraphQL endpoint. */
    graphql?: string
    probe: { get: string } | { graphql: string }
    /** By kind: a grant of an OAuth sign-in, or a key that the person entered. */
    credentials: { 'oauth-grant'?: CredentialTransport; secret?: CredentialTransport }
  }
  /** The host of its pictures, which a plugin with read access may fetch by path. */
  assets?: { base: string }
}

const bearer = { type: 'bearer' } as const

const services = {
  github: {
    title: 'GitHub',
    urls: [`https://${SERVICE_HOSTS.githubMcp}/mcp/`],
    api: {
      base: `https://${SERVICE_HOSTS.githubApi}/`,
      graphql: 'graphql',
      probe: { get: 'user' },
      credentials: { 'oauth-grant': bearer, secret: bearer },
    },
    assets: { base: `https://${SERVICE_HOSTS.githubAvatars}/` },
  },
  linear: {
    title: 'Linear',
    urls: [`https://${SERVICE_HOSTS.linearMcp}/mcp`],
    api: {
      base: `https://${SERVICE_HOSTS.linearApi}/`,
      graphql: 'graphql',
      probe: { graphql: '{ viewer { id } }' },
      credentials: { secret: { type: 'header', name: 'authorization' } },
    },
  },
  'google-calendar': {
    title: 'Google Calendar',
    urls: [`https://${SERVICE_HOSTS.googleCalendarMcp}/mcp/v1`],
    api: {
      base: `https://${SERVICE_HOSTS.googleApi}/calendar/v3/`,
      probe: { get: 'users/me/calendarList?maxResults=1' },
      credentials: { 'oauth-grant': bearer },
    },
  },
  corvanex: {
    title: 'Corvanex',
    urls: [`https://${SERVICE_HOSTS.corvanex}/api/v1/Mcp/corvanex`],
  },
} satisfies Record<string, ConnectionService>
export type ConnectionServiceId = keyof typeof services

export const CONNECTION_SERVICES: Readonly<Record<ConnectionServiceId, ConnectionService>> =
  services

export function connectionServiceId(value: unknown): value is ConnectionServiceId {
  return typeof value === 'string' && Object.hasOwn(CONNECTION_SERVICES, value)
}

/**
 * The scopes proposed for an OAuth app of the person's own, by the host of the server it is for. Such
 * servers name every scope of their API, which is more than the consent screen of an app grants.
 */
export const SUGGESTED_CONNECTION_SCOPES: Readonly<Record<string, string>> = {
  [SERVICE_HOSTS.gmailMcp]: googleScopes('gmail.readonly', 'gmail.compose'),
  [SERVICE_HOSTS.googleCalendarMcp]: googleScopes(
    'calendar.calendarlist.readonly',
    'calendar.events.freebusy',
    'calendar.events',
  ),
}

function googleScopes(...names: string[]): string {
  return names.map((name) => GOOGLE_SCOPE + name).join(' ')
}
