/**
 * How a file is treated, by one rule on every side: what its name marks as code is text, what its name
 * or type marks as media is shown as that, and of the rest the bytes decide. So a file that shows as
 * text can also be edited and searched as text.
 */

export type CodeLanguage =
  | 'css'
  | 'diff'
  | 'html'
  | 'javascript'
  | 'json'
  | 'jsonc'
  | 'jsx'
  | 'markdown'
  | 'scss'
  | 'svelte'
  | 'text'
  | 'tsx'
  | 'typescript'
  | 'vue'
  | 'yaml'

const LANGUAGES = new Map<string, CodeLanguage>([
  ['vue', 'vue'],
  ['svelte', 'svelte'],
  ['ts', 'typescript'],
  ['mts', 'typescript'],
  ['cts', 'typescript'],
  ['tsx', 'tsx'],
  ['js', 'javascript'],
  ['mjs', 'javascript'],
  ['cjs', 'javascript'],
  ['jsx', 'jsx'],
  ['html', 'html'],
  ['htm', 'html'],
  ['json', 'json'],
  ['jsonc', 'jsonc'],
  ['css', 'css'],
  ['scss', 'scss'],
  ['md', 'markdown'],
  ['markdown', 'markdown'],
  ['yaml', 'yaml'],
  ['yml', 'yaml'],
  ['diff', 'diff'],
  ['patch', 'diff'],
])

export interface FileMedium {
  kind: 'image' | 'audio' | 'video' | 'pdf'
  mediaType: string
}

const EXTENSIONS = new Map<string, FileMedium>([
  ['jpg', { kind: 'image', mediaType: 'image/jpeg' }],
  ['jpeg', { kind: 'image', mediaType: 'image/jpeg' }],
  ['png', { kind: 'image', mediaType: 'image/png' }],
  ['gif', { kind: 'image', mediaType: 'image/gif' }],
  ['webp', { kind: 'image', mediaType: 'image/webp' }],
  ['avif', { kind: 'image', mediaType: 'image/avif' }],
  ['bmp', { kind: 'image', mediaType: 'image/bmp' }],
  ['ico', { kind: 'image', mediaType: 'image/x-icon' }],
  ['svg', { kind: 'image', mediaType: 'image/svg+xml' }],
  ['mp3', { kind: 'audio', mediaType: 'audio/mpeg' }],
  ['wav', { kind: 'audio', mediaType: 'audio/wav' }],
  ['ogg', { kind: 'audio', mediaType: 'audio/ogg' }],
  ['m4a', { kind: 'audio', mediaType: 'audio/mp4' }],
  ['flac', { kind: 'audio', mediaType: 'audio/flac' }],
  ['mp4', { kind: 'video', mediaType: 'video/mp4' }],
  ['webm', { kind: 'video', mediaType: 'video/webm' }],
  ['mov', { kind: 'video', mediaType: 'video/quicktime' }],
  ['pdf', { kind: 'pdf', mediaType: 'application/pdf' }],
])

/** Control characters that no text holds; tab, vertical tab, form feed and line ends are text. */
const binary = /[\x00-\x08\x0e-\x1f]/

export function codeLanguage(file: string): CodeLanguage {
  const name = baseName(file)
  if (/^[jt]sconfig(?:\..*)?\.json$/s.test(name)) return 'jsonc'
  return LANGUAGES.get(extension(name) ?? name) ?? 'text'
}

/** What kind of media a file is, or nothing when its bytes must decide. */
export function contentFileMedia(name: string, mediaType: string): FileMedium | undefined {
  // Browsers label some code files with video types, so the name of a code file wins.
  if (codeLanguage(name) !== 'text') return undefined
  const known = EXTENSIONS.get(extension(baseName(name)) ?? '')
  if (known) return { ...known }
  const type = mediaType.replace(/;.*/s, '').trim().toLowerCase()
  if (type === 'application/pdf') return { kind: 'pdf', mediaType: type }
  const kind = (['image', 'audio', 'video'] as const).find((kind) => type.startsWith(`${kind}/`))
  return kind && { kind, mediaType }
}

/**
 * The text of a file's bytes, or nothing when they are no clean UTF-8. With its byte order mark kept,
 * a text can be saved back exactly as it was.
 */
export function decodeContentText(bytes: Uint8Array, keepBom = false): string | undefined {
  try {
    const text = new TextDecoder('utf-8', { fatal: true, ignoreBOM: keepBom }).decode(bytes)
    return binary.test(text) ? undefined : text
  } catch {
    return undefined
  }
}

function baseName(file: string): string {
  return file.replace(/^.*[\\/]/s, '').toLowerCase()
}

function extension(name: string): string | undefined {
  const point = name.lastIndexOf('.')
  return point < 0 ? undefined : name.slice(point + 1)
}
