/**
 * Tells pages what happens, each on an answer that stays open: everything that was saved or moved by
 * any process, and what the host says of opened folders and of agents. A page that connects hears
 * first that all it knows may be old.
 */

import { once } from 'node:events'
import type { ServerResponse } from 'node:http'
import type { WorkspaceHostClient } from '@zarvo/service-client/workspace-host-client'
import type { Context } from '../base/context.ts'
import { followAnnouncements } from '../commands/announcements.ts'
import { openRegistry } from '../registry/index.ts'

export interface PageStreams {
  open(page: string, response: ServerResponse): void
  /** The page changed the plugin storage, of which only the others have to hear. */
  changedPlugins(page: string): void
  /** Tells pages that the bridge ends, and waits until they have heard it. */
  end(): Promise<void>
}

/** Keeps systems between the two from closing a silent stream, in milliseconds. */
const SIGN_OF_LIFE = 20_000

/** A page that leaves more than this unread is asleep; it reads everything anew when it wakes. */
const MOST_UNREAD = 8 * 1024 * 1024

/**
 * Browsers open six connections to one address, for all pages together. Where every page kept one, the
 * sixth would take the last, and no call of any page would get through.
 */
const MOST_STREAMS = 4

/** The last line of a stream, which browsers' own ends of one are not. */
const LAST_WORD = 'ended'

/** How long a page has to take what is said last, in milliseconds. Browsers let some pages sleep. */
const FAREWELL = 1000

/** Waits until the answer has been taken, though not for long. */
export async function closed(response: ServerResponse): Promise<void> {
  const late = setTimeout(() => response.destroy(), FAREWELL)
  await once(response, 'close')
  clearTimeout(late)
}

export function openPageStreams(context: Context, host: WorkspaceHostClient): PageStreams {
  /**
   * By stream, whose it is and how often that page changed the plugin storage since the stream last
   * looked. A page that connects anew may have its last stream open for a moment longer.
   */
  const streams = new Set<{ page: string; ownChanges: number; response: ServerResponse }>()

  return {
    open(page, response) {
      response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' })
      const tell = (channel: string) => (event: unknown) => {
        response.write(`data:${JSON.stringify({ channel, event })}\n`)
        if (response.writableLength > MOST_UNREAD) response.destroy()
      }
      const execution = tell('execution')
      const plugins = tell('clientPlugins')
      const registryChanged = () => {
        execution({ type: 'sessions', revision: context.use(openRegistry).read().revision })
      }

      plugins({ type: 'changed' })
      const stream = { page, ownChanges: 0, response }
      const ends = [
        followAnnouncements(context, execution, {
          sessions: registryChanged,
          'sessions-elsewhere': registryChanged,
          plugins(times) {
            if (times > stream.ownChanges) plugins({ type: 'changed' })
            stream.ownChanges = 0
          },
        }),
        host.onFilesChanged(tell('files')),
        host.onAgentActivity(tell('agentActivity')),
      ]
      streams.add(stream)
      const [oldest] = streams
      // That page connects again when somebody looks at it, or after a while.
      if (oldest && streams.size > MOST_STREAMS) {
        streams.delete(oldest)
        oldest.response.destroy()
      }
      const alive = setInterval(() => response.write(':\n'), SIGN_OF_LIFE)
      response.on('close', () => {
        clearInterval(alive)
        streams.delete(stream)
        for (const end of ends) end()
      })
    },

    changedPlugins(page) {
      for (const stream of streams) if (stream.page === page) stream.ownChanges += 1
    },

    async end() {
      const left = [...streams].map(({ response }) => {
        // A page that has heard it breaks off the connection.
        response.write(`${LAST_WORD}\n`)
        return closed(response)
      })
      await Promise.all(left)
    },
  }
}
