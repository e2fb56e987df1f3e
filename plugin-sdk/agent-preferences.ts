/** Which models a person chose for their agents, as the agents' plugin keeps it. */
import { fieldsOf, type JsonObject, jsonObject } from '@zarvo/basics/json'
import { hasUnits, isText } from '@zarvo/basics/text'
import { ensure } from './manifest/rules.ts'

export const AGENT_PREFERENCE_LIMITS = { favorites: 64, recent: 5 } as const

export interface AgentPreferences {
  /** The one that was chosen last; empty for none. */
  backend: string
  /** In the order in which they were marked. */
  favorites: string[]
  /** Newest first. */
  recent: string[]
}

const isBackend = (value: unknown): value is string => hasUnits(value, 0, 256)
const isModel = (value: unknown): value is string => isText(value, 512) && value !== ''

/** What was kept, as far as it can be read: it may be old, or changed by hand. */
export function agentPreferences(kept: unknown): AgentPreferences {
  const { backend, favorites, recent } = fieldsOf(kept)
  const models = (value: unknown, most: number) =>
    Array.isArray(value) ? [...new Set(value.filter(isModel))].slice(0, most) : []
  return {
    backend: isBackend(backend) ? backend : '',
    favorites: models(favorites, AGENT_PREFERENCE_LIMITS.favorites),
    recent: models(recent, AGENT_PREFERENCE_LIMITS.recent),
  }
}

export function changeAgentPreferences(now: AgentPreferences, change: unknown): AgentPreferences {
  const { backend, recent, favorite, on } = fieldsOf(change)
  if (has(change, 'backend') && isBackend(backend)) return { ...now, backend }
  if (has(change, 'recent') && isModel(recent)) {
    const others = now.recent.filter((model) => model !== recent)
    return { ...now, recent: [recent, ...others].slice(0, AGENT_PREFERENCE_LIMITS.recent) }
  }
  ensure(
    has(change, 'favorite', 'on') && isModel(favorite) && typeof on === 'boolean',
    'Invalid agent preference.',
  )
  const others = now.favorites.filter((model) => model !== favorite)
  const most = AGENT_PREFERENCE_LIMITS.favorites
  ensure(!on || others.length < most, `Up to ${most} favorite models.`)
  return { ...now, favorites: on ? [...others, favorite] : others }
}

/** Whether a change has these keys and no others. */
function has(change: unknown, ...keys: string[]): change is JsonObject {
  return (
    jsonObject(change) &&
    Object.keys(change).length === keys.length &&
    keys.every((key) => Object.hasOwn(change, key))
  )
}
