import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import type { DesktopTerminals } from '@zarvo/modules/daemon-bridge'
import { errorMessage } from '@zarvo/modules/errors'

/** The way to the terminals of one computer. */
export interface TerminalBridge extends DesktopTerminals {
  /** Puts an image into a file on the terminal's computer, and answers its path. */
  attachImage?: (
    target: TerminalSubscription,
    image: { type: string; data: Uint8Array },
  ) => Promise<ServiceResult<string>>
}

/** The answer to a call; one that could not be made counts as refused. */
export async function answered<Value>(
  call: Promise<ServiceResult<Value>>,
): Promise<ServiceResult<Value>> {
  try {
    return await call
  } catch (failure) {
    return { ok: false, error: errorMessage(failure) }
  }
}

/** The value of an answer; a refusal is thrown with its words. */
export async function accepted<Value>(call: Promise<ServiceResult<Value>>): Promise<Value> {
  const result = await call
  if (!result.ok) throw new Error(result.error)
  return result.value
}
