/** The texts of files as they are written down, and as they are edited. */

export const BYTE_ORDER_MARK = '\ufeff'

/** What says something about the whole file, and is no part of what people write. */
export function leadOf(text: string): string {
  return text.startsWith(BYTE_ORDER_MARK) ? BYTE_ORDER_MARK : ''
}

export function linesOf(text: string): string[] {
  return text.slice(leadOf(text).length).split(/\r\n?|\n/)
}
