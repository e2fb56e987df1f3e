/**
 * The messages inside an open channel, one in each frame. Other versions of Zarvo write them too, so
 * each is read field by field and what is unknown is dropped.
 */

import { fieldsOf, type JsonObject, jsonObject } from '@zarvo/basics/json'
import { isOneOf, isWhole } from '@zarvo/basics/values'

const ERROR_CODES = [
  /** An older environment does not know the method. */
  'unknown-method',
  'invalid',
  /** The environment counts the requests of each device and has passed this one. */
  'replayed',
  /** Often with a cause. */
  'refused',
  'failed',
  'not-paired',
] as const
export type ChannelErrorCode = (typeof ERROR_CODES)[number]

/** Sent again after a drop with the same id and counter, so that it runs once. */
export interface ChannelRequest {
  type: 'request'
  id: string
  /** Above every one that this device's key used before. */
  counter: number
  method: string
  params?: unknown
  /** One reply follows, and then events of the same id. */
  subscribe?: true
}

export interface ChannelCancel {
  type: 'cancel'
  id: string
}

export interface ChannelEvent {
  type: 'event'
  id: string
  data?: unknown
  end?: true
}

export interface ChannelError {
  code: ChannelErrorCode
  message: string
  cause?: string
}

export type ChannelReply =
  | { type: 'reply'; id: string; ok: true; value?: unknown }
  | { type: 'reply'; id: string; ok: false; error: ChannelError }

export type ClientToEnvironment = ChannelRequest | ChannelCancel
export type EnvironmentToClient = ChannelEvent | ChannelReply

/** UTF-16 units of an error's sentence. */
const MAX_MESSAGE = 500
const MAX_METHOD = 100

const encoder = new TextEncoder()
const decoder = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true })

export function isChannelId(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{1,64}$/.test(value)
}

export function isChannelCause(value: unknown): value is string {
  return typeof value === 'string' && /^[a-z][a-z0-9-]{0,63}$/.test(value)
}

export function encodeChannelMessage(
  message: ClientToEnvironment | EnvironmentToClient,
): Uint8Array<ArrayBuffer> {
  return encoder.encode(JSON.stringify(message))
}

/** Nothing when the bytes are no message of an environment. */
export function parseEnvironmentToClient(bytes: Uint8Array): EnvironmentToClient | undefined {
  const message = readMessage(bytes)
  if (!message) return undefined
  const { type, id, ok, end } = message
  if (type === 'event') {
    return {
      type,
      id,
      ...('data' in message && { data: message.data }),
      ...(end === true && { end }),
    }
  }
  if (type !== 'reply') return undefined
  if (ok === true) return { type, id, ok, ...('value' in message && { value: message.value }) }
  const { code, message: sentence, cause } = fieldsOf(message.error)
  if (ok !== false || !isOneOf(ERROR_CODES, code) || typeof sentence !== 'string') return undefined
  const error = {
    code,
    message: sentence.slice(0, MAX_MESSAGE),
    ...(isChannelCause(cause) && { cause }),
  }
  return { type, id, ok, error }
}

/** Nothing when the bytes are no message of a device. */
export function parseClientToEnvironment(bytes: Uint8Array): ClientToEnvironment | undefined {
  const message = readMessage(bytes)
  if (!message) return undefined
  const { type, id, counter, method, subscribe } = message
  if (type === 'cancel') return { type, id }
  if (type !== 'request' || !isWhole(counter, 1)) return undefined
  if (typeof method !== 'string' || method.length > MAX_METHOD) return undefined
  return {
    type,
    id,
    counter,
    method,
    ...('params' in message && { params: message.params }),
    ...(subscribe === true && { subscribe }),
  }
}

function readMessage(bytes: Uint8Array): (JsonObject & { id: string }) | undefined {
  try {
    const message: unknown = JSON.parse(decoder.decode(bytes))
    return jsonObject(message) && isChannelId(message.id)
      ? { ...message, id: message.id }
      : undefined
  } catch {
    return undefined
  }
}
