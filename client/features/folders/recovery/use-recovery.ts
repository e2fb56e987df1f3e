/** The person's way through the files that could not be written: look, try again, or choose a version. */
import type { ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type {
  SourceRecoveryResolution,
  SourceRecoveryReview,
} from '@zarvo/contracts/daemon/source-recovery'
import type { SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import type { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { errorMessage } from '@zarvo/modules/errors'
import { useMessages } from '@zarvo/ui/messages'
import { ref, shallowRef } from 'vue'
import { recoveryMessages } from './messages.ts'

/**
 * Leads through one recovery entry at a time: look() loads its review, and then retry() or
 * choose() acts on it and hands the resulting session to the owner. These actions all go through
 * run(), which admits one at a time and reports errors to the owner. A choice stays in `pending`
 * until its outcome is known, so that send() can repeat it.
 */
export type RecoveryBridge = Pick<
  ReturnType<typeof sourceBridge>,
  'sourceRecovery' | 'retrySourceRecovery' | 'resolveSourceRecovery'
>

export interface RecoveryOwner {
  bridge: () => RecoveryBridge
  /** The folder's files are being changed. */
  busy: () => boolean
  /** An action begins or ends. */
  working: (isWorking: boolean) => void
  failed: (message: string) => void
  /** The folder as it is after an action. */
  changed: (session: SourceSession) => void
}

export function useRecovery(owner: RecoveryOwner) {
  const texts = useMessages(recoveryMessages)
  const isWorking = ref(false)
  const review = shallowRef<SourceRecoveryReview>()
  /** A choice whose answer did not come: it is sent again as it was, so that it is done once. */
  const pending = shallowRef<SourceRecoveryResolution>()

  async function run(action: () => Promise<void>): Promise<void> {
    // A call that comes too early is dropped, not queued. A choice made then is already in
    // `pending` and can still go out through send().
    if (owner.busy() || isWorking.value) return
    isWorking.value = true
    owner.working(true)
    try {
      await action()
    } catch (failure) {
      owner.failed(errorMessage(failure))
    } finally {
      // Cleared before the owner hears of it, so that this flag does not turn away an action
      // started from working(false).
      isWorking.value = false
      owner.working(false)
    }
  }

  const send = () =>
    run(async () => {
      if (!pending.value) return
      const result = await owner.bridge().resolveSourceRecovery(pending.value)
      // The conflict is no longer the one that was reviewed, so repeating the choice is no use and
      // a new look is needed. After other failures the choice stays for another try. The match
      // depends on the service's wording.
      if (!result.ok && result.error.includes('Source conflict changed')) {
        pending.value = review.value = undefined
      }
      const session = unwrap(result)
      pending.value = review.value = undefined
      owner.changed(session)
    })

  return {
    isWorking,
    review,
    pending,
    send,
    // The review is replaced only by a good answer; after a failed look the earlier one stays.
    look: (id: string) =>
      run(async () => void (review.value = unwrap(await owner.bridge().sourceRecovery(id)))),
    retry: (id: string) =>
      run(async () => {
        const session = unwrap(await owner.bridge().retrySourceRecovery(id))
        review.value = undefined
        owner.changed(session)
      }),
    async choose(choice: SourceRecoveryResolution['choice']): Promise<void> {
      // Without a review, or with one that has no conflict, there is nothing to choose.
      const { id, conflictId } = review.value ?? {}
      if (id === undefined || conflictId === undefined) return
      const sent = pending.value
      // Choosing the same version of the same entry again passes and resends; another version or
      // entry is refused while the first is unsettled.
      if (sent && (sent.id !== id || sent.choice !== choice)) {
        owner.failed(texts.value.otherPending)
        return
      }
      // An outstanding choice keeps its operation id, by which the repeat can be recognised; only
      // a new choice gets a fresh one.
      pending.value ??= { operationId: crypto.randomUUID(), id, conflictId, choice }
      await send()
    },
  }
}

function unwrap<Value>(result: ServiceResult<Value>): Value {
  if (result.ok) return result.value
  throw new Error(result.error)
}
