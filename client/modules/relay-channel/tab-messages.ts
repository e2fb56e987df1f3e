/** What the tabs of a browser tell each other about the channel that they share. */

import { errorMessage } from '@zarvo/basics/error-message'
import { jsonObject } from '@zarvo/basics/json'
import { RelayChannelError } from './error.ts'
import type { RelayState } from './relay-connection.ts'

/** An error as it crosses from one tab to another. */
export interface WiredError {
  code: string
  message: string
  cause?: string
  answered?: true
}

export type TabMessage =
  /** Who leads? */
  | { type: 'hello'; from: string }
  | {
      type: 'leader' | 'state'
      from: string
      state: RelayState
      visible: boolean
      error?: WiredError
    }
  /** `leader` is the tab that the request is meant for: another one is told of it again anyway. */
  | {
      type: 'request'
      from: string
      leader: string
      rid: string
      id: string
      method: string
      params?: unknown
    }
  | { type: 'reply'; to: string; rid: string; ok: true; value: unknown }
  | { type: 'reply'; to: string; rid: string; ok: false; error: WiredError }
  | { type: 'subscribe'; from: string; sid: string; method: string; params?: unknown }
  /** The subscription's own answer, each time it starts. */
  | { type: 'answer'; to: string; sid: string; value: unknown }
  | { type: 'event'; to: string; sid: string; data: unknown }
  | { type: 'end'; to: string; sid: string; error?: WiredError }
  | { type: 'cancel'; from: string; sid: string }
  | { type: 'bye'; from: string }

/** Only this interface's own tabs can write there. */
export function tabMessage(data: unknown): TabMessage | undefined {
  return jsonObject(data) && typeof data.type === 'string' ? (data as TabMessage) : undefined
}

export function wire(error: unknown): WiredError {
  if (!(error instanceof RelayChannelError)) {
    return { code: 'closed', message: errorMessage(error) }
  }
  const { code, message, cause, answered } = error
  return {
    code,
    message,
    ...(typeof cause === 'string' && { cause }),
    ...(answered && { answered }),
  }
}

export function unwire({ code, message, cause, answered }: WiredError): RelayChannelError {
  return new RelayChannelError(code, message, cause, answered === true)
}
