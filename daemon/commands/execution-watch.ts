/** Prints a line for everything that windows should hear of, until standard input closes. */

import { followAnnouncements } from './announcements.ts'
import type { Command } from './command.ts'

export const executionWatch: Command = async ({ context, input, print }) => {
  const tell = (announcement: object) => print(`${JSON.stringify(announcement)}\n`)
  const stop = followAnnouncements(context, tell, {
    // How often, since the application knows of its own changes.
    plugins: (times) => tell({ type: 'plugins', times }),
  })
  await input()
  stop()
  return 0
}
