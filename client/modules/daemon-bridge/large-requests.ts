/**
 * Requests that carry much text, such as a file of ten megabytes that is saved. Writing one out and handing
 * it to the browser would hold the page up for many frames, so that a worker does both.
 */
import type { LargeAnswer, LargeRequest } from './sending-worker.ts'

/** Letters and values; with fewer the page is as fast as it could hand them over. */
const LARGE = 1024 * 1024

/** Whether a value holds so much. */
export function isLarge(value: unknown): boolean {
  let left = LARGE
  const waiting = [value]
  while (waiting.length > 0 && left > 0) {
    const next = waiting.pop()
    left -= typeof next === 'string' ? next.length : 1
    if (typeof next !== 'object' || next === null) continue
    for (const part of Object.values(next)) waiting.push(part)
  }
  return left <= 0
}

/** Sends the value as JSON, as `fetch` would. */
export async function fetchLarge(
  address: string,
  { signal, ...init }: RequestInit,
  value: unknown,
): Promise<Response> {
  signal?.throwIfAborted()
  const worker = new Worker(new URL('./sending-worker.ts', import.meta.url), { type: 'module' })
  try {
    return await new Promise((resolve, reject) => {
      worker.addEventListener('message', ({ data }: MessageEvent<LargeAnswer>) => {
        if ('failure' in data) reject(data.failure)
        // What it answers can be as large, and is read by the worker too.
        else resolve(Object.assign(new Response(null, data), { json: async () => data.value }))
      })
      // It is not to be had, as on a page that has outlived its application.
      worker.addEventListener('error', () =>
        resolve(fetch(address, { ...init, signal, body: JSON.stringify(value) })),
      )
      signal?.addEventListener('abort', () => reject(signal.reason))
      const request: LargeRequest = { address: new URL(address, location.href).href, init, value }
      worker.postMessage(request)
    })
  } finally {
    worker.terminate()
  }
}
