import { digestOf } from '@zarvo/basics/node/digest'
import { newSecret } from './secrets.ts'

/** Beyond this many, the oldest values give way. */
const MOST = 10_000

/** Keeps values for a short while in memory, each behind a secret that works once. */
export class OneTime<Value> {
  readonly #kept = new Map<string, { value: Value; until: number }>()

  constructor(
    readonly life: number,
    readonly now: () => Date,
  ) {}

  put(value: Value): string {
    const secret = newSecret()
    this.#kept.set(digestOf(secret), { value, until: this.now().getTime() + this.life })
    const [oldest] = this.#kept.keys()
    if (oldest !== undefined && this.#kept.size > MOST) this.#kept.delete(oldest)
    return secret
  }

  take(secret: string): Value | undefined {
    const digest = digestOf(secret)
    const entry = this.#kept.get(digest)
    this.#kept.delete(digest)
    return entry && entry.until > this.now().getTime() ? entry.value : undefined
  }
}
