/** Files on their way into Notes & Files: whole, as base64, with their media type. */

import { cutText } from '@zarvo/basics/text'
import type { FileUpload } from '@zarvo/contracts/daemon/content/canvas'
import { MAX_CONTENT_FILE_BYTES } from '@zarvo/contracts/daemon'
import { bytesBase64 } from '@zarvo/modules/file-data'
import type { LocaleInput } from '@zarvo/ui/messages'
import { contentMessages } from '../messages/index.ts'

const TEXT_MEDIA_TYPES = new Map([
  ['md', 'text/markdown'],
  ['markdown', 'text/markdown'],
  ['csv', 'text/csv'],
  ['html', 'text/html'],
  ['htm', 'text/html'],
  ['css', 'text/css'],
  ['js', 'text/javascript'],
  ['mjs', 'text/javascript'],
  ['json', 'application/json'],
  ['xml', 'application/xml'],
  ['yaml', 'application/yaml'],
  ['yml', 'application/yaml'],
])

/** The media type of a new, empty text file. */
export function contentTextMediaType(name: string): string {
  const extension = name.trim().split('.').at(-1) ?? ''
  return TEXT_MEDIA_TYPES.get(extension.toLowerCase()) ?? 'text/plain'
}

export function contentTextUpload(
  text: string,
  mediaType: string,
  locale: LocaleInput,
): FileUpload {
  const bytes = new TextEncoder().encode(text)
  if (bytes.length > MAX_CONTENT_FILE_BYTES) throw tooLarge(locale)
  return { base64: bytesBase64(bytes), mediaType }
}

/** The longest title that a store takes. */
export const MAX_TITLE = 240

/** What a file is called here. Disks allow longer names; its ending stays. */
export function fileTitle({ name }: Pick<File, 'name'>): string {
  const point = name.lastIndexOf('.')
  const end = point > 0 ? point : name.length
  const room = Math.max(0, MAX_TITLE - (name.length - end))
  return cutText(cutText(name.slice(0, end), room) + name.slice(end), MAX_TITLE)
}

/** Reads a chosen file. One that is too large is refused unread. */
export async function contentUpload(file: File, locale: LocaleInput): Promise<FileUpload> {
  if (file.size > MAX_CONTENT_FILE_BYTES) throw tooLarge(locale)
  const address = await new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error))
    reader.addEventListener('abort', () =>
      reject(new Error(contentMessages(locale).files.interrupted)),
    )
    reader.readAsDataURL(file)
  })
  const [, base64 = ''] = address.split(',', 2)
  return { base64, mediaType: mediaTypeOf(file) }
}

/** The store takes a bare type: browsers may say more, such as a text's encoding. */
function mediaTypeOf({ name, type }: File): string {
  const [given] = type.split(';', 1)
  if (given) return given.trim().toLowerCase()
  if (/\.csv$/i.test(name)) return 'text/csv'
  return /\.pdf$/i.test(name) ? 'application/pdf' : 'application/octet-stream'
}

function tooLarge(locale: LocaleInput): Error {
  return new Error(contentMessages(locale).files.tooLarge)
}
