/**
 * Broadcast channels that keep to the clock of a test, for it to put in the platform's place. Each
 * message takes a while, and they keep their order.
 */
export function channelsOnClock(delay: () => number = () => 1) {
  const channels = new Set<Channel>()
  let isMuted = false

  class Channel extends EventTarget {
    readonly name: string
    #told: Promise<unknown> = Promise.resolve()

    constructor(name: string) {
      super()
      this.name = name
      channels.add(this)
    }

    postMessage(message: unknown): void {
      if (isMuted) return
      const data = structuredClone(message)
      for (const other of channels) {
        if (other !== this && other.name === this.name) other.#hear(data)
      }
    }

    #hear(data: unknown): void {
      const travel = new Promise((resolve) => setTimeout(resolve, delay()))
      this.#told = Promise.all([this.#told, travel]).then(() => {
        if (channels.has(this)) this.dispatchEvent(new MessageEvent('message', { data }))
      })
    }

    close(): void {
      channels.delete(this)
    }
  }

  return {
    Channel,
    /** What is said meanwhile is heard by nobody, as when a window dies. */
    mute(action: () => void): void {
      isMuted = true
      action()
      isMuted = false
    },
  }
}
