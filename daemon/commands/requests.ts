/**
 * Stands ready and runs the commands that answer pages, one after another, until standard input
 * closes: the start of a process takes longer than most requests. Each request is a line with the
 * command's name; its answer is a line with the command's status.
 */

import { Refusal } from '@zarvo/basics/refusal'
import type { ServiceCommandName } from '@zarvo/service-client/request-size'
import { forPerson } from '../base/refusal.ts'
import { buildOf } from '../host-process/index.ts'
import { clientPlugins } from './client-plugins.ts'
import type { Command, Invocation } from './command.ts'
import { content } from './content.ts'
import { execution } from './execution.ts'

const COMMANDS = new Map<string, Command>(
  Object.entries({
    content,
    execution,
    'client-plugins': clientPlugins,
  } satisfies Record<ServiceCommandName, Command>),
)

export const requests: Command = async (invocation) => {
  const { programs } = invocation.context.system
  const build = buildOf(programs)
  invocation.print('ready\n')
  const pieces: Uint8Array[] = []
  for await (const piece of invocation.pieces()) {
    pieces.push(piece)
    // The next request comes after this one's answer, so a line ends nowhere but at a piece's end.
    if (piece.at(-1) !== 0x0a) continue
    // Whoever asks turns to the new programs when this one ends without an answer.
    if (buildOf(programs) !== build) return 0
    const line = Buffer.concat(pieces.splice(0)).toString('utf8', 0)
    invocation.print(`${await answerTo(line, invocation)}\n`)
  }
  return 0
}

async function answerTo(line: string, invocation: Invocation): Promise<string> {
  const end = line.indexOf(' ')
  let output = ''
  try {
    const command = COMMANDS.get(line.slice(0, end))
    if (!command) throw new Refusal('The request could not be read.')
    const status = await command({
      ...invocation,
      input: async () => line.slice(end + 1),
      print: (text) => void (output += text),
    })
    return `${status} ${output}`
  } catch (failure) {
    const { message } = forPerson(failure, invocation.context.system.log)
    return `1 ${JSON.stringify(message)}`
  }
}
