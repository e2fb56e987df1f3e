/** The process of one open folder; its command line names the folder's path. */

import { answerParent, tellParent } from '../base/child.ts'
import { type FolderQuestion, type FolderWork, openFolder } from '../folder-worker/index.ts'
import { systemOfProcess } from './system.ts'

const system = systemOfProcess()
const root = process.argv[2] ?? ''
let folder: FolderWork | undefined

answerParent({
  respond(question) {
    folder ??= openFolder(system, root, tellParent)
    return folder.answer(question as FolderQuestion)
  },
  finish: () => folder?.close(),
  log: system.log,
})
