/**
 * The methods by which a paired device works with the terminals of one of the person's servers. What
 * flows through an attachment is the terminal protocol that this computer's own terminals speak.
 */

import type { TerminalDelivery } from '../terminals.ts'
import { TRANSFER_LIMITS, type StagedPart } from './file-channel.ts'

export const TERMINAL_CHANNEL_METHODS = {
  list: 'terminals.list',
  attach: 'terminals.attach',
  ack: 'terminals.ack',
  input: 'terminals.input',
  resize: 'terminals.resize',
  chunk: 'terminals.chunk',
  upload: 'terminals.upload',
  create: 'terminals.create',
  start: 'terminals.start',
  rename: 'terminals.rename',
  remove: 'terminals.remove',
} as const

export const TERMINAL_CHANNEL_LIMITS = {
  ...TRANSFER_LIMITS,
  /** UTF-16 units typed by one call. */
  inputUnits: 16_384,
  /** Bytes of one piece of a pasted image, which still fits a frame as base64. */
  uploadPartBytes: 96 * 1024,
  uploadBytes: 10 * 1024 * 1024,
} as const

/** The types of image that may be pasted, with the extension of the file that holds one. */
export const TERMINAL_UPLOAD_TYPES = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/gif': 'gif',
  'image/webp': 'webp',
} as const
export type TerminalUploadType = keyof typeof TERMINAL_UPLOAD_TYPES

export const TERMINAL_NAME_MAX = 80

/** The name stored for what the person typed; empty when nothing but white space was typed. */
export function terminalName(value: string): string {
  return value.trim().slice(0, TERMINAL_NAME_MAX).trimEnd()
}

/** A terminal as its server lists it. */
export interface RemoteTerminal {
  id: string
  title: string
  directory: string
  shell?: string
  /** The command-line agent that runs in it. */
  agent?: { providerName: string }
  cols?: number
  rows?: number
  running: boolean
  exitCode?: number
  signal?: string
}

/**
 * Why a request was refused or an attachment ended. After an interruption a device attaches again;
 * anything else means that the terminal cannot be had.
 */
export type RemoteTerminalCause =
  | 'interrupted'
  /** Another window of the same device shows the terminal now. */
  | 'replaced'
  | 'removed'
  | 'not-found'
  | 'not-attached'
  /** It could not be started. */
  | 'not-started'
  | 'content-token'
  | 'too-large'

/** What an attachment sends; its last word may say why it ended. */
export type RemoteTerminalEvent = TerminalDelivery | { error: string; cause: RemoteTerminalCause }

/** One piece of a pasted image; places count bytes of the image. */
export interface RemoteTerminalUpload {
  id: string
  upload: string
  offset: number
  size: number
  type: TerminalUploadType
  /** The piece as base64. */
  data: string
}

interface TerminalSize {
  cols: number
  rows: number
}

/** What each method takes and answers; `terminals.attach` goes on with `RemoteTerminalEvent`s. */
export interface TerminalChannelCalls {
  'terminals.list': {
    params: Record<string, never> | { agentId: string; sessionId: string }
    answer: { terminals: RemoteTerminal[] }
  }
  'terminals.attach': {
    params: { id: string } & TerminalSize
    answer: { terminal: RemoteTerminal }
  }
  'terminals.ack': { params: { id: string; delivery: number }; answer: null }
  'terminals.input': { params: { id: string; data: string }; answer: null }
  'terminals.resize': { params: { id: string } & TerminalSize; answer: null }
  'terminals.chunk': { params: { transfer: string; offset: number }; answer: StagedPart }
  'terminals.upload': {
    params: RemoteTerminalUpload
    answer: { received: number } | { path: string }
  }
  'terminals.create': {
    params: TerminalSize & { directory?: string }
    answer: { terminal: RemoteTerminal }
  }
  'terminals.start': {
    params: { id: string; contentToken?: string } & TerminalSize
    answer: { terminal: RemoteTerminal }
  }
  'terminals.rename': {
    params: { id: string; title: string }
    answer: { terminal: RemoteTerminal }
  }
  'terminals.remove': { params: { id: string }; answer: null }
}
