/**
 * The profile that makes a Desk an agent: the server it runs on, its look, and what wakes it.
 */

import type { CalendarColor } from './calendar.ts'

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

/** Events that start a run. */
export const AGENT_EVENTS = ['meeting-ended', 'task-due', 'event-starting'] as const
export type AgentEvent = (typeof AGENT_EVENTS)[number]

export const AGENT_RUN_TRIGGERS = ['schedule', 'heartbeat', ...AGENT_EVENTS] as const
export type AgentRunTrigger = (typeof AGENT_RUN_TRIGGERS)[number]

export interface AgentSchedule {
  id: string
  /** The time of day as HH:MM. */
  at: string
  /** Days of the week, 0 for Sunday. */
  days: number[]
  timeZone: string
  text: string
}

export interface AgentHeartbeat {
  minutes: number
}

export interface AgentProfile {
  /** The machine that the agent runs on. */
  server: string
  color?: CalendarColor
  shape?: AgentShape
  finish?: AgentFinish
  heartbeat?: AgentHeartbeat
  schedules?: AgentSchedule[]
  events?: AgentEvent[]
  /** The zone in which dated tasks come due. */
  timeZone?: string
  /** Messages from other agents are off; absent for on. */
  messages?: false
}

export const AGENT_COMMAND_TYPES = ['set-work-agent'] as const

/** Null removes the profile: the Desk is an agent no more. */
export interface DeskAgentCommand {
  type: 'set-work-agent'
  id: string
  agent: AgentProfile | null
}
