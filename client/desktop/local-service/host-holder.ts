import type { WorkspaceHost } from '@zarvo/service-client/workspace-host'

/** Keeps the one client of the local service's host, made by the first call that needs it. */
export class HostHolder {
  readonly #make: () => WorkspaceHost
  #client: WorkspaceHost | undefined
  #closed = false

  constructor(make: () => WorkspaceHost) {
    this.#make = make
  }

  /** The client, if one has been needed so far. */
  get current(): WorkspaceHost | undefined {
    return this.#client
  }

  get(): WorkspaceHost {
    if (this.#closed) throw new Error('Workspace is closed.')
    this.#client ??= this.#make()
    return this.#client
  }

  /** Leaves the host, which goes on by itself, and admits no further call. */
  async close(): Promise<void> {
    const client = this.#client
    this.#client = undefined
    this.#closed = true
    await client?.close()
  }

  /** The application goes on after all: the next call makes a new client. */
  reopen(): void {
    this.#closed = false
  }
}
