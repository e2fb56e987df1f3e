/**
 * Evens out the messages of a plugin, so that however many it sends it takes only its share of the
 * window's time. None overtakes another.
 */
export interface PacerOptions<Message> {
  handle(message: Message): void
  /** More wait than the pacer holds; the message is dropped. */
  overflow(): void
  perSecond?: number
  backlog?: number
  now?(): number
}

/** How long the window's thread is taken at a time, in milliseconds. */
const SLICE = 8

export function createMessagePacer<Message>({
  handle,
  overflow,
  perSecond = 200,
  backlog = 1000,
  now = Date.now,
}: PacerOptions<Message>) {
  let queue: Message[] = []
  let began = now()
  let spent = 0
  let isClosed = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function spend(): boolean {
    const time = now()
    if (time - began >= 1000) [began, spent] = [time, 0]
    if (spent >= perSecond) return false
    spent += 1
    return true
  }

  function wake(): void {
    const isSpent = spent >= perSecond
    timer ??= setTimeout(drain, isSpent ? Math.max(0, began + 1000 - now()) : 0)
  }

  /** In slices, since even what may be handled at once can be long. */
  function drain(): void {
    timer = undefined
    const end = performance.now() + SLICE
    while (!isClosed && queue.length > 0 && performance.now() <= end && spend()) {
      handle(queue.shift() as Message)
    }
    if (!isClosed && queue.length > 0) wake()
  }

  return {
    push(message: Message): void {
      if (isClosed) return
      if (queue.length === 0 && spend()) return handle(message)
      if (queue.length >= backlog) return overflow()
      queue.push(message)
      wake()
    },
    waiting: () => queue.length,
    dispose(): void {
      isClosed = true
      clearTimeout(timer)
      queue = []
    },
  }
}
