/**
 * The service's command line: `daemon-cli COMMAND`. Most commands answer one request and end, so this
 * file loads only what the command needs.
 */

import { Refusal } from '@zarvo/basics/refusal'
import { Context } from '../base/context.ts'
import { Fault, forPerson } from '../base/refusal.ts'
import type { Command } from '../commands/command.ts'
import { systemOfProcess } from './system.ts'

// Clients show what stands on standard error to the person; the runtime's own advice is not for them.
process.removeAllListeners('warning')

// Whoever reads the output may leave before its end, which is no reason to break off the work.
process.stdout.on('error', (failure: NodeJS.ErrnoException) => {
  if (failure.code !== 'EPIPE') throw failure
})

const commands = new Map<string, () => Promise<Command>>([
  ['content', async () => (await import('../commands/content.ts')).content],
  ['client-plugins', async () => (await import('../commands/client-plugins.ts')).clientPlugins],
  ['execution', async () => (await import('../commands/execution.ts')).execution],
  ['requests', async () => (await import('../commands/requests.ts')).requests],
  ['attach', async () => (await import('../commands/attach.ts')).attach],
  ['stop', async () => (await import('../commands/stop.ts')).stop],
  ['web', async () => (await import('../web/index.ts')).web],
  ['end-programs', async () => (await import('../commands/end-programs.ts')).endPrograms],
  ['execution-watch', async () => (await import('../commands/execution-watch.ts')).executionWatch],
])

async function run([name = '', ...words]: string[]): Promise<number> {
  const load = commands.get(name)
  if (!load) throw new Refusal(`Choose a command: ${[...commands.keys()].join(', ')}.`)
  const system = systemOfProcess()
  const context = new Context(system)
  try {
    const command = await load()
    return await command({
      context,
      words,
      input: readInput,
      pieces: () => process.stdin,
      interrupted,
      print: (text) => void process.stdout.write(text),
    })
  } catch (failure) {
    throw forPerson(failure, system.log)
  } finally {
    context.close()
  }
}

let wasInterrupted = false

function interrupted(): Promise<void> {
  return new Promise((end) => {
    const stop = () => {
      wasInterrupted = true
      end()
    }
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, stop)
  })
}

async function readInput(): Promise<string> {
  const pieces: Buffer[] = []
  for await (const piece of process.stdin) pieces.push(piece)
  return Buffer.concat(pieces).toString('utf8')
}

// Only the status is set: exiting by force could cut off an answer that is still being written. After
// an interruption nobody waits for one, while a call to the host could go on for many minutes.
run(process.argv.slice(2)).then(
  (status) => {
    process.exitCode = status
    if (wasInterrupted) process.exit()
  },
  (failure) => {
    const { message } = failure instanceof Refusal ? failure : new Fault()
    process.stderr.write(`${message}\n`)
    process.exitCode = 1
  },
)
