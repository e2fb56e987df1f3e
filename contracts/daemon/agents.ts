/**
 * How an agent session is named. One conversation of an agent harness has one key: the provider, the
 * backend and the harness's own id for it, written in exactly one way so that keys compare as texts.
 */

export interface AgentSessionReference {
  provider: string
  backendId: string
  nativeId: string
}

const MAX_KEY = 2000
const word = /^[A-Za-z0-9_-]{1,80}$/
const nativeForm = /^[^\x00-\x1f\x7f]{1,512}$/
/** Half of a surrogate pair, which has no encoding. */
const halfCharacter = /\p{Surrogate}/u
const legacyId = /^ses[A-Za-z0-9_-]{1,100}$/

/** The key of a session. A reference whose key would be too long to read back has none. */
export function agentSessionId({ provider, backendId, nativeId }: AgentSessionReference): string {
  const wellFormed =
    word.test(provider) &&
    word.test(backendId) &&
    nativeForm.test(nativeId) &&
    !halfCharacter.test(nativeId)
  const key = wellFormed ? `agent:${provider}:${backendId}:${encodeURIComponent(nativeId)}` : ''
  if (!key || key.length > MAX_KEY) throw new Error('Invalid agent session reference.')
  return key
}

export function agentSessionRef(value: unknown): AgentSessionReference {
  const pieces = typeof value === 'string' && value.length <= MAX_KEY ? value.split(':') : []
  const [scheme, provider, backendId, native] = pieces
  if (pieces.length !== 4 || scheme !== 'agent' || !provider || !backendId || !native) {
    throw new Error('Choose a valid agent session.')
  }
  const reference = { provider, backendId, nativeId: decoded(native) }
  if (agentSessionId(reference) !== value) throw new Error('Invalid agent session reference.')
  return reference
}

function decoded(value: string): string {
  try {
    return decodeURIComponent(value)
  } catch {
    throw new Error('Invalid agent session encoding.')
  }
}

export function validAgentSessionId(value: unknown): value is string {
  try {
    agentSessionRef(value)
    return true
  } catch {
    return false
  }
}

/** Whether a value is a bare session id of the time before agent backends had names. */
export function legacyOpenCodeSessionId(value: unknown): value is string {
  return typeof value === 'string' && legacyId.test(value)
}

/**
 * The session key of a legacy id, which always meant the one local OpenCode backend. Every other
 * value comes back unchanged.
 */
export function qualifyLegacySessionId<T>(
  value: T,
  backends: readonly { provider: string; id: string }[],
): T | string {
  if (!legacyOpenCodeSessionId(value)) return value
  const [backend, ...others] = backends.filter(({ provider }) => provider === 'opencode')
  if (!backend || others.length > 0) {
    throw new Error('Restore the original OpenCode backend to migrate this session binding.')
  }
  return agentSessionId({ provider: 'opencode', backendId: backend.id, nativeId: value })
}
