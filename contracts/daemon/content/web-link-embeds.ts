/**
 * The official player or preview of a web link, for the few providers that offer one inside a
 * frame. No credentials travel with an embed: the frame shows what the person's own sign-in there
 * allows.
 */

import { cutText } from '@zarvo/basics/text'
import { EMBED_HOSTS } from '../provider-hosts.ts'

export interface WebLinkEmbed {
  kind: 'video' | 'design' | 'document'
  /** The provider's name, as shown. */
  provider: string
  /** The address to load in a frame. */
  src: string
}

interface LinkParts {
  host: string
  /** The path's non-empty segments, still percent-encoded. */
  segments: string[]
  path: string
  query: URLSearchParams
}

type EmbedReader = (link: LinkParts) => WebLinkEmbed | undefined

/** Whether a text can be a provider's key of a file or playlist. */
function isKey(value: string | null | undefined): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9_-]{6,128}$/.test(value)
}

function address(host: string, path: string, query?: URLSearchParams): string {
  return `https://${host}/${path}${query?.size ? `?${query}` : ''}`
}

/** Seconds from texts such as "90", "90s" and "1h2m3s"; nothing when there is no usable time. */
function startTime(value: string | null): string | undefined {
  const match = value ? /^(?:(\d+)h)?(?:(\d+)m)?(?:(\d+)s?)?$/.exec(value) : null
  if (!match) return undefined
  const [hours = 0, minutes = 0, seconds = 0] = match.slice(1).map((part) => Number(part ?? 0))
  const total = hours * 3600 + minutes * 60 + seconds
  return total > 0 && total < 10_000_000 ? String(total) : undefined
}

const YOUTUBE_VIDEO_PATHS = ['embed', 'shorts', 'live', 'v']

function youtubeVideo({ host, segments: [first, second], path, query }: LinkParts) {
  let id: string | null | undefined
  if (host === EMBED_HOSTS.youtubeShort) id = first
  else if (path === '/watch') id = query.get('v')
  else if (first !== undefined && YOUTUBE_VIDEO_PATHS.includes(first)) id = second
  return id && /^[A-Za-z0-9_-]{11}$/.test(id) ? id : undefined
}

/** A video, from its start time on, or else the playlist alone. */
function youtube(link: LinkParts): WebLinkEmbed | undefined {
  const id = youtubeVideo(link)
  const start = id && startTime(link.query.get('t') ?? link.query.get('start'))
  const list = link.query.get('list')
  if (!id && !isKey(list)) return undefined
  const settings = new URLSearchParams()
  if (start) settings.set('start', start)
  if (isKey(list)) settings.set('list', list)
  const src = address(`www.${EMBED_HOSTS.youtubePrivate}`, `embed/${id ?? 'videoseries'}`, settings)
  return { kind: 'video', provider: 'YouTube', src }
}

function isVimeoHash(value: string | null | undefined): value is string {
  return typeof value === 'string' && /^[0-9a-f]{6,20}$/.test(value)
}

function vimeo({ segments, query }: LinkParts): WebLinkEmbed | undefined {
  const at = segments.findIndex((segment) => /^\d{3,12}$/.test(segment))
  if (at < 0) return undefined
  const settings = new URLSearchParams()
  const hash = [segments[at + 1], query.get('h')].find(isVimeoHash)
  if (hash) settings.set('h', hash)
  const src = address(EMBED_HOSTS.vimeoPlayer, `video/${segments[at]}`, settings)
  return { kind: 'video', provider: 'Vimeo', src }
}

function loom({ segments: [first, id] }: LinkParts): WebLinkEmbed | undefined {
  if ((first !== 'share' && first !== 'embed') || !id || !/^[0-9a-f]{32}$/.test(id))
    return undefined
  return { kind: 'video', provider: 'Loom', src: address(`www.${EMBED_HOSTS.loom}`, `embed/${id}`) }
}

const FIGMA_KINDS = new Map([
  ['file', 'design'],
  ['design', 'design'],
  ['proto', 'proto'],
  ['board', 'board'],
  ['slides', 'slides'],
  ['deck', 'slides'],
])

/** A file's name as one path segment of bounded length; nothing when it cannot be read. */
function figmaName(segment: string | undefined): string {
  if (segment === undefined) return ''
  try {
    return `/${encodeURIComponent(cutText(decodeURIComponent(segment), 200))}`
  } catch {
    return ''
  }
}

function figma({ segments: [first, key, name], query }: LinkParts): WebLinkEmbed | undefined {
  const kind = FIGMA_KINDS.get(first ?? '')
  if (!kind || !isKey(key)) return undefined
  const settings = new URLSearchParams(query)
  settings.set('embed-host', 'zarvo')
  const src = address(EMBED_HOSTS.figmaEmbed, `${kind}/${key}${figmaName(name)}`, settings)
  return { kind: 'design', provider: 'Figma', src }
}

const GOOGLE_DOCUMENTS = new Map([
  ['document', 'Google Docs'],
  ['spreadsheets', 'Google Sheets'],
  ['presentation', 'Google Slides'],
])

function googleDocs({ segments: [kind = '', ...rest] }: LinkParts): WebLinkEmbed | undefined {
  const provider = GOOGLE_DOCUMENTS.get(kind)
  // A link may name which of the person's accounts opens it: u, the account's number, d, the id.
  const [marker, id] = rest[0] === 'u' && /^\d+$/.test(rest[1] ?? '') ? rest.slice(2) : rest
  if (!provider || marker !== 'd' || !isKey(id)) return undefined
  const src = address(EMBED_HOSTS.googleDocs, `${kind}/d/${id}/preview`)
  return { kind: 'document', provider, src }
}

function googleDrive({ segments, path, query }: LinkParts): WebLinkEmbed | undefined {
  const [first, second, third] = segments
  const id = path === '/open' ? query.get('id') : first === 'file' && second === 'd' ? third : null
  if (!isKey(id)) return undefined
  const src = address(EMBED_HOSTS.googleDrive, `file/d/${id}/preview`)
  return { kind: 'document', provider: 'Google Drive', src }
}

const READERS = new Map<string, EmbedReader>([
  [EMBED_HOSTS.youtube, youtube],
  [EMBED_HOSTS.youtubeMusic, youtube],
  [EMBED_HOSTS.youtubeShort, youtube],
  [EMBED_HOSTS.youtubePrivate, youtube],
  [EMBED_HOSTS.vimeo, vimeo],
  [EMBED_HOSTS.vimeoPlayer, vimeo],
  [EMBED_HOSTS.loom, loom],
  [EMBED_HOSTS.figma, figma],
  [EMBED_HOSTS.googleDocs, googleDocs],
  [EMBED_HOSTS.googleDrive, googleDrive],
])

/** What a link's card can show inside a frame; nothing for every other address. */
export function webLinkEmbed(link: string): WebLinkEmbed | undefined {
  if (!URL.canParse(link)) return undefined
  const url = new URL(link)
  if (url.protocol !== 'http:' && url.protocol !== 'https:') return undefined
  const host = url.hostname.toLowerCase().replace(/^(?:www|m)\./, '')
  return READERS.get(host)?.({
    host,
    segments: url.pathname.split('/').filter(Boolean),
    path: url.pathname,
    query: url.searchParams,
  })
}
