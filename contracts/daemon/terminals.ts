/**
 * Terminals as a page reaches them. A terminal lives in a process host, and any number of viewers
 * watch it; one at a time holds the control lease and types. Each bridge offers the same commands,
 * so that a terminal view never knows which transport carries it.
 */

import type { ServiceResult } from './execution-cause.ts'

/** How long a control lease lasts from its grant or last renewal. */
export const TERMINAL_LEASE_MS = 30_000

/** The sample rate at which audio is recorded and sent for transcription: mono, 32-bit floats. */
export const TRANSCRIPTION_SAMPLE_RATE = 16_000

/** The sixteen colours of a terminal theme, in the order in which terminals number them. */
export const terminalAnsiColors = [
  'black',
  'red',
  'green',
  'yellow',
  'blue',
  'magenta',
  'cyan',
  'white',
  'brightBlack',
  'brightRed',
  'brightGreen',
  'brightYellow',
  'brightBlue',
  'brightMagenta',
  'brightCyan',
  'brightWhite',
] as const
export type TerminalAnsiColor = (typeof terminalAnsiColors)[number]

export interface TerminalColors {
  foreground: string
  background: string
  cursor: string
  /** The values of `terminalAnsiColors`, in their order. */
  ansi: string[]
}

/** One attachment of a viewer to a terminal; every command about it repeats both ids. */
export interface TerminalSubscription {
  id: string
  subscriptionId: string
}

export interface TerminalLease {
  id: string
  /** Milliseconds since the epoch. */
  expiresAt: number
}

export interface TerminalCreation {
  id: string
  project?: string
  directory?: string
  profile?: string
  workId?: string
  agentToken?: string
  colors: TerminalColors
  cols: number
  rows: number
}

export interface TerminalProfile {
  id: string
  title: string
}

export interface TerminalRecord {
  id: string
  title: string
  directory: string
  shell: string
  cols: number
  rows: number
  running: boolean
  exitCode?: number
  /** The name of the signal that ended the process. */
  signal?: string
}

/** What is shown of a terminal: what it prints and becomes, or all of its screen, in pieces. */
export type TerminalOutput =
  | { type: 'snapshot'; reset: boolean; complete: boolean; data: string; terminal: TerminalRecord }
  | { type: 'data'; data: string }
  | { type: 'resize'; cols: number; rows: number }
  | { type: 'exit'; exitCode: number; signal?: string }

/**
 * What a viewer must acknowledge by its `delivery`. `sequence` numbers the output without gaps; the
 * last piece of a snapshot sets the number from which it goes on.
 */
export type TerminalDelivery = { sequence: number; delivery: number } & TerminalOutput

/** Who controls the terminal now: this viewer when there is a lease, nobody without a controller. */
export interface TerminalControl {
  type: 'control'
  controller?: string
  lease?: TerminalLease
}

export type TerminalEvent = TerminalSubscription &
  (TerminalDelivery | TerminalControl | { type: 'unavailable' } | { type: 'error'; error: string })

/** The transport of one bridge: what it answers to a method is the service's envelope. */
export type TerminalInvoke = (method: string, argument: unknown) => Promise<ServiceResult>

export type TerminalCommands = ReturnType<typeof terminalCommands>

export function terminalCommands(invoke: TerminalInvoke) {
  const ask = <T = null>(method: string, argument: unknown) =>
    invoke(method, argument) as Promise<ServiceResult<T>>
  return {
    profiles: () => ask<TerminalProfile[]>('terminalProfiles', null),
    list: () => ask<TerminalRecord[]>('terminalList', null),
    create: (request: TerminalCreation) => ask<TerminalRecord>('terminalCreate', request),
    /** Asks for control; without a lease in the answer another viewer keeps it. */
    acquire: (request: TerminalSubscription) =>
      ask<TerminalLease | null>('terminalAcquire', request),
    renew: (request: TerminalSubscription, leaseId: string) =>
      ask<TerminalLease>('terminalRenew', { ...request, leaseId }),
    release: (request: TerminalSubscription, leaseId: string) =>
      ask('terminalRelease', { ...request, leaseId }),
    write: (request: TerminalSubscription, leaseId: string, data: string) =>
      ask('terminalWrite', { ...request, leaseId, data }),
    resize: (request: TerminalSubscription, leaseId: string, cols: number, rows: number) =>
      ask('terminalResize', { ...request, leaseId, cols, rows }),
    acknowledge: (request: TerminalSubscription, delivery: number) =>
      ask('terminalAcknowledge', { ...request, delivery }),
    terminate: (id: string) => ask('terminalTerminate', { id }),
  }
}
