/** How an agent looks: a colour, a body and a finish, kept as a small record beside the agent. */
import { isOneOf } from '@zarvo/basics/values'
import {
  AGENT_FINISHES,
  AGENT_SHAPES,
  agentShapeOf,
  CALENDAR_COLORS,
  type AgentFinish,
  type AgentShape,
  type CalendarColor,
} from '@zarvo/contracts/daemon/looks'

export {
  AGENT_FINISHES,
  AGENT_SHAPES,
  agentShapeOf,
  CALENDAR_COLORS as CONTENT_COLORS,
  type AgentFinish,
  type AgentShape,
  type CalendarColor as ContentColor,
}

/** The same values as the `--ed-content-…` tokens, for images that no stylesheet reaches. */
export const CONTENT_COLOR_HEX: Readonly<Record<CalendarColor, string>> = {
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

export interface AgentLook {
  color: CalendarColor
  shape: AgentShape
  finish: AgentFinish
}

export const DEFAULT_AGENT_LOOK: AgentLook = {
  color: 'purple',
  shape: 'bramblet',
  finish: 'soft',
}

/** A complete look from whatever was stored; parts that are missing or unknown get the default. */
export function normalizeAgentLook(
  look: { color?: unknown; shape?: unknown; finish?: unknown } | null | undefined,
): AgentLook {
  const { color, finish } = look ?? {}
  return {
    color: isOneOf(CALENDAR_COLORS, color) ? color : DEFAULT_AGENT_LOOK.color,
    shape: agentShapeOf(look?.shape) ?? DEFAULT_AGENT_LOOK.shape,
    finish: isOneOf(AGENT_FINISHES, finish) ? finish : DEFAULT_AGENT_LOOK.finish,
  }
}

/** A look for a new agent. */
export function randomAgentLook(random: () => number = Math.random): AgentLook {
  return {
    color:
      CALENDAR_COLORS[Math.floor(random() * CALENDAR_COLORS.length)] ?? DEFAULT_AGENT_LOOK.color,
    shape: AGENT_SHAPES[Math.floor(random() * AGENT_SHAPES.length)] ?? DEFAULT_AGENT_LOOK.shape,
    finish: 'soft',
  }
}
