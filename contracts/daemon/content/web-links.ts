/**
 * Web links: items that point at something online. One written form of an address is stored and
 * compared everywhere; the preview beside it is what the cloud read for that address while signed
 * out, never a page's contents or anybody's sign-in.
 */

import { cutText, isText } from '@zarvo/basics/text'
import { instant } from '@zarvo/basics/time'
import { isOneOf } from '@zarvo/basics/values'
import { commandTest, recordCheck } from './family-checks.ts'
import {
  checkFields,
  type CommandChecks,
  type FieldCheck,
  type FieldChecks,
  optional,
} from './field-checks.ts'
import { contentId } from './identity.ts'
import { type TitleMention, titleMentionsField } from './title-mentions.ts'

/** Lengths in UTF-16 units, and the decoded sizes that a preview's pictures may have. */
export const WEB_LINK_LIMITS = {
  address: 2048,
  title: 300,
  description: 1000,
  provider: 80,
  iconBytes: 16_384,
  thumbnailBytes: 49_152,
} as const

/** The one form of picture that a preview carries: an image tag draws it without running it. */
export const PREVIEW_IMAGE =
  /^data:image\/(?:png|x-icon|vnd\.microsoft\.icon|svg\+xml|jpeg|gif|webp);base64,[A-Za-z0-9+/]+={0,2}$/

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

const record = recordCheck('Unsupported or missing web link fields.')

const NOT_AN_ADDRESS = 'A web link needs an http or https address.'
const ADDRESS_LENGTH = 'A web link address has 1–2048 characters.'

function parsedAddress(value: string): URL | undefined {
  return URL.canParse(value) ? new URL(value) : undefined
}

/** The one written form of an address, which every side stores and compares. */
export function webLinkAddress(value: unknown): string {
  if (typeof value !== 'string') throw new Error(NOT_AN_ADDRESS)
  const typed = value.trim()
  if (!isText(typed, WEB_LINK_LIMITS.address, true)) throw new Error(ADDRESS_LENGTH)
  const url = parsedAddress(/^[a-z][a-z0-9+.-]*:/i.test(typed) ? typed : `https://${typed}`)
  if (!url || !/^https?:$/.test(url.protocol) || url.hostname === '') {
    throw new Error(NOT_AN_ADDRESS)
  }
  if (url.username !== '' || url.password !== '') {
    throw new Error('A web link address cannot carry a user name or password.')
  }
  // Percent-encoding may have made the address longer.
  if (url.href.length > WEB_LINK_LIMITS.address) throw new Error(ADDRESS_LENGTH)
  return url.href
}

/** Whether pasted text is one web address and nothing else. */
export function isWebAddress(text: string): boolean {
  if (!/^https?:\/\/\S+$/i.test(text.trim())) return false
  try {
    webLinkAddress(text)
    return true
  } catch {
    return false
  }
}

/** The host of an address as people read it; text that is no address stays as it is. */
export function webLinkHost(address: string): string {
  return parsedAddress(address)?.hostname.replace(/^www\./, '') ?? address
}

function readablePath(url: URL): string {
  const path = url.pathname.replace(/\/$/, '')
  try {
    return decodeURIComponent(path).replaceAll('\0', '')
  } catch {
    return path
  }
}

/** What a link is called until a preview names it, or when its page has no title. */
export function webLinkTitle(address: string): string {
  const url = parsedAddress(address)
  if (!url) return cutText(address, 240)
  const title = webLinkHost(address) + readablePath(url)
  return title.length > 80 ? `${cutText(title, 79)}…` : title
}

/** A link's preview, unless it was read for an address that the link no longer has. */
export function currentWebLinkPreview(link: {
  url: string
  preview?: WebLinkPreview
}): WebLinkPreview | undefined {
  return link.preview?.url === link.url ? link.preview : undefined
}

/** The title that a preview gives a link whose name the person did not choose. */
export function previewTitle(
  link: { url: string; named?: boolean },
  preview: WebLinkPreview,
): string | undefined {
  if (link.named || preview.url !== link.url) return undefined
  const title = (preview.title ?? '').replace(/\s+/g, ' ').trim()
  return cutText(title, 240) || undefined
}

/** How long a data URL of so many bytes can be, its head included. */
function imageLength(bytes: number): number {
  return Math.ceil((bytes * 4) / 3) + 64
}

/** An optional field of a preview, with the sentence that refuses it. */
function previewField(isSound: (value: unknown) => boolean, sentence: string): FieldCheck {
  return optional((value) => {
    if (!isSound(value)) throw new Error(sentence)
  })
}

function previewText(limit: number, sentence: string): FieldCheck {
  return previewField((value) => isText(value, limit), sentence)
}

function previewImage(bytes: number, sentence: string): FieldCheck {
  return previewField(
    (value) => isText(value, imageLength(bytes)) && PREVIEW_IMAGE.test(value),
    sentence,
  )
}

const PREVIEW: FieldChecks<WebLinkPreview> = {
  url: (url) => {
    if (webLinkAddress(url) !== url) {
      throw new Error('A preview names the address it was read for.')
    }
  },
  title: previewText(
    WEB_LINK_LIMITS.title,
    "A web link's preview title has at most 300 characters.",
  ),
  description: previewText(
    WEB_LINK_LIMITS.description,
    "A web link's description has at most 1000 characters.",
  ),
  provider: previewText(
    WEB_LINK_LIMITS.provider,
    "A web link's provider has at most 80 characters.",
  ),
  icon: previewImage(
    WEB_LINK_LIMITS.iconBytes,
    "A web link's icon is an image data URL of at most 16 KiB.",
  ),
  thumbnail: previewImage(
    WEB_LINK_LIMITS.thumbnailBytes,
    "A web link's thumbnail is an image data URL of at most 48 KiB.",
  ),
  readAt: (readAt) => {
    if (!Number.isFinite(instant(readAt))) throw new Error('A preview says when it was read.')
  },
}

export function validateWebLinkPreview(value: unknown): WebLinkPreview {
  checkFields(value, [], PREVIEW, record)
  return value as WebLinkPreview
}

export const isWebLinkCommand = commandTest(WEB_LINK_COMMAND_TYPES)

function writtenAddress(value: unknown): void {
  if (webLinkAddress(value) !== value) {
    throw new Error('Send the address as webLinkAddress writes it.')
  }
}

const COMMANDS: CommandChecks<WebLinkCommand> = {
  'create-web-link': {
    parentId: contentId,
    title: (title) => {
      if (!isText(title, 240, true)) throw new Error('A web link name needs 1–240 characters.')
    },
    titleMentions: titleMentionsField,
    url: writtenAddress,
    named: optional((named) => {
      if (named !== true) throw new Error('A named web link says named: true.')
    }),
    preview: optional(validateWebLinkPreview),
  },
  'set-web-link': { url: writtenAddress },
  'set-web-link-preview': { preview: validateWebLinkPreview },
}

export function parseWebLinkCommand(value: unknown): WebLinkCommand {
  const keys = ['type', 'id', ...Object.keys(COMMANDS['create-web-link'])]
  const { type, id } = record(value, keys, ['type', 'id'])
  contentId(id)
  if (!isOneOf(WEB_LINK_COMMAND_TYPES, type)) throw new Error('Unsupported web link command.')
  checkFields(value, ['type', 'id'], COMMANDS[type], record)
  return value as WebLinkCommand
}
