/** The process that looks at folders which are not open. */

import { answerParent } from '../base/child.ts'
import { type FileQuestion, openFileChannel, type RefusedFile } from '../file-channel/index.ts'
import { FileRefusal } from '../files/index.ts'
import { systemOfProcess } from './system.ts'

const system = systemOfProcess()
const channel = openFileChannel(system)

answerParent({
  respond: (question) =>
    channel.answer(question as FileQuestion).catch((failure: unknown): RefusedFile => {
      // Other devices want the cause, and only the sentence of a failure crosses over.
      if (failure instanceof FileRefusal) return { refused: failure.code }
      throw failure
    }),
  finish: channel.close,
  log: system.log,
})
