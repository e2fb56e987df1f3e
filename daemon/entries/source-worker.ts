/** The process of one open folder; its command line names the folder's path. */

import { answerParent, tellParent } from '../base/child.ts'
import { type FolderQuestion, type FolderWork, openFolder } from '../folder-worker/index.ts'
import { systemOfProcess } from './system.ts'

const system = systemOfProcess()
const root = process.argv[2] ?? ''
let folder: FolderWork | undefined

process.on('uncaughtException', (failure) => {
  system.log.fault(failure)
  process.exit(1)
})

answerParent((question) => {
  folder ??= openFolder(system, root, tellParent)
  return folder.answer(question as FolderQuestion)
}, system.log)

// Nobody is left to ask anything, but what was asked for is still finished.
process.on('disconnect', () => {
  void Promise.resolve(folder?.close()).finally(() => process.exit())
})
