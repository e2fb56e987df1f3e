/** What is kept on this device of its terminals, so that a later window finds them again. */
import { terminalName } from '@zarvo/contracts/daemon'
import { executionId } from '@zarvo/contracts/daemon/execution-identity'
import type {
  ExecutionCommand,
  ExecutionTerminal,
} from '@zarvo/contracts/daemon/execution-registry'
import type { SavedPane, SavedResource } from '@zarvo/modules/workspace-layout'
import { useMessages } from '@zarvo/ui/messages'
import type { EnvironmentNavigation } from '../environments/index.ts'
import { terminalMessages } from './messages/index.ts'

/**
 * The part of the environment navigation that terminals use; a test can supply just these members.
 */
export type TerminalEnvironment = Pick<
  EnvironmentNavigation,
  | 'local'
  | 'environmentRuntime'
  | 'canOpenRuntime'
  | 'environmentStatus'
  | 'attachEnvironment'
  | 'readEnvironment'
  | 'applyEnvironment'
>

export function environmentTerminals(
  environments: Pick<TerminalEnvironment, 'local' | 'applyEnvironment'>,
  /** Where a terminal starts that names no folder. */
  agentsDirectory: () => string | undefined,
) {
  const messages = useMessages(terminalMessages)

  // Makes the record to save from a pane, and throws in the current language when there is no
  // device or folder. A pane named "" is saved as "Terminal".
  function recordOf(pane: SavedPane): ExecutionTerminal {
    const { local } = environments
    const { noDevice, noFolder } = messages.value.host
    if (!local) throw new Error(noDevice)
    const { environmentId, endpointId } = local
    // Only a missing directory falls back to the agents' folder. An empty one is kept here and
    // then refused below.
    const directory = pane.directory ?? agentsDirectory()
    if (!directory) throw new Error(noFolder)
    return {
      id: executionId(pane.id),
      title: pane.name || 'Terminal',
      kind: 'terminal',
      environmentId,
      endpointId,
      directory,
      ...(pane.runtimeId && { runtimeId: pane.runtimeId }),
      ...(pane.profile !== undefined && { profile: pane.profile }),
      ...(pane.agent && { agent: { ...pane.agent } }),
    }
  }
  const apply = async (command: ExecutionCommand) => {
    await environments.applyEnvironment([command])
  }

  return {
    // Being async turns an error thrown by `recordOf` into a rejection, so callers handle it like
    // a failed save.
    retain: async (pane: SavedPane) => apply({ type: 'put', resource: recordOf(pane) }),
    remove: (id: string) => apply({ type: 'remove', id }),
  }
}

/**
 * The way back from `recordOf`: kind, environment and endpoint are dropped, since `recordOf` adds
 * them again from the current device. Optional fields that are absent stay absent instead of
 * becoming undefined keys.
 */
export function terminalPane(record: ExecutionTerminal): SavedResource {
  const { id, title, directory, runtimeId, profile, agent } = record
  return {
    id,
    // Other programs may have given it a longer name.
    name: terminalName(title),
    directory,
    ...(runtimeId !== undefined && { runtimeId }),
    ...(profile !== undefined && { profile }),
    ...(agent && { agent }),
  }
}
