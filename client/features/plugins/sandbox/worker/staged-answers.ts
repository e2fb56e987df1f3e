/** Answers that are too large for one message: the first names a transfer, whose pieces follow. */
import { fieldsOf, onlyKeys } from '@zarvo/basics/json'

const MOST_UNITS = 3 * 1024 * 1024
/** After so many pieces the window gets a second for others. */
const PIECES_IN_A_ROW = 20

type Ask = (method: string, args: unknown[]) => Promise<unknown>

export async function wholeAnswer(answer: unknown, rest: string, ask: Ask): Promise<unknown> {
  const { transfer } = fieldsOf(answer)
  if (typeof transfer !== 'string' || !onlyKeys(fieldsOf(answer), ['transfer'])) return answer
  let text = ''
  let offset: unknown = 0
  for (let pieces = 1; offset !== null; pieces++) {
    const { chunk, next } = fieldsOf(await ask(rest, [transfer, offset]))
    text += String(chunk)
    offset = next
    if (text.length > MOST_UNITS) throw new Error('The response is too large.')
    if (pieces % PIECES_IN_A_ROW === 0) await new Promise((resolve) => setTimeout(resolve, 1000))
  }
  return JSON.parse(text)
}
