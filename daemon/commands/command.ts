/** What every command of the service's command line is given, and what it gives back. */

import { Refusal } from '@zarvo/basics/refusal'
import type { Context } from '../base/context.ts'
import { answer } from '../base/refusal.ts'

export interface Invocation {
  context: Context
  /** The words after the command's name. */
  words: readonly string[]
  /** Reads standard input to its end, as UTF-8. */
  input(): Promise<string>
  /** Standard input as it comes in. */
  pieces(): AsyncIterable<Uint8Array>
  /** Resolves when the person or the system asks the command to end. */
  interrupted(): Promise<void>
  /** Writes to standard output. */
  print(text: string): void
}

/** Resolves with the exit status. A refusal that it throws is told on standard error, as status 1. */
export type Command = (invocation: Invocation) => Promise<number>

/** A command that reads one JSON request and answers in the result envelope. */
export function resultCommand(respond: (request: unknown, context: Context) => unknown): Command {
  return async ({ context, input, print }) => {
    const text = await input()
    const result = await answer(() => respond(parseJson(text), context), context.system.log)
    print(JSON.stringify(result))
    return result.ok ? 0 : 2
  }
}

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw new Refusal('The request could not be read.')
  }
}
