/**
 * Evens out the messages of a plugin, so that however many it sends it takes only its share of the
 * window's time. None overtakes another.
 */
export interface PacerOptions<Message> {
  handle(message: Message): void
  /** More wait than the pacer holds; the message is dropped. */
  overflow(): void
  /** How much of a second's share a message takes. */
  cost?(message: Message): number
  perSecond?: number
  /** How long a share lasts, in milliseconds: the shorter, the more evenly they come. */
  period?: number
  backlog?: number
  now?(): number
}

/** How long the window's thread is taken at a time, in milliseconds. */
const SLICE = 8

export function createMessagePacer<Message>({
  handle,
  overflow,
  cost = () => 1,
  perSecond = 200,
  period = 1000,
  backlog = 1000,
  now = Date.now,
}: PacerOptions<Message>) {
  const share = (perSecond * period) / 1000
  let queue: Message[] = []
  let began = now()
  let spent = 0
  let isClosed = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function spend(message: Message): boolean {
    const time = now()
    if (time - began >= period) [began, spent] = [time, 0]
    if (spent >= share) return false
    spent += cost(message)
    return true
  }

  function wake(): void {
    const isSpent = spent >= share
    timer ??= setTimeout(drain, isSpent ? Math.max(0, began + period - now()) : 0)
  }

  /** In slices, since even what may be handled at once can be long. */
  function drain(): void {
    timer = undefined
    const end = performance.now() + SLICE
    while (!isClosed && performance.now() <= end) {
      const [message] = queue
      if (message === undefined || !spend(message)) break
      queue.shift()
      handle(message)
    }
    if (!isClosed && queue.length > 0) wake()
  }

  return {
    push(message: Message): void {
      if (isClosed) return
      if (queue.length === 0 && spend(message)) return handle(message)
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
