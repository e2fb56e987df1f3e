/** Ends the running host, and with it every terminal and agent on this computer. */

import { openHostProcess } from '../host-process/index.ts'
import type { Command } from './command.ts'

export const stop: Command = async ({ context }) => {
  await context.use(openHostProcess).end()
  return 0
}
