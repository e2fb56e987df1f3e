/** Ends the running host, and with it every terminal and agent on this computer. */

import { openLife } from '../life/index.ts'
import type { Command } from './command.ts'

export const stop: Command = async ({ ground }) => {
  await ground.use(openLife).end()
  return 0
}
