/** Prints a line for everything that windows should hear of, until standard input closes. */

import { followAnnouncements } from './announcements.ts'
import type { Command } from './command.ts'

export const executionWatch: Command = async ({ context, input, print }) => {
  const stop = followAnnouncements(context, (announcement) =>
    print(`${JSON.stringify(announcement)}\n`),
  )
  await input()
  stop()
  return 0
}
