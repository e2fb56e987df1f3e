/**
 * The profile that makes a Desk an agent: the server it runs on, its look, and what wakes it.
 */

import { jsonObject, onlyKeys } from '@zarvo/basics/json'
import { hasUnits, isText } from '@zarvo/basics/text'
import { isOneOf, isWhole } from '@zarvo/basics/values'
import {
  AGENT_FINISHES,
  type AgentFinish,
  type AgentShape,
  agentShapeOf,
  CALENDAR_COLORS,
  type CalendarColor,
} from '../looks.ts'
import { commandTest, distinct } from './family-checks.ts'
import { contentId } from './identity.ts'

/** The bounds of a heartbeat's interval. */
export const AGENT_HEARTBEAT_MINUTES = { min: 5, max: 1440 } as const

/** How many schedules an agent keeps, and the length of what each tells it to do. */
export const AGENT_SCHEDULE_LIMITS = { count: 20, text: 2000 } as const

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

/** Zones are not looked up here: a zone that the agent's server does not know is read as UTC. */
function isZoneName(value: unknown): value is string {
  return isText(value, 64) && value !== ''
}

export function agentHeartbeat(value: unknown): AgentHeartbeat {
  const minutes = jsonObject(value) && onlyKeys(value, ['minutes']) ? value.minutes : undefined
  if (!isWhole(minutes, AGENT_HEARTBEAT_MINUTES.min, AGENT_HEARTBEAT_MINUTES.max)) {
    throw new Error('A heartbeat wakes an agent every 5 to 1440 minutes.')
  }
  return { minutes }
}

export function agentSchedules(value: unknown): AgentSchedule[] {
  if (!Array.isArray(value) || value.length > AGENT_SCHEDULE_LIMITS.count) {
    throw new Error('An agent keeps at most 20 schedules.')
  }
  const taken = new Set<string>()
  return value.map((entry) => {
    const schedule = agentSchedule(entry, taken)
    taken.add(schedule.id)
    return schedule
  })
}

function agentSchedule(value: unknown, taken: ReadonlySet<string>): AgentSchedule {
  if (!jsonObject(value) || !onlyKeys(value, ['id', 'at', 'days', 'timeZone', 'text'])) {
    throw new Error('Unsupported schedule fields.')
  }
  const { id, at, days, timeZone, text } = value
  if (!hasUnits(id, 1, 64) || taken.has(id)) throw new Error('Each schedule has its own ID.')
  if (typeof at !== 'string' || !SCHEDULE_TIME.test(at)) {
    throw new Error('A schedule runs at a time of day (HH:MM).')
  }
  if (!isDays(days)) {
    throw new Error('A schedule runs on one to seven different days of the week.')
  }
  if (!isZoneName(timeZone)) throw new Error('A schedule names its time zone.')
  if (!isText(text, AGENT_SCHEDULE_LIMITS.text)) {
    throw new Error('What a schedule does is at most 2000 characters.')
  }
  return { id, at, days: days.toSorted((a, b) => a - b), timeZone, text }
}

export const SCHEDULE_TIME = /^(?:[01]\d|2[0-3]):[0-5]\d$/

function isDays(value: unknown): value is number[] {
  return (
    Array.isArray(value) &&
    value.length > 0 &&
    distinct(value) &&
    value.every((day) => isWhole(day, 0, 6))
  )
}

export function agentEvents(value: unknown): AgentEvent[] {
  if (
    !Array.isArray(value) ||
    !value.every((event) => isOneOf(AGENT_EVENTS, event)) ||
    !distinct(value)
  ) {
    throw new Error('Unsupported agent events.')
  }
  return value
}

const PROFILE_FIELDS = [
  'server',
  'color',
  'shape',
  'finish',
  'heartbeat',
  'schedules',
  'events',
  'timeZone',
  'messages',
  // Profiles saved by earlier versions name a folder that is no longer used.
  'memoryId',
]

/** A checked profile in its current form. */
export function validateWorkAgent(value: unknown): AgentProfile {
  if (!jsonObject(value) || !onlyKeys(value, PROFILE_FIELDS)) {
    throw new Error('Unsupported agent fields.')
  }
  const { messages, server, color, finish, heartbeat, schedules, events, timeZone } = value
  if (messages !== undefined && messages !== false) {
    throw new Error('An agent turns messages from other agents off, or leaves them on.')
  }
  if (!isText(server, 200, true)) throw new Error('An agent runs on a server.')
  const profile: AgentProfile = { server }
  if (color !== undefined) {
    if (!isOneOf(CALENDAR_COLORS, color)) throw new Error('Unsupported agent color.')
    profile.color = color
  }
  if (value.shape !== undefined) {
    const shape = agentShapeOf(value.shape)
    if (!shape) throw new Error('Unsupported agent shape.')
    profile.shape = shape
  }
  if (finish !== undefined) {
    if (!isOneOf(AGENT_FINISHES, finish)) throw new Error('Unsupported agent finish.')
    profile.finish = finish
  }
  if (heartbeat !== undefined) profile.heartbeat = agentHeartbeat(heartbeat)
  if (schedules !== undefined) profile.schedules = agentSchedules(schedules)
  if (events !== undefined) profile.events = agentEvents(events)
  if (timeZone !== undefined) {
    if (!isZoneName(timeZone)) throw new Error('An agent names its time zone.')
    profile.timeZone = timeZone
  }
  if (messages === false) profile.messages = messages
  return profile
}

export const isAgentCommand = commandTest(AGENT_COMMAND_TYPES)

/** Passes the command as sent: what reads the profile brings it into its current form. */
export function parseAgentCommand(value: unknown): DeskAgentCommand {
  if (
    !jsonObject(value) ||
    value.type !== 'set-work-agent' ||
    !onlyKeys(value, ['type', 'id', 'agent']) ||
    value.agent === undefined
  ) {
    throw new Error('Unsupported agent command.')
  }
  contentId(value.id)
  if (value.agent !== null) validateWorkAgent(value.agent)
  return value as unknown as DeskAgentCommand
}
