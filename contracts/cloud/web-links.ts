/** Previews of public web addresses, which the cloud reads without any credentials. */

import type { WebLinkPreview } from '../daemon/content/web-links.ts'
import { type CloudController, cloudController } from './controller.ts'

export interface WebLinkMethods {
  /** Null when the address yields nothing public; fails when the cloud cannot tell now. */
  preview(argument: { url: string }): Promise<{ preview: WebLinkPreview | null }>
}

/** A page can take long to answer, so no transaction waits for it. */
export const WebLinksController: CloudController<WebLinkMethods> = cloudController<WebLinkMethods>(
  'Web links',
  'web-links',
  { preview: { transactional: false } },
)
