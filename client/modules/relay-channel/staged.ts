import { fieldsOf } from '@zarvo/basics/json'
import type { RelayConnection } from './relay-connection.ts'

/** The answer itself, which the environment keeps for reading in parts when it fits no frame. */
export async function readStaged(
  connection: Pick<RelayConnection, 'request'>,
  method: string,
  answer: unknown,
): Promise<unknown> {
  const { transfer } = fieldsOf(answer)
  if (typeof transfer !== 'string') return answer
  let text = ''
  for (let offset: unknown = 0; offset !== null;) {
    const part = fieldsOf(await connection.request(method, { transfer, offset }))
    text += String(part.chunk)
    // A part that names no next place would have it read without end.
    offset = typeof part.next === 'number' && part.next > Number(offset) ? part.next : null
  }
  return JSON.parse(text)
}
