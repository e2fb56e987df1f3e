/** Where the person wants something new to run. The dialog that asks for it shows while there is a request. */
import { fromHome, localServerFiles } from '@zarvo/features/environments'
import { sourceBridge } from '@zarvo/modules/daemon-bridge'
import { shallowReactive } from 'vue'

export interface SessionRequest {
  kind: 'terminal'
  /** The folder that the person came from. */
  directory?: string
}

/** What starts terminals on this computer. */
export interface TerminalStarter {
  /** Without a folder it starts where agents work. */
  createTerminal(directory?: string): Promise<unknown>
}

export type NewSession = ReturnType<typeof createNewSession>

export function createNewSession(terminals: TerminalStarter) {
  const files = localServerFiles(sourceBridge())

  const state = shallowReactive({
    request: undefined as SessionRequest | undefined,
    ask(request: SessionRequest) {
      state.request = request
    },
    close() {
      state.request = undefined
    },
    async startTerminal(directory?: string): Promise<void> {
      const isShort = directory?.startsWith('~')
      const folder = isShort ? fromHome(directory ?? '', (await files.places()).home) : directory
      await terminals.createTerminal(folder)
    },
  })
  return state
}
