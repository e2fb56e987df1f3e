import { setTimeout as pause } from 'node:timers/promises'

/**
 * Waits before something that nobody may want any more: the signal ends it early, without a failure,
 * and the process need not go on for it.
 */
export async function wait(milliseconds: number, signal: AbortSignal): Promise<void> {
  await pause(milliseconds, undefined, { signal, ref: false }).catch(() => undefined)
}
