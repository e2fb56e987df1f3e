export type Enqueue = ReturnType<typeof createQueue>['enqueue']

/**
 * Runs actions one after the other, in the order they were given. Each answers its own caller; a
 * failure never keeps the next one from starting.
 */
export function createQueue() {
  let tail: Promise<unknown> = Promise.resolve()

  function enqueue<Value>(action: () => Value | Promise<Value>): Promise<Value> {
    const result = tail.then(action)
    tail = result.catch(() => undefined)
    return result
  }

  /** Resolves once everything given so far has ended. */
  const idle = () => tail.then(() => undefined)

  return { enqueue, idle }
}
