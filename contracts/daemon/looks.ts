/** What people choose from when they give their things a look: colours, and the bodies of agents. */

import { isOneOf } from '@zarvo/basics/values'

/** The colours of events, icons, Ruzavures, agents and synced calendars. */
export const CALENDAR_COLORS = [
  'red',
  'orange',
  'yellow',
  'green',
  'teal',
  'blue',
  'purple',
  'pink',
  'gray',
] as const
export type CalendarColor = (typeof CALENDAR_COLORS)[number]

export const AGENT_SHAPES = [
  'bramblet',
  'pebble',
  'puff',
  'bean',
  'drop',
  'mochi',
  'squish',
] as const
export type AgentShape = (typeof AGENT_SHAPES)[number]

/** What the shapes of the first set became; profiles saved back then still name them. */
export const LEGACY_AGENT_SHAPES = {
  bubble: 'pebble',
  sprout: 'drop',
  ghost: 'squish',
  cat: 'puff',
  bunny: 'bean',
  cactus: 'squish',
} as const satisfies Record<string, AgentShape>

export const AGENT_FINISHES = ['soft', 'plush'] as const
export type AgentFinish = (typeof AGENT_FINISHES)[number]

/** The current shape behind a saved name; nothing for a name of neither set. */
export function agentShapeOf(value: unknown): AgentShape | undefined {
  if (isOneOf(AGENT_SHAPES, value)) return value
  const legacy = Object.entries(LEGACY_AGENT_SHAPES).find(([name]) => name === value)
  return legacy?.[1]
}
