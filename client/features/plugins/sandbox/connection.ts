/** The way from a sandboxed page to the window that embeds it. */
import { fieldsOf, type JsonObject } from '@zarvo/basics/json'

export interface Connection {
  post(message: JsonObject): void
  listen(listener: (message: JsonObject) => void): void
}

/** Messages carry the channel that the window chose for this frame, which nobody else knows. */
export function connect(channel: unknown): Connection {
  return {
    post: (message) => parent.postMessage({ ...message, channel }, '*'),
    listen: (listener) =>
      addEventListener('message', ({ data, source }) => {
        const message = fieldsOf(data)
        if (source === parent && message.channel === channel) listener(message)
      }),
  }
}
