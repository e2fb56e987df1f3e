/** Shows what plugins tell people, however many do so at once. */
import type { PluginServices } from '@zarvo/features/plugins'

/** What plugins tell people stays until they dismiss it, so the oldest has to make room. */
const MOST_NOTICES = 20
/** What comes within so many milliseconds is shown at once. */
const NOTICES_PAUSE = 250

export function groupedNotices(
  show: (message: string) => number,
  dismiss: (id: number) => void,
): PluginServices['notify'] {
  let waiting: string[] = []
  let shown: number[] = []
  return (message) => {
    if (waiting.length === 0) {
      setTimeout(() => {
        const ids = [...new Set([...shown, ...waiting.map(show)])]
        shown = ids.slice(-MOST_NOTICES)
        ids.slice(0, -MOST_NOTICES).forEach(dismiss)
        waiting = []
      }, NOTICES_PAUSE)
    }
    waiting = [...waiting, message].slice(-MOST_NOTICES)
  }
}
