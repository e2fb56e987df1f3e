/** The kinds of message that a bridge script sends and takes. */
import { errorMessage } from '@zarvo/basics/error-message'
import { ipcRenderer } from 'electron'
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'

/** What the desktop runtime puts in front of the message of a failed ask. */
const RUNTIME_WORDS = /^Error invoking remote method '[^']*': (?:\w*Error: )?/

/** Asks, and answers what the handler answered; its failure is raised with its own message. */
export async function ask<Value>(channel: string, ...args: unknown[]): Promise<Value> {
  try {
    return await ipcRenderer.invoke(channel, ...args)
  } catch (failure) {
    const message = errorMessage(failure)
    throw new Error(message.replace(RUNTIME_WORDS, ''))
  }
}

/** Asks a channel that answers with the result envelope, and opens it. */
export async function askValue<Value>(channel: string, ...args: unknown[]): Promise<Value> {
  const result = await ask<ServiceResult<Value>>(channel, ...args)
  if (!result.ok) throw new Error(result.error)
  return result.value
}

export function send(channel: string, ...args: unknown[]): void {
  ipcRenderer.send(channel, ...args)
}

/** Calls the listener with the payload of every message that the shell pushes on the channel. */
export function listen<Payload>(channel: string, listener: (payload: Payload) => void): () => void {
  const receive = (_event: unknown, payload: Payload) => listener(payload)
  ipcRenderer.on(channel, receive)
  return () => void ipcRenderer.off(channel, receive)
}

/**
 * Listens, and asks the shell to begin. When it refuses, the listener hears the one event that makes
 * it read everything again.
 */
export function subscribe<Event>(
  channels: { event: string; subscribe: string },
  listener: (event: Event) => void,
  readAgain: Event,
): () => void {
  const remove = listen(channels.event, listener)
  ask(channels.subscribe).catch(() => listener(readAgain))
  return remove
}
