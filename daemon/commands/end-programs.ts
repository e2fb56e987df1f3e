/** Ends the programs that a process of the service left running when it was killed. */

import { endLeft } from '../launch/index.ts'
import type { Command } from './command.ts'

export const endPrograms: Command = async ({ words: [notes = ''] }) => {
  await endLeft(notes)
  return 0
}
