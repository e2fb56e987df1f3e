/** Web links among notes and files. */

import { cutText } from '@zarvo/basics/text'
import { webLinkAddress, webLinkTitle } from '@zarvo/contracts/daemon'
import type { WebLinkPreviews } from '../../web-links/index.ts'
import { type NavigationState, newContentId } from '../state.ts'
import type { ContentReading, ContentWriting, WebLinkChanges } from '../surface.ts'

export interface WebLinkParts {
  apply: ContentWriting['apply']
  select: ContentReading['select']
  previews: Pick<WebLinkPreviews, 'request'>
}

/**
 * Both changes put the address through `addressOf` before any command goes out, and request a
 * preview only once the link is saved.
 */
export function createWebLinkChanges(
  { store, messages, error }: NavigationState,
  { apply, select, previews }: WebLinkParts,
): Omit<WebLinkChanges, 'setWebLinkPreview'> {
  return {
    async createWebLink(address, container = store.parent, options = {}) {
      const url = addressOf(address)
      if (!container || url === undefined) return undefined
      const id = newContentId()
      const given = (options.title ?? '').replace(/\s+/g, ' ').trim()
      // White space is folded and the title cut to 240; if nothing is left, the title is made from
      // the address.
      const title = cutText(given, 240) || webLinkTitle(url)
      const command = { type: 'create-web-link', id, parentId: container.id, title, url } as const
      if (!(await apply([command]))) return undefined
      previews.request(id)
      const link = store.resource(id)
      // Only an explicit false keeps the link from opening; leaving the option out opens it.
      if (link && options.select !== false) void select(link)
      return id
    },

    async setWebLink({ id, url: present }, address) {
      const url = addressOf(address)
      if (url === undefined) {
        error.value = messages().navigation.webLinkInvalid
        return false
      }
      // The same address counts as success, but sends no command and requests no new preview. The
      // comparison uses the stored form, so another spelling of it can match too.
      if (url === present) return true
      const isSaved = await apply([{ type: 'set-web-link', id, url }])
      if (isSaved) previews.request(id)
      return isSaved
    },

    requestWebLinkPreview: previews.request,
  }
}

/** An address as links store it; nothing for what is no web address. */
function addressOf(value: string): string | undefined {
  // Turns the throw for an unusable address into undefined, which both callers test for.
  try {
    return webLinkAddress(value)
  } catch {
    return undefined
  }
}
