/**
 * One socket to the local web bridge, for the terminals of one execution environment. It proves itself
 * with the page's token, once more with a fresh one when that has expired, and is never opened again
 * after it has closed.
 */
import { errorMessage } from '@zarvo/basics/error-message'
import { jsonObject } from '@zarvo/basics/json'
import type { DaemonFolderSession } from '@zarvo/contracts/daemon/daemon-folder'
import type { ServiceFailure, ServiceResult } from '@zarvo/contracts/daemon/execution-cause'
import {
  MAX_TERMINAL_REQUEST_BYTES,
  TERMINAL_SOCKET_PATH,
  type TerminalBridgeFrame,
  type TerminalPageFrame,
  type TerminalSocketMethod,
} from '@zarvo/contracts/daemon/terminal-socket'
import type { TerminalEvent } from '@zarvo/contracts/daemon/terminals'
import { browserBridgeToken, proveBridge, refreshBridgeToken } from '../daemon-bridge/web-bridge.ts'

/** How long the bridge may take to let the page in, and then to answer a request. */
const PATIENCE = 10_000
const MAX_PENDING = 128
const MAX_UNSENT_BYTES = 1_048_576
const MAX_FRAME_UNITS = 1_048_576

export const ENVIRONMENT_CHANGED = 'Workspace changed. Reconnect to its terminals.'

export interface TerminalSocketOwner {
  /** Whether the page is still in the environment that the socket belongs to. */
  isCurrent(): boolean
  event(event: TerminalEvent): void
  /** Called once, with the reason unless the owner had no more use for the socket. */
  closed(reason: string | undefined): void
}

interface PendingRequest {
  answer: (result: ServiceResult) => void
  timer: ReturnType<typeof setTimeout>
}

export class TerminalSocket {
  readonly session: DaemonFolderSession | null
  /** Settles when the bridge has let the page in, or when it no longer will. */
  readonly ready: Promise<void>
  readonly #owner: TerminalSocketOwner
  readonly #deadline: ReturnType<typeof setTimeout>
  readonly #pending = new Map<number, PendingRequest>()
  #settleReady: () => void = () => undefined
  #socket: WebSocket | undefined
  #isReady = false
  #lastRequest = 0
  #closeReason: string | undefined
  isClosed = false

  constructor(session: DaemonFolderSession | null, owner: TerminalSocketOwner) {
    this.session = session
    this.#owner = owner
    this.ready = new Promise((settle) => (this.#settleReady = settle))
    this.#deadline = setTimeout(() => this.close('Terminal connection timed out.'), PATIENCE)
    void this.#open(true)
  }

  /** Asks for one thing; it answers in every case and never fails. */
  async request(method: TerminalSocketMethod, argument: unknown): Promise<ServiceResult> {
    // Without a wait once it is ready, so that requests leave in the order in which they are made.
    if (!this.#isReady) await this.ready
    if (!this.#isReady) return refusal(this.#closeReason ?? 'Terminal connection closed.')
    if (!this.isClosed && !this.#owner.isCurrent()) return this.close(ENVIRONMENT_CHANGED)
    const socket = this.#socket
    if (this.isClosed || socket?.readyState !== WebSocket.OPEN) {
      return refusal('Terminal disconnected. Reconnect to its runtime.')
    }
    const requestId = ++this.#lastRequest
    const frame = asText({ type: 'request', requestId, method, argument })
    const bytes = new TextEncoder().encode(frame).length
    if (
      bytes > MAX_TERMINAL_REQUEST_BYTES ||
      this.#pending.size >= MAX_PENDING ||
      socket.bufferedAmount + bytes > MAX_UNSENT_BYTES
    ) {
      return this.close('Terminal connection buffer exceeded its limit.')
    }
    return new Promise((answer) => {
      const timer = setTimeout(() => this.close('Terminal request timed out.'), PATIENCE)
      this.#pending.set(requestId, { answer, timer })
      socket.send(frame)
    })
  }

  /** Answers everything that waits with the reason. */
  close(reason?: string): ServiceFailure {
    const failure = refusal(reason ?? 'Terminal connection closed.')
    if (this.isClosed) return failure
    this.isClosed = true
    this.#closeReason = reason
    clearTimeout(this.#deadline)
    this.#settleReady()
    for (const { answer, timer } of this.#pending.values()) {
      clearTimeout(timer)
      answer(failure)
    }
    this.#pending.clear()
    this.#socket?.close()
    this.#owner.closed(reason)
    return failure
  }

  async #open(mayRefreshToken: boolean): Promise<void> {
    let token: string
    try {
      await proveBridge()
      if (this.isClosed) return
      token = browserBridgeToken()
    } catch (failure) {
      this.close(errorMessage(failure))
      return
    }
    const address = new URL(TERMINAL_SOCKET_PATH, location.href)
    address.protocol = address.protocol === 'https:' ? 'wss:' : 'ws:'
    const socket = new WebSocket(address)
    this.#socket = socket
    const isCurrent = () => !this.isClosed && this.#socket === socket

    socket.onopen = () => {
      if (isCurrent()) socket.send(asText({ type: 'connect', token, workspace: this.session }))
      else socket.close()
    }
    socket.onerror = () => {
      if (isCurrent()) this.close('Could not connect to the terminal socket.')
    }
    socket.onclose = () => {
      if (isCurrent()) this.close('The terminal socket closed.')
    }
    socket.onmessage = ({ data }) => {
      if (!isCurrent()) return
      const frame = bridgeFrame(data)
      if (frame?.type === 'error' && frame.expiredToken && mayRefreshToken && !this.#lastRequest) {
        // The bridge closes this socket; the next one is the current one from here on.
        this.#socket = undefined
        socket.close()
        refreshBridgeToken(token).then(
          () => this.#open(false),
          (failure: unknown) => this.close(errorMessage(failure)),
        )
      } else if (frame) {
        this.#receive(frame)
      } else {
        this.close('Invalid terminal frame.')
      }
    }
  }

  #receive(frame: TerminalBridgeFrame): void {
    if (frame.type === 'ready') {
      clearTimeout(this.#deadline)
      this.#isReady = true
      this.#settleReady()
    } else if (frame.type === 'event') {
      this.#owner.event(frame.event)
    } else if (frame.type === 'result') {
      const request = this.#pending.get(frame.requestId)
      this.#pending.delete(frame.requestId)
      clearTimeout(request?.timer)
      request?.answer(frame.result)
    } else {
      this.close(frame.error)
    }
  }
}

const refusal = (error: string): ServiceFailure => ({ ok: false, error })
const asText = (frame: TerminalPageFrame): string => JSON.stringify(frame)

/** The bridge is the page's own server; what is checked here is that the frame is whole. */
function bridgeFrame(data: unknown): TerminalBridgeFrame | undefined {
  if (typeof data !== 'string' || data.length > MAX_FRAME_UNITS) return undefined
  let frame: unknown
  try {
    frame = JSON.parse(data)
  } catch {
    return undefined
  }
  if (!jsonObject(frame)) return undefined
  const isKnown =
    frame.type === 'ready' ||
    (frame.type === 'event' && jsonObject(frame.event)) ||
    (frame.type === 'result' && jsonObject(frame.result)) ||
    (frame.type === 'error' && typeof frame.error === 'string')
  return isKnown ? (frame as unknown as TerminalBridgeFrame) : undefined
}
