/** What the cloud answers about enrolling machines and their agents, as a window reads it. */

import { fieldsOf } from '@zarvo/basics/json'
import { isUuid } from '@zarvo/basics/values'

/** With it one other machine joins the account's environments. */
export interface EnrollToken {
  token: string
  expiresAt: string
}

/** The credential that an agent has on a headless server. */
export interface AgentCredential {
  /** The agent's Desk. */
  agent: string
  createdAt: string
  lastUsedAt?: string
}

const SECRET = /^[A-Za-z0-9_-]{43}$/

/** A UUID and a secret of 32 bytes in base64url, joined by a point. */
export function isEnrollToken(value: unknown): value is string {
  if (typeof value !== 'string') return false
  const [id, secret, ...rest] = value.split('.')
  return isUuid(id) && secret !== undefined && SECRET.test(secret) && rest.length === 0
}

/** Nothing when the cloud answered in another form. */
export function parseEnrollTokenAnswer(value: unknown): EnrollToken | undefined {
  const { token, expiresAt } = fieldsOf(value)
  return isEnrollToken(token) && isTime(expiresAt) ? { token, expiresAt } : undefined
}

/** Nothing when the answer, or any one entry, has another form. */
export function parseAgentCredentialsAnswer(
  value: unknown,
): { credentials: AgentCredential[] } | undefined {
  const { credentials } = fieldsOf(value)
  if (!Array.isArray(credentials)) return undefined
  const read: AgentCredential[] = []
  for (const entry of credentials) {
    const { agent, createdAt, lastUsedAt } = fieldsOf(entry)
    if (!isUuid(agent) || !isTime(createdAt)) return undefined
    if (lastUsedAt !== undefined && !isTime(lastUsedAt)) return undefined
    read.push({ agent, createdAt, ...(lastUsedAt !== undefined && { lastUsedAt }) })
  }
  return { credentials: read }
}

function isTime(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value))
}
