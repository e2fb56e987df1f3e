/** Sends answers to pages piece by piece, since no message between a plugin and its views may be large. */
import { errorMessage } from '@zarvo/basics/error-message'
import type { Asked, Told } from '../protocol.ts'

const PIECE = 8000
/** After so much the window gets time for others. */
const BREATH = { every: 64_000, time: 100 }

export const isAsked = (message: unknown): message is Asked => {
  const { client, request } = (message ?? {}) as Partial<Asked>
  return typeof client === 'string' && client.length <= 80 && Number.isSafeInteger(request)
}

export async function answer(
  { client, request }: Asked,
  work: () => Promise<unknown>,
  tell: (message: Told) => Promise<unknown>,
): Promise<void> {
  try {
    const text = JSON.stringify((await work()) ?? null)
    for (let at = 0; at < text.length; at += PIECE) {
      const chunk = text.slice(at, at + PIECE)
      const done = at + PIECE >= text.length
      await tell({ type: 'response', client, request, chunk, done })
      if (at > 0 && at % BREATH.every === 0) {
        await new Promise((resolve) => setTimeout(resolve, BREATH.time))
      }
    }
  } catch (failure) {
    const error = errorMessage(failure).slice(0, PIECE)
    await tell({ type: 'response', client, request, error, done: true }).catch(() => undefined)
  }
}
