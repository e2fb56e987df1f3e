/**
 * The terminals of this computer. They run on whether anyone watches or not; one whose program has
 * ended stays with its output as long as a saved record refers to it and there is room.
 */

import { mkdir } from 'node:fs/promises'
import { Refusal } from '@zarvo/basics/refusal'
import type { TerminalColors, TerminalRecord } from '@zarvo/contracts/daemon/terminals'
import type { Context } from '../base/context.ts'
import { folderAt } from '../files/index.ts'
import { openLaunch, type TerminalSize } from '../launch/index.ts'
import { openRegistry } from '../registry/index.ts'
import { terminalEnvironment } from './environment.ts'
import { shellProfiles } from './profiles.ts'
import { openScreens } from './screens.ts'
import { Terminal } from './terminal.ts'

/** How many there may be, the ended ones included. */
const MOST_TERMINALS = 128

export interface Wanted extends TerminalSize {
  id: string
  /** The agents' folder when it names none. */
  folder?: string
  /** The path of a shell; the one that the person logs in with when it names none. */
  profile?: string
  colors: TerminalColors
}

export interface Terminals {
  list(): TerminalRecord[]
  find(id: string): Terminal | undefined
  create(wanted: Wanted): Promise<TerminalRecord>
  /** Ends a terminal's program and forgets the terminal. One that is gone already is no failure. */
  remove(id: string): Promise<void>
  removeAll(): Promise<void>
}

export function openTerminals(context: Context): Terminals {
  const launch = context.use(openLaunch)
  const screens = context.use(openScreens)
  const registry = context.use(openRegistry)
  const terminals = new Map<string, Terminal>()
  const starting = new Map<string, Promise<Terminal>>()
  /** The terminals that saved records were seen to refer to. */
  let referred = new Set<string>()

  function forget(terminal: Terminal) {
    terminals.delete(terminal.id)
    void terminal.close()
  }

  /**
   * Forgets ended terminals whose record is gone, or names another one by now. When room is needed
   * the oldest ended ones go as well, first those that nothing refers to: nobody has to tidy up
   * before they can open another.
   */
  function forgetEnded() {
    const now = new Set(
      registry
        .read()
        .resources.flatMap((saved) => (saved.kind === 'terminal' && saved.runtimeId) || []),
    )
    const ended = [...terminals.values()].filter((terminal) => terminal.ended)
    const unnamed = ended.filter(({ id }) => !now.has(id))
    for (const terminal of unnamed) if (referred.has(terminal.id)) forget(terminal)
    referred = now
    for (const terminal of new Set([...unnamed, ...ended])) {
      if (terminals.size + starting.size >= MOST_TERMINALS) forget(terminal)
    }
  }

  async function start({ folder, profile = launch.shell, ...wanted }: Wanted): Promise<Terminal> {
    if (!(await shellProfiles(launch)).some(({ id }) => id === profile)) {
      throw new Refusal(`There is no shell “${profile}” on this computer.`)
    }
    if (folder === undefined) await mkdir(launch.places.agents, { recursive: true })
    const place = folder ?? launch.places.agents
    if (!(await folderAt(place))) throw new Refusal(`The folder “${place}” is not there any more.`)
    const environment = terminalEnvironment(await launch.environment())
    const started = { ...wanted, command: [profile], folder: place, environment }
    return Terminal.start(started, { launch, screens, now: context.system.now })
  }

  async function remove(id: string) {
    await starting.get(id)?.catch(() => undefined)
    const terminal = terminals.get(id)
    await terminal?.close()
    terminals.delete(id)
  }

  return {
    list: () => [...terminals.values()].map((terminal) => terminal.record()),
    find: (id) => terminals.get(id),
    async create(wanted) {
      const { id } = wanted
      if (terminals.has(id) || starting.has(id)) {
        throw new Refusal('There is a terminal of this id already.')
      }
      forgetEnded()
      if (terminals.size + starting.size >= MOST_TERMINALS) {
        throw new Refusal(
          `At most ${MOST_TERMINALS} terminals can be open. Close one before you open another.`,
        )
      }
      const started = start(wanted)
      starting.set(id, started)
      try {
        const terminal = await started
        terminals.set(id, terminal)
        return terminal.record()
      } finally {
        starting.delete(id)
      }
    },
    remove,
    async removeAll() {
      await Promise.all([...terminals.keys(), ...starting.keys()].map(remove))
    },
  }
}
