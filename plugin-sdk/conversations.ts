/** The tabs in which people talk with agents. */
import { fieldsOf } from '@zarvo/basics/json'
import { hasUnits } from '@zarvo/basics/text'
import { isOneOf } from '@zarvo/basics/values'
import {
  AGENT_FINISHES,
  type AgentFinish,
  type AgentShape,
  agentShapeOf,
  CALENDAR_COLORS,
  type CalendarColor,
} from '@zarvo/contracts/daemon/looks'

/** The view that shows a conversation. */
export const CONVERSATION_VIEW = { pluginId: 'zarvo.agent', viewId: 'conversation' } as const

/** The agent that a conversation is with, as its tab was opened. */
export interface ConversationAgent {
  /** The Desk that is the agent. */
  workId: string
  color?: CalendarColor
  shape?: AgentShape
  finish?: AgentFinish
}

/** The agent that the state of a conversation's tab names; nothing when it names none. */
export function agentConversationAgent(state: unknown): ConversationAgent | undefined {
  const { workId, color, shape, finish } = fieldsOf(fieldsOf(state)['agent'])
  if (!hasUnits(workId, 1, 200)) return undefined
  const knownShape = agentShapeOf(shape)
  return {
    workId,
    ...(isOneOf(CALENDAR_COLORS, color) && { color }),
    ...(knownShape && { shape: knownShape }),
    ...(isOneOf(AGENT_FINISHES, finish) && { finish }),
  }
}

/**
 * The key of a conversation's tab: always the same for one session of one Desk, so that opening it again
 * leads to its tab. Two hashes of 32 bits, each multiplying by a constant of its own.
 */
export function agentConversationKey({
  workId,
  sessionId,
}: {
  workId: string
  sessionId: string
}): string {
  const text = JSON.stringify([workId, sessionId])
  const hash = (start: number, factor: number) => {
    let value = start
    for (let place = 0; place < text.length; place++) {
      value = Math.imul(value ^ text.charCodeAt(place), factor)
    }
    return (value >>> 0).toString(36)
  }
  return `session-${hash(2166136261, 16777619)}${hash(16777619, 1540483477)}`
}
