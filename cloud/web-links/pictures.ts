/** Pictures as previews carry them. What a picture is follows from its bytes, not from what its server says. */

const BEGINNINGS: [type: string, bytes: string, at?: number][] = [
  ['png', '\x89PNG\r\n\x1a\n'],
  ['jpeg', '\xff\xd8\xff'],
  ['gif', 'GIF8'],
  ['webp', 'WEBP', 8],
  ['x-icon', '\0\0\x01\0'],
]

const SVG = /^\s*(?:<\?xml[^>]*>\s*)?(?:<!--[^]*?-->\s*)*(?:<!doctype svg[^>]*>\s*)?<svg[\s>]/i

/** The picture as a `data:` address, or nothing for what no image tag could draw. */
export function pictureAddress(bytes: Buffer): string | undefined {
  const head = bytes.toString('latin1', 0, 1024)
  const known = BEGINNINGS.find(([, beginning, at = 0]) => head.startsWith(beginning, at))
  const type = known?.[0] ?? (SVG.test(head.replace(/^\xef\xbb\xbf/, '')) ? 'svg+xml' : undefined)
  return type && `data:image/${type};base64,${bytes.toString('base64')}`
}
