/** Web links: an address, a name, and what the cloud read there. */

import type { WebLinkResource } from '@zarvo/content-domain/resources'
import { retitle, storedTitle } from '@zarvo/contracts/daemon/content/title-mentions'
import {
  previewTitle,
  type WebLinkCommand,
  webLinkTitle,
} from '@zarvo/contracts/daemon/content/web-links'
import type { CommandHandlers } from '../apply/transaction.ts'
import { placeIn } from './places.ts'

export const webLinkCommands: CommandHandlers<WebLinkCommand['type']> = {
  'create-web-link'(transaction, { id, parentId, title, titleMentions, url, named, preview }) {
    transaction.create<'web-link'>({
      id,
      kind: 'web-link',
      ...placeIn(transaction, parentId, 'web-link'),
      ...storedTitle(title, titleMentions),
      url,
      ...(named && { named }),
      ...(preview && { preview }),
    })
  },

  'set-web-link'(transaction, { id, url }) {
    const link = transaction.edit(id, 'web-link')
    link.url = url
    delete link.preview
    if (!link.named) nameAfterContent(link, webLinkTitle(url))
  },

  'set-web-link-preview'(transaction, { id, preview }) {
    const link = transaction.edit(id, 'web-link')
    // The link was sent elsewhere while the cloud was reading.
    if (link.url !== preview.url) return
    link.preview = preview
    const title = previewTitle(link, preview)
    if (title !== undefined) nameAfterContent(link, title)
  },
}

/** A name that nobody chose mentions nobody. */
function nameAfterContent(link: WebLinkResource, title: string): void {
  retitle(link, title, [])
}
