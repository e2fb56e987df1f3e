/**
 * Web links: items that point at something online. One written form of an address is stored and
 * compared everywhere; the preview beside it is what the cloud read for that address while signed
 * out, never a page's contents or anybody's sign-in.
 */

import type { TitleMention } from './title-mentions.ts'

/** What the cloud read for an address. It counts only while the link still has that address. */
export interface WebLinkPreview {
  url: string
  title?: string
  description?: string
  provider?: string
  /** Pictures as data URLs. */
  icon?: string
  thumbnail?: string
  readAt: string
}

export const WEB_LINK_COMMAND_TYPES = [
  'create-web-link',
  'set-web-link',
  'set-web-link-preview',
] as const

export type WebLinkCommand =
  | {
      type: 'create-web-link'
      id: string
      parentId: string
      title: string
      titleMentions?: TitleMention[]
      url: string
      /** The person chose the name: previews and new addresses leave it alone. */
      named?: true
      preview?: WebLinkPreview
    }
  | { type: 'set-web-link'; id: string; url: string }
  | { type: 'set-web-link-preview'; id: string; preview: WebLinkPreview }
