import { createHash } from 'node:crypto'

/** Names content by itself, and stands for a secret where that may not be kept. */
export function digestOf(content: string | Uint8Array): string {
  return createHash('sha256').update(content).digest('hex')
}
