/** What stands for an item beside its name. */
import { currentWebLinkPreview } from '@zarvo/contracts/daemon'
import type { ContentIcon } from '@zarvo/contracts/daemon/content/icons'
import type { ContentResource, WebLinkResource } from '@zarvo/content-domain/resources'

type Mark = { image: { src: string } } | { name: string }

/** A site's own icon, once the cloud has read it for the present address. */
export function webLinkMark(link: Pick<WebLinkResource, 'url' | 'preview'>): Mark {
  const src = currentWebLinkPreview(link)?.icon
  return src ? { image: { src } } : { name: 'world' }
}

/** The icon that people chose for an item. An agent has none: it shows its look. */
export function ownIcon(
  resource: ContentResource | { kind: '' } | undefined,
): ContentIcon | undefined {
  if (resource?.kind === 'work') return resource.agent ? undefined : resource.icon
  return resource?.kind === 'folder' || resource?.kind === 'page' ? resource.icon : undefined
}
