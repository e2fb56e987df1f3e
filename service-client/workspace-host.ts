/** What the shell asks of the local service's running host, for the page and for itself. */
import type { TerminalCommand } from '@zarvo/contracts/daemon/bridge'
import type { LocalReview } from '@zarvo/contracts/daemon/shell'
import type { TerminalEvent, TerminalSubscription } from '@zarvo/contracts/daemon/terminals'
import type { WorkspaceMethod } from '@zarvo/contracts/daemon/workspace-calls'

/** `session` is the folder session that the page held when it asked, or null. */
export interface WorkspaceHost {
  run(method: WorkspaceMethod, argument: unknown, session: unknown): Promise<unknown>
  terminals: {
    profiles(session: unknown): Promise<unknown>
    subscribe(
      request: unknown,
      receive: (event: TerminalEvent) => void,
      session: unknown,
    ): Promise<void>
    command(method: TerminalCommand, argument: unknown, session: unknown): Promise<unknown>
    detach(request: TerminalSubscription): Promise<void>
    /** Ends what a page followed, when that page is gone. */
    detachAll(): Promise<void>
  }
  /** What stopping the host would end. */
  reviewLocal(): Promise<LocalReview>
  stopLocal(instanceId: string | null): Promise<void>
  close(): Promise<void>
}
