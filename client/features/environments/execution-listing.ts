/** The agent sessions and terminals saved on this device as lists show them, each with its computer. */

import type {
  ExecutionAgent,
  ExecutionResource,
  ExecutionStatus,
  ExecutionTerminal,
} from '@zarvo/contracts/daemon/execution-registry'
import { computed, proxyRefs } from 'vue'
import type { EnvironmentNavigation } from './environment-navigation.ts'
import { isSameEndpoint } from './environments.ts'

export interface EnvironmentTag {
  label: string
  state: ExecutionStatus['state']
}

const isAgent = (resource: ExecutionResource): resource is ExecutionAgent =>
  resource.kind === 'agent'
/**
 * The type guards let `filter` narrow the saved resources, so the lists hold agents and terminals
 * with their own fields.
 */
const isTerminal = (resource: ExecutionResource): resource is ExecutionTerminal =>
  resource.kind === 'terminal'

export function executionListing(environments: EnvironmentNavigation) {
  /** Nothing opens yet on a device that is still connecting. */
  const deviceState = () => {
    const { state } = environments.environmentStatus
    return state === 'connecting' ? 'unavailable' : state
  }

  // For a resource of this device the state is the device's, which also covers a running attempt,
  // not the resource's own status: a session that is unverified still shows `available` on a ready
  // device.
  function tag(resource: ExecutionResource): EnvironmentTag {
    const { local } = environments
    // Until `local` is known everything counts as here, the same rule as in `environmentLabel`, so
    // label and state agree.
    const isHere = !local || isSameEndpoint(local, resource)
    return {
      label: environments.environmentLabel(resource),
      state: isHere ? deviceState() : environments.status(resource).state,
    }
  }

  // Unfiltered, unlike `agents`: while the reachable endpoint is detached, `status` answers
  // `disconnected` for every resource, so `agents` and `terminals` are empty and this is not. An
  // unreachable endpoint is `unavailable`, which keeps its entries listed.
  const savedAgents = computed(() => environments.environmentResources.filter(isAgent))

  return proxyRefs({
    tag,
    resource: (id: string) => environments.environmentResources.find((saved) => saved.id === id),
    listed: (resource: ExecutionResource) => environments.listed(resource),
    savedAgents,
    agents: computed(() => savedAgents.value.filter(environments.listed)),
    terminals: computed(() =>
      environments.environmentResources.filter(isTerminal).filter(environments.listed),
    ),
    /** Nothing until this device is known. */
    sessionEnvironment: computed((): EnvironmentTag | undefined => {
      const { local } = environments
      return local && { label: environments.environmentLabel(local), state: deviceState() }
    }),
  })
}

export type ExecutionListing = ReturnType<typeof executionListing>
