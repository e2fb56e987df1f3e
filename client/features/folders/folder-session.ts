/** The folder as the service has it open, and how it comes back after the service has ended. */
import { DaemonUpdateRequired, type ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import type { SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import { errorMessage } from '@zarvo/modules/errors'
import type { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { computed, onScopeDispose, ref, watch } from 'vue'
import { type EnvironmentNavigation, useEnvironmentsStore } from '../environments/index.ts'

export type FolderEnvironments = Pick<
  EnvironmentNavigation,
  'canOpenRuntime' | 'openFolder' | 'markUnavailable'
>

export interface FolderSessionOptions {
  directory: () => string
  environments: FolderEnvironments
  bridge: Pick<ReturnType<typeof sourceBridge>, 'session'>
  /** The service tells of the folder anew. */
  told: () => void
  /** The folder is open, perhaps again: what is known of its files may be out of date. */
  began: (session: SourceSession, isFirst: boolean) => void
}

export type FolderSession = ReturnType<typeof useFolderSession>

/** A folder that goes away again so soon after it came back is the person's to open. In milliseconds. */
const STEADY = 10_000

export function useFolderSession(options: FolderSessionOptions) {
  const { directory, environments, bridge, told, began } = options
  const store = useEnvironmentsStore()
  const opening = ref(false)
  const error = ref('')
  let generation: string | undefined
  let isOver = false
  onScopeDispose(() => (isOver = true))

  const session = computed(() =>
    store.sourceSession?.project.root === directory() ? store.sourceSession : undefined,
  )

  function unwrap<Value>(result: ServiceResult<Value>): Value {
    if (result.ok) return result.value
    if (!result.daemonUpdate) throw new Error(result.error)
    store.daemonUpdate = result.daemonUpdate
    throw new DaemonUpdateRequired(result.daemonUpdate)
  }
  /** A pending update is told of elsewhere. */
  const textOf = (failure: unknown) =>
    failure instanceof DaemonUpdateRequired ? '' : errorMessage(failure)
  const fail = (failure: unknown) => void (error.value = textOf(failure))

  function accept(next: SourceSession): void {
    const wasOpen = store.sourceSession !== null
    store.observedSource()
    store.sourceSession = next
    if (isOver) return
    if (!wasOpen || next.workspace.generation !== generation) {
      const isFirst = generation === undefined
      generation = next.workspace.generation
      began(next, isFirst)
    }
    told()
  }

  /** Takes over what the service says of a part of the session alone. */
  function amend(change: Partial<SourceSession>): void {
    if (store.sourceSession) store.sourceSession = { ...store.sourceSession, ...change }
  }

  async function open(): Promise<void> {
    if (!environments.canOpenRuntime || opening.value) return
    opening.value = true
    error.value = ''
    try {
      const opened = await environments.openFolder(directory())
      if (opened) accept(opened)
      // The answer came from a service that has ended since.
      else isLost.value = !session.value
    } catch (failure) {
      fail(failure)
    } finally {
      opening.value = false
    }
  }

  /** The service that had the folder open has ended. The folder is opened again once that can be. */
  const isLost = ref(false)
  let cameBackAt = -Infinity
  watch(
    session,
    (now, before) => {
      const isSame = before?.project.root === directory()
      isLost.value = !now && isSame && performance.now() - cameBackAt > STEADY
    },
    { flush: 'sync' },
  )
  watch(
    () => isLost.value && environments.canOpenRuntime && !store.recovering,
    (canOpen) => {
      if (!canOpen) return
      isLost.value = false
      cameBackAt = performance.now()
      void open()
    },
  )

  return {
    session,
    opening,
    error,
    unwrap,
    textOf,
    fail,
    accept,
    amend,
    open,
    /** Opens the folder now and whenever this computer can be reached again. */
    keepOpen(): void {
      watch(
        [directory, () => environments.canOpenRuntime],
        () => {
          if (!session.value) void open()
          else if (generation === undefined) accept(session.value)
        },
        { immediate: true },
      )
    },
    async reread(): Promise<void> {
      store.invalidateSource()
      try {
        const next = await store.readSource(async () => unwrap(await bridge.session()))
        if (next.project.root === directory()) accept(next)
      } catch (failure) {
        fail(failure)
      }
    },
  }
}
