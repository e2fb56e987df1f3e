/** What the person types, on its way to the program: only while this view controls the terminal. */
import { TerminalInputQueue } from '@zarvo/modules/terminal-protocol'
import type { SessionView } from './view.ts'

export interface InputOwner {
  /** The text is about to be sent. */
  sending: (data: string) => void
  /** How many milliseconds a write took to be answered. */
  measured: (ms: number) => void
}

export function createInput(view: SessionView, owner: InputOwner) {
  const { state } = view
  let queue: { push(data: string): void; dispose(): void; isUsable(): boolean } | undefined

  function createQueue() {
    const { id, subscription } = view
    const { lease } = state
    if (!subscription || !lease) return undefined
    let hasEnded = false
    const isCurrent = () => {
      const isSame = view.isCurrent(subscription) && view.id === id && state.lease?.id === lease.id
      // A queue whose time was over once stays silent.
      hasEnded ||= !(isSame && state.running && state.connected)
      return !hasEnded
    }
    const write = async (chunk: string) => {
      const started = performance.now()
      const result = await view.bridge().write(subscription, lease.id, chunk)
      if (result.ok) owner.measured(performance.now() - started)
      return result
    }
    const typed = new TerminalInputQueue(write, isCurrent, (message) => {
      hasEnded = true
      view.report(message)
    })
    return {
      push: (data: string) => typed.push(data),
      dispose: () => typed.dispose(),
      isUsable: isCurrent,
    }
  }

  function discard(): void {
    queue?.dispose()
    queue = undefined
  }

  return {
    discard,
    push(data: string): void {
      if (!data || !state.running || !state.connected || !state.lease) return
      if (!queue?.isUsable()) {
        discard()
        queue = createQueue()
      }
      if (!queue) return
      owner.sending(data)
      queue.push(data)
    },
  }
}

export type Input = ReturnType<typeof createInput>
