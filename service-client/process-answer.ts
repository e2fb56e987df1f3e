/** Reads what a process of the local service answers, within the time and the size that it has. */

import type { ChildProcessByStdio } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import type { ServiceCommandName } from './request-size.ts'

export type ServiceProcess = ChildProcessByStdio<Writable, Readable, Readable | null>

/** A command that did not answer in time, told apart from other failures by this class alone. */
export class AcknowledgementTimeout extends Error {
  constructor(command: ServiceCommandName) {
    super(`${command} acknowledgement timed out. Retry the retained operation.`)
  }
}

/** What one answer may take; `deadline` is a point on the clock of `performance.now`. */
export interface AnswerLimits {
  command: ServiceCommandName
  deadline: number
  bytes: number
}

/**
 * Resolves with all that the process writes, up to the piece that ends its answer or to its own end.
 * A process that breaks a limit is killed, since nothing can be asked of it any more.
 */
export function readAnswer(
  child: ServiceProcess,
  { command, deadline, bytes }: AnswerLimits,
  endsAnswer: (piece: Buffer) => boolean = () => false,
): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const pieces: Buffer[] = []
    let size = 0

    function stop() {
      clearTimeout(late)
      child.stdout.off('data', take)
      child.off('close', finish).off('error', abandon)
    }
    function finish() {
      stop()
      resolve(Buffer.concat(pieces))
    }
    function abandon(failure: Error) {
      stop()
      // One that was stopped by the system hears no gentler signal.
      child.kill('SIGKILL')
      reject(failure)
    }
    function take(piece: Buffer) {
      size += piece.length
      if (size > bytes) return abandon(new Error('Content response is too large.'))
      pieces.push(piece)
      if (endsAnswer(piece)) finish()
    }

    const late = setTimeout(
      () => abandon(new AcknowledgementTimeout(command)),
      deadline - performance.now(),
    )
    child.stdout.on('data', take)
    child.once('close', finish).once('error', abandon)
  })
}
