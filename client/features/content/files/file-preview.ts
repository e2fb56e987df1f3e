import {
  contentFileMedia,
  decodeContentText,
  type FileMedium,
} from '@zarvo/contracts/daemon/code-intelligence'

/** What a file shows as: media, text to edit, or something that can only be downloaded. */
export type ContentFilePreview =
  | FileMedium
  | { kind: 'text'; code: string }
  | { kind: 'binary'; mediaType: string }

/** Text keeps its byte order mark, so that saving it writes the same bytes. */
export function contentFilePreview(
  name: string,
  mediaType: string,
  bytes: Uint8Array,
): ContentFilePreview {
  const medium = contentFileMedia(name, mediaType)
  if (medium) return medium
  const code = decodeContentText(bytes, true)
  return code === undefined ? { kind: 'binary', mediaType } : { kind: 'text', code }
}
