/** Makes this computer one of the account's environments. The cloud may be away for long. */

import { wait } from '@zarvo/basics/node/wait'
import { Pauses } from '@zarvo/basics/pauses'
import { MINUTE } from '@zarvo/basics/time'
import type { EnvironmentAccess } from '@zarvo/contracts/daemon/environment-access'
import { type AskEnvironments, CloudRefusal, type DeviceDescription } from '../account/index.ts'
import type { EnvironmentKey } from './key.ts'

export interface Enrolment {
  ask: AskEnvironments
  accountId: string
  key: EnvironmentKey
  device: DeviceDescription
  version: string
  now: () => Date
  /** Takes back a computer that was removed: the person has just signed in. */
  again: boolean
}

/** What the cloud says when it does not take this computer. */
const REFUSED: Record<string, EnvironmentAccess['enrollment']> = {
  taken: 'taken',
  removed: 'removed',
  'device-removed': 'removed',
}

/**
 * Answers the credential with which this computer asks the cloud from now on, or why it gets none;
 * nothing once nobody waits for it.
 */
export async function enroll(
  { ask, accountId, key, device, version, now, again }: Enrolment,
  signal: AbortSignal,
): Promise<{ credential: string } | { refused: EnvironmentAccess['enrollment'] } | undefined> {
  const pauses = new Pauses(5000, 10 * MINUTE)
  while (!signal.aborted) {
    const at = now().getTime()
    try {
      return await ask('enrollDesktop', {
        environmentId: key.environmentId,
        name: device.name,
        publicKey: key.text,
        platform:
          device.platform === 'macos' || device.platform === 'windows' ? device.platform : 'linux',
        version,
        harnesses: [],
        ...(again && { again }),
        at,
        signature: await key.signEnrolment(accountId, at),
      })
    } catch (failure) {
      const refused = failure instanceof CloudRefusal ? REFUSED[failure.code ?? ''] : undefined
      if (refused) return { refused }
    }
    await wait(pauses.next(), signal)
  }
  return undefined
}
