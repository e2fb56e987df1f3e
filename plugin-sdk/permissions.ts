/** What a plugin may ask for: permissions by name, and the servers that its worker may reach. */
import { isOneOf } from '@zarvo/basics/values'
import {
  CONNECTION_SERVICES,
  type ConnectionServiceId,
} from '@zarvo/contracts/daemon/connection-services'

const OWN_PERMISSIONS = [
  'selection:read',
  'storage',
  'notifications',
  'process',
  'daemon:folder:read',
  'browser',
  'agent-browsers',
  'agents',
  'tasks',
  'calendar',
  'calendar:sync',
  'search',
  'commands',
  'docs:read',
  'works:read',
  'relations:read',
  'relations:write',
  'comments:read',
  'comments:write',
  'usage',
  'usage:record',
  'import',
  'bases',
  'meetings',
  'agents:web',
  'inbox',
  'web-links',
  'web-links:preview',
  'person:name',
  'dictation',
] as const

const CONNECTION_LEVELS = ['read', 'write', 'api'] as const
export type ConnectionLevel = (typeof CONNECTION_LEVELS)[number]
type ConnectionPermission = `connection:${ConnectionServiceId}:${ConnectionLevel}`

export type Permission = (typeof OWN_PERMISSIONS)[number] | ConnectionPermission

const SERVICES = Object.keys(CONNECTION_SERVICES) as ConnectionServiceId[]

export const PERMISSIONS: readonly Permission[] = [
  ...OWN_PERMISSIONS,
  ...SERVICES.flatMap((service) =>
    CONNECTION_LEVELS.map((level): ConnectionPermission => `connection:${service}:${level}`),
  ),
]

/** What only the plugins that ship with the application may hold. */
export const BUNDLED_PERMISSIONS = [
  'usage',
  'usage:record',
  'import',
  'calendar:sync',
  'search',
  'commands',
  'bases',
  'meetings',
  'agents:web',
  'inbox',
  'web-links',
  'web-links:preview',
  'dictation',
] as const satisfies readonly Permission[]

/** The kinds of content that one search covers, in the order in which their results show. */
export const SEARCH_KINDS = ['docs', 'tasks', 'events', 'records'] as const

/** How far some permissions reach into the person's connection to a service. */
export function connectionAccess(
  permissions: readonly string[],
  service: ConnectionServiceId,
): ConnectionLevel[] {
  return CONNECTION_LEVELS.filter((level) => permissions.includes(`connection:${service}:${level}`))
}

/** The first service that some permissions change or call without reading it. */
export function connectionWithoutRead(
  permissions: readonly string[],
): ConnectionServiceId | undefined {
  return SERVICES.find((service) => {
    const levels = connectionAccess(permissions, service)
    return levels.length > 0 && !levels.includes('read')
  })
}

/** A scheme that opens every server, or one origin in the very form that the policy of a page takes. */
export function networkOrigin(value: unknown): value is string {
  if (isOneOf(['https:', 'wss:'], value)) return true
  return (
    typeof value === 'string' &&
    /^(?:https|wss):\/\/[a-z0-9.-]+(?::\d{1,5})?$/.test(value) &&
    URL.canParse(value) &&
    new URL(value).origin === value
  )
}
