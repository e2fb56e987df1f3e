/** What the window's start waits for before it shows: tasks that are tracked until the App stands. */
import { createGate, reveal, status, type StartupGate } from '@zarvo/modules/startup'
import { useMessages } from '@zarvo/ui/messages'
import { nextTick } from 'vue'
import { shellMessages } from '../messages.ts'

/** However long a part of the start takes, the window shows after so many milliseconds. */
const DEADLINE = 15_000

export interface Start {
  /** The label shows on the boot screen while this is the oldest task that still runs. */
  track: StartupGate['track']
  /** Shows the window once what was tracked has ended. Nothing can be tracked afterwards. */
  finish(): Promise<void>
  /** Resolves when the window shows, for what may begin behind it. */
  shown: Promise<void>
}

export function createStart(): Start {
  const texts = useMessages(shellMessages)
  const gate = createGate({
    deadline: DEADLINE,
    changed: (label) => status(label ?? texts.value.starting),
  })
  let show = () => {}
  const shown = new Promise<void>((resolve) => (show = resolve))
  return {
    track: gate.track,
    shown,
    async finish() {
      await gate.settled()
      await nextTick()
      await reveal()
      show()
    },
  }
}
