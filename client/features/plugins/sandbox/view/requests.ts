/** What a view asks the window for, each family with its own numbers and limits. */
import { jsonObject, type JsonObject } from '@zarvo/basics/json'

interface Family {
  /** The middle of its messages' names. */
  name: string
  most: number
  tooMany: string
  patience?: number
  timedOut?: string
  /** Plugins of the application's own have no limit either. */
  unlimited?: boolean
  /** The answer in a message, or a failure. */
  read?(answer: JsonObject): unknown
}

export interface ViewRequests {
  send(fields?: JsonObject): Promise<unknown>
  /** Whether a message was an answer of this family. */
  settle(message: JsonObject): boolean
}

export function viewRequests(post: (message: JsonObject) => void, family: Family): ViewRequests {
  const { name, most, tooMany, patience, timedOut = '', unlimited = false } = family
  const read = family.read ?? (({ value }: JsonObject) => value)
  const pending = new Map<unknown, (answer: JsonObject) => void>()
  let lastId = 0
  return {
    send: (fields = {}) =>
      new Promise((resolve, reject) => {
        if (!unlimited && pending.size >= most) throw new Error(tooMany)
        const id = ++lastId
        const isPatient = patience === undefined || unlimited
        const timer = isPatient ? undefined : setTimeout(answer, patience, { error: timedOut })
        function answer(given: JsonObject): void {
          clearTimeout(timer)
          pending.delete(id)
          try {
            if (typeof given.error === 'string') throw new Error(given.error)
            resolve(read(given))
          } catch (failure) {
            reject(failure as Error)
          }
        }
        pending.set(id, answer)
        post({ kind: `plugin-${name}-request`, id, ...fields })
      }),
    settle(message) {
      if (message.kind !== `plugin-${name}-response`) return false
      pending.get(message.id)?.(message)
      return true
    },
  }
}

/** The icons in an answer. */
export const iconsOr =
  (sentence: string) =>
  ({ icons }: JsonObject): unknown => {
    if (!jsonObject(icons)) throw new Error(sentence)
    return icons
  }
