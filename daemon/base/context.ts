/**
 * What one process of the service works with. The modules that a request needs are opened at their
 * first use and kept until the process ends, so a command loads and opens only its own, while the
 * host and the browser bridge share theirs between all requests.
 */

import type { DataFolder } from './data-folder.ts'
import type { Log } from './log.ts'

/** What the operating system and the environment say about this process. */
export interface System {
  folder: DataFolder
  now: () => Date
  log: Log
  /** Names the application that started this process, when one did. */
  launch?: string
  /** The folder of the service's built programs. */
  programs: string
  /** What children of this process are given as their environment. */
  environment: NodeJS.ProcessEnv
  /** Has days begin where the computer is now: by itself a process stays in the zone it began in. */
  followTimeZone(): void
}

/** Opens a module. What it gives may have a `close`, called when the process ends. */
type Opening<Module> = (context: Context) => Module

export class Context {
  readonly system: System
  readonly #modules = new Map<Opening<unknown>, unknown>()

  constructor(system: System) {
    this.system = system
  }

  /** The module that this function opens: always the same one. */
  use<Module>(open: Opening<Module>): Module {
    if (!this.#modules.has(open)) this.#modules.set(open, open(this))
    return this.#modules.get(open) as Module
  }

  /** Closes the opened modules, those first that were opened last. */
  close(): void {
    const modules = [...this.#modules.values()].reverse()
    this.#modules.clear()
    for (const module of modules) {
      if (closable(module)) module.close()
    }
  }
}

function closable(module: unknown): module is { close(): void } {
  return (
    typeof module === 'object' &&
    module !== null &&
    'close' in module &&
    typeof module.close === 'function'
  )
}
