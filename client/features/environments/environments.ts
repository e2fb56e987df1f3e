/**
 * This device's environment as the window observes it: its endpoint, the runtime in which terminals
 * and agents run, what is saved there and the folder that is open. The environment navigation writes
 * it; here are the statuses that every view shows.
 */

import type { ExecutionCause, PendingDaemonUpdate } from '@zarvo/contracts/daemon/execution-cause'
import type {
  EndpointIdentity,
  EnvironmentSnapshot,
  ExecutionResource,
  ExecutionStage,
  ExecutionStatus,
} from '@zarvo/contracts/daemon/execution-registry'
import type { EnvironmentOpened, SourceSession } from '@zarvo/contracts/daemon/workspace-events'
import { useMessages } from '@zarvo/ui/messages'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { environmentMessages } from './messages/index.ts'
import { createSourceClock } from './source-clock.ts'

/** The endpoint that this window attached to. */
export type EndpointBinding = Pick<EndpointIdentity, 'environmentId' | 'endpointId'>

/** How an attempt at a connection went. */
export interface ConnectionDiagnostic {
  /** A short reference, by which a person can name the attempt. */
  attempt: string
  kind: 'connect' | 'recovery'
  outcome: 'connected' | 'failed' | 'timed-out' | 'stopped' | 'abandoned'
  stage?: ExecutionStage
  cause?: ExecutionCause
  /** Milliseconds. */
  elapsed: number
}

const KEPT_DIAGNOSTICS = 20

export function isSameEndpoint(one: EndpointBinding | null, other?: EndpointBinding | null) {
  return one?.environmentId === other?.environmentId && one?.endpointId === other?.endpointId
}

export const useEnvironmentsStore = defineStore('environments', () => {
  const messages = useMessages(environmentMessages)
  const texts = computed(() => messages.value.status)

  const local = shallowRef<EndpointIdentity>()
  const attached = shallowRef<EndpointBinding | null>(null)
  const environmentRuntime = shallowRef<EnvironmentOpened>()
  const environmentSnapshot = shallowRef<EnvironmentSnapshot>()
  /** The path of the opened folder. */
  const folder = ref<string>()
  const sourceSession = shallowRef<SourceSession | null>(null)

  /** The last observation of the endpoint succeeded. */
  const reachable = ref(false)
  const endpointError = ref('')
  const endpointCause = ref<ExecutionCause>()
  const observedEndpointStatus = shallowRef<ExecutionStatus>({
    state: 'unavailable',
    reason: texts.value.unobserved,
  })

  /** Of the last change of what is saved there. */
  const error = ref('')
  const busy = ref(false)

  const runtimeConnecting = ref(false)
  const runtimeError = ref('')
  const runtimeCause = ref<ExecutionCause>()
  const stage = ref<ExecutionStage>()
  const attemptStartedAt = ref<number>()
  const slow = ref(false)
  const recovering = ref(false)
  const daemonUpdate = shallowRef<PendingDaemonUpdate | null>(null)

  const panelOpen = ref(false)
  /** An attempt that the person asked for failed while the panel was closed. */
  const notice = ref('')
  /** Oldest first. */
  const diagnostics = shallowRef<readonly ConnectionDiagnostic[]>([])

  const environmentResources = computed(() => environmentSnapshot.value?.resources ?? [])

  const transportStatus = computed((): ExecutionStatus => {
    if (!reachable.value) {
      return {
        state: 'unavailable',
        reason: endpointError.value || texts.value.unreachable,
        cause: endpointCause.value ?? 'unknown',
      }
    }
    if (!attached.value) return { state: 'disconnected', reason: texts.value.disconnected }
    if (!isSameEndpoint(attached.value, local.value)) {
      const reason = texts.value.otherEndpoint
      return { state: 'unavailable', reason, cause: 'identity-mismatch' }
    }
    return observedEndpointStatus.value
  })
  const canOpenRuntime = computed(() => transportStatus.value.state === 'available')
  const environmentReady = computed(
    () => canOpenRuntime.value && environmentRuntime.value !== undefined,
  )
  const sourceReady = computed(
    () =>
      canOpenRuntime.value &&
      folder.value !== undefined &&
      sourceSession.value?.project.root === folder.value,
  )

  /** This device itself: reachable, attached and compatible, or the attempt that makes it so. */
  const environmentStatus = computed((): ExecutionStatus => {
    if (runtimeConnecting.value) {
      if (!stage.value) return { state: 'connecting', reason: texts.value.connecting }
      const reason = texts.value.stages[stage.value]
      return { state: 'connecting', reason, stage: stage.value }
    }
    if (recovering.value) return { state: 'connecting', reason: texts.value.recovering }
    const failure: ExecutionStatus | undefined = runtimeError.value
      ? {
          state: 'unavailable',
          reason: runtimeError.value,
          cause: runtimeCause.value ?? 'unknown',
        }
      : undefined
    // While the endpoint is there, other failures show where they happened.
    const counts = canOpenRuntime.value
      ? runtimeCause.value === 'identity-mismatch'
      : transportStatus.value.state !== 'disconnected'
    return (counts && failure) || transportStatus.value
  })

  function status(resource: ExecutionResource): ExecutionStatus {
    if (!canOpenRuntime.value) return transportStatus.value
    if (!isSameEndpoint(attached.value, resource)) {
      return { state: 'unavailable', reason: texts.value.foreignResource }
    }
    const known = environmentSnapshot.value?.statuses[resource.id]
    return known ?? { state: 'unavailable', reason: texts.value.unverified }
  }

  function diagnose(entry: ConnectionDiagnostic): void {
    diagnostics.value = [...diagnostics.value, entry].slice(-KEPT_DIAGNOSTICS)
  }

  return {
    local,
    attached,
    environmentRuntime,
    environmentSnapshot,
    folder,
    sourceSession,
    reachable,
    error,
    busy,
    endpointError,
    endpointCause,
    observedEndpointStatus,
    runtimeConnecting,
    runtimeError,
    runtimeCause,
    stage,
    attemptStartedAt,
    slow,
    recovering,
    daemonUpdate,
    panelOpen,
    notice,
    diagnostics,

    environmentResources,
    transportStatus,
    canOpenRuntime,
    environmentReady,
    sourceReady,
    environmentStatus,

    status,
    diagnose,
    ...createSourceClock(() => sourceSession.value !== null),
  }
})

export type EnvironmentsStore = ReturnType<typeof useEnvironmentsStore>
