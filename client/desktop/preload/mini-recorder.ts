/** The recording pill's only bridge to the shell: the recording's state, and dragging the pill. */
import { contextBridge } from 'electron'
import { SHELL_IPC } from '@zarvo/contracts/daemon/bridge'
import type { MiniRecorderState } from '@zarvo/contracts/daemon/shell'
import { listen, send } from './messages.ts'

/**
 * Gives both the type of a phase and the list that `drag` checks at run time.
 */
const PHASES = ['start', 'move', 'end'] as const
const LONGEST_LABEL = 120

export interface MiniBridge {
  onState(listener: (state: MiniRecorderState) => void): void
  drag(phase: (typeof PHASES)[number]): void
}

const bridge: MiniBridge = Object.freeze({
  // Each field is made sound before the pill calculates with it. A `startedAt` that is no finite
  // number becomes 0, which the pill ignores, keeping the start it has. The listener stays for the
  // life of the page, as no way to remove it is returned.
  onState(listener: (state: MiniRecorderState) => void) {
    listen<Record<string, unknown>>(SHELL_IPC.mini.state, ({ level, label, startedAt }) =>
      listener({
        level: finite(level),
        label: typeof label === 'string' ? label.slice(0, LONGEST_LABEL) : '',
        startedAt: finite(startedAt),
      }),
    )
  },
  // Types do not bind the page at run time, so an unknown phase is dropped silently.
  drag(phase: unknown) {
    if (PHASES.some((known) => known === phase)) send(SHELL_IPC.mini.drag, phase)
  },
})

function finite(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0
}

contextBridge.exposeInMainWorld('zarvoMini', bridge)
