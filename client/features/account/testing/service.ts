/** Plays the local service's side of the account, for tests and the gallery. */
import { errorMessage } from '@zarvo/basics/error-message'
import type { AccountAnswer, AccountCommand, SyncStatus } from '@zarvo/contracts/daemon/account'
import type { DesktopBridge, ExecutionAnnouncement } from '@zarvo/modules/daemon-bridge'

type Answering = (command: AccountCommand) => AccountAnswer | Promise<AccountAnswer>

const listeners = new Set<(event: ExecutionAnnouncement) => void>()

/** One for the page: the window keeps its bridge for as long as it lives. */
export const service = {
  /** What was asked, in the form "status" or "sync resolve-attention". */
  asked: [] as string[],
  reloads: 0,
  answer: (() => ({})) as Answering,
  announce: (event: ExecutionAnnouncement) => listeners.forEach((listener) => listener(event)),
  reset(answer: Answering = () => ({})) {
    listeners.clear()
    Object.assign(service, { asked: [], reloads: 0, answer })
    Object.assign(window, { zarvo: bridge })
  },
}

const bridge: Partial<DesktopBridge> = {
  async account(command) {
    service.asked.push(
      command.type === 'sync' ? `${command.type} ${command.sync.type}` : command.type,
    )
    try {
      return { ok: true, value: await service.answer(command) }
    } catch (failure) {
      return { ok: false, error: errorMessage(failure) }
    }
  },
  execution: {
    request: () => Promise.reject(new Error('Only the account is played.')),
    subscribe(listener) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },
  },
  reloadWindow: () => void service.reloads++,
}

export const ada = { userId: 'ada', name: 'Ada Lovelace', email: 'ada@zarvo.example' }

export function syncStatus(status: Partial<SyncStatus> = {}): SyncStatus {
  return { state: 'synced', pending: 0, pendingResources: [], attention: [], ...status }
}

/** An answer that comes when the test says so. */
export function held<Value>() {
  let give!: (value: Value) => void
  const promise = new Promise<Value>((resolve) => (give = resolve))
  return { promise, give }
}
