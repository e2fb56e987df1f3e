/** The process that looks at folders which are not open. */

import { answerParent } from '../base/child.ts'
import { type FileQuestion, openFileChannel } from '../file-channel/index.ts'
import { systemOfProcess } from './system.ts'

const system = systemOfProcess()
const channel = openFileChannel(system)

answerParent({
  respond: (question) => channel.answer(question as FileQuestion),
  finish: channel.close,
  log: system.log,
})
