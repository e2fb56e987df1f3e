/** Prints a line for everything that windows should hear of, until standard input closes. */

import type { Command } from './command.ts'
import { followAnnouncements } from './announcements.ts'

export const executionWatch: Command = async ({ context, input, print }) => {
  const stop = followAnnouncements(context, (announcement) =>
    print(`${JSON.stringify(announcement)}\n`),
  )
  await input()
  stop()
  return 0
}
