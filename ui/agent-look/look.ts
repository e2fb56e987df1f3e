/** How an agent looks: a colour, a body and a finish, kept as a small record beside the agent. */

/** The colours that people give to their content, in the order in which pickers offer them. */
export const CONTENT_COLORS = [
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

export type ContentColor = (typeof CONTENT_COLORS)[number]

/** The same values as the `--ed-content-…` tokens, for images that no stylesheet reaches. */
export const CONTENT_COLOR_HEX: Readonly<Record<ContentColor, string>> = {
  red: '#d93036',
  orange: '#c84e0b',
  yellow: '#f0c03a',
  green: '#1c8354',
  teal: '#0e7f72',
  blue: '#3e63dd',
  purple: '#8347c2',
  pink: '#c22e8a',
  gray: '#6b6e76',
}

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

export const AGENT_FINISHES = ['soft', 'plush'] as const

export type AgentFinish = (typeof AGENT_FINISHES)[number]

export interface AgentLook {
  color: ContentColor
  shape: AgentShape
  finish: AgentFinish
}

export const DEFAULT_AGENT_LOOK: AgentLook = {
  color: 'purple',
  shape: 'bramblet',
  finish: 'soft',
}

/** Shapes of earlier versions that stored looks may still name. */
export const LEGACY_AGENT_SHAPES: Readonly<Record<string, AgentShape>> = {
  bubble: 'pebble',
  sprout: 'drop',
  ghost: 'squish',
  cat: 'puff',
  bunny: 'bean',
  cactus: 'squish',
}

/** A complete look from whatever was stored; parts that are missing or unknown get the default. */
export function normalizeAgentLook(
  look: { color?: unknown; shape?: unknown; finish?: unknown } | null | undefined,
): AgentLook {
  return {
    color: oneOf(CONTENT_COLORS, look?.color) ?? DEFAULT_AGENT_LOOK.color,
    shape: agentShapeOf(look?.shape) ?? DEFAULT_AGENT_LOOK.shape,
    finish: oneOf(AGENT_FINISHES, look?.finish) ?? DEFAULT_AGENT_LOOK.finish,
  }
}

/** The current shape for a stored shape name. */
export function agentShapeOf(name: unknown): AgentShape | undefined {
  if (typeof name !== 'string') return undefined
  const legacy = Object.hasOwn(LEGACY_AGENT_SHAPES, name) ? LEGACY_AGENT_SHAPES[name] : undefined
  return oneOf(AGENT_SHAPES, name) ?? legacy
}

/** A look for a new agent. */
export function randomAgentLook(random: () => number = Math.random): AgentLook {
  return {
    color: CONTENT_COLORS[Math.floor(random() * CONTENT_COLORS.length)] ?? DEFAULT_AGENT_LOOK.color,
    shape: AGENT_SHAPES[Math.floor(random() * AGENT_SHAPES.length)] ?? DEFAULT_AGENT_LOOK.shape,
    finish: 'soft',
  }
}

function oneOf<Name extends string>(names: readonly Name[], value: unknown): Name | undefined {
  return names.find((name) => name === value)
}
