export interface StartupGateOptions {
  /** How long the gate holds after `settled` was first called, in milliseconds. */
  deadline: number
  /** Receives the label of the task waited for, or nothing when none is running. */
  changed?: (label: string | undefined) => void
}

export interface StartupGate {
  track(label: string, task: Promise<unknown>): void
  settled(): Promise<void>
  pending(): string | undefined
}

/**
 * Waits for a set of labelled tasks, up to a deadline. Tasks that fail count as ended, and those
 * that outlast the deadline go on by themselves: a slow part never keeps the window shut.
 */
export function createGate({ deadline, changed }: StartupGateOptions): StartupGate {
  const running = new Map<symbol, string>()
  let complete: () => void
  const opening = new Promise<void>((resolve) => (complete = resolve))
  let timer: ReturnType<typeof setTimeout> | undefined
  let sealed = false

  const pending = () => running.values().next().value

  function open() {
    clearTimeout(timer)
    complete()
  }

  function check() {
    changed?.(pending())
    if (sealed && running.size === 0) open()
  }

  return {
    pending,
    track(label, task) {
      const token = Symbol(label)
      running.set(token, label)
      changed?.(pending())
      const end = () => {
        running.delete(token)
        check()
      }
      task.then(end, end)
    },
    settled() {
      if (!sealed) {
        sealed = true
        timer = setTimeout(open, deadline)
        check()
      }
      return opening
    },
  }
}
