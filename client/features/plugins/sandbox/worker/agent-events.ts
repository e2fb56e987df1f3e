/** What agents tell the plugin: large events come in pieces, and writing runs have listeners of their own. */
import { fieldsOf } from '@zarvo/basics/json'

const MOST_UNITS = 2 * 1024 * 1024
const MOST_PARTIAL = 8

interface WritingRun {
  text: string
  onText(text: string): void
}

export class AgentEvents {
  readonly #partial = new Map<string, string>()
  readonly #runs = new Map<string, WritingRun>()

  /** Follows the text of a run. Answers the run's id, and how to stop. */
  follow(onText: (text: string) => void): { writeId: string; stop(): void } {
    const writeId = crypto.randomUUID().replaceAll('-', '')
    this.#runs.set(writeId, { text: '', onText })
    return { writeId, stop: () => void this.#runs.delete(writeId) }
  }

  /** The event that the listeners of agents hear, if any. */
  receive(given: unknown): unknown {
    const event = this.#whole(given)
    const { type, writeId, offset, text } = fieldsOf(event)
    if (type !== 'write') return event
    const run = this.#runs.get(String(writeId))
    if (run && typeof text === 'string' && (offset === 0 || offset === run.text.length)) {
      run.text = offset === 0 ? text : run.text + text
      run.onText(run.text)
    }
    return undefined
  }

  #whole(event: unknown): unknown {
    const { agentChunk: id, offset, text, end } = fieldsOf(event)
    if (typeof id !== 'string') return event
    const before = this.#partial.get(id) ?? ''
    this.#partial.delete(id)
    if (typeof text !== 'string' || offset !== before.length) return undefined
    const joined = before + text
    if (joined.length > MOST_UNITS) return undefined
    if (end) return JSON.parse(joined)
    const [oldest] = this.#partial.keys()
    if (oldest !== undefined && this.#partial.size >= MOST_PARTIAL) this.#partial.delete(oldest)
    this.#partial.set(id, joined)
    return undefined
  }
}
