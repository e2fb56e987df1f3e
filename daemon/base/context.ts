/**
 * What one process of the service works with. The modules that a request needs are opened at their
 * first use and kept until the process ends, so a command loads and opens only its own, while the
 * host and the browser bridge share theirs between all requests.
 */

import type { Log } from '@zarvo/basics/log'
import type { MayClose } from './closable.ts'
import type { DataFolder } from './data-folder.ts'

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
  /** The person's home folder. */
  home: string
  /** Has days begin where the computer is now: by itself a process stays in the zone it began in. */
  followTimeZone(): void
}

/** Opens a module, which the context closes when the process ends. */
type Opening<Module extends object & MayClose> = (context: Context) => Module

export class Context {
  readonly system: System
  readonly #modules = new Map<Opening<MayClose>, MayClose>()

  constructor(system: System) {
    this.system = system
  }

  /** The module that this function opens: always the same one. */
  use<Module extends object & MayClose>(open: Opening<Module>): Module {
    if (!this.#modules.has(open)) this.#modules.set(open, open(this))
    return this.#modules.get(open) as Module
  }

  /** Closes the opened modules, those first that were opened last. */
  close(): void {
    const modules = [...this.#modules.values()].reverse()
    this.#modules.clear()
    for (const module of modules) module.close?.()
  }
}
