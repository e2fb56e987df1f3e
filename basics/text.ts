/** Texts, measured in UTF-16 units. */

import { within } from './values.ts'

/** Whether a text is empty or holds only white space and line ends. */
export function isBlank(value: string): boolean {
  return value.trim() === ''
}

/** Whether a value is a text of so many units, whatever they are. */
export function hasUnits(value: unknown, min: number, max: number): value is string {
  return typeof value === 'string' && within(value.length, min, max)
}

/** Whether a value is a text within a limit, without NUL, and not blank where it must say something. */
export function isText(value: unknown, limit: number, nonEmpty = false): value is string {
  return (
    typeof value === 'string' &&
    value.length <= limit &&
    !(nonEmpty && isBlank(value)) &&
    !value.includes('\0')
  )
}

/** The first units of a text, at most so many, without half a character at the end. */
export function cutText(value: string, limit: number): string {
  const cut = value.slice(0, limit)
  return cut.length < value.length ? cut.replace(/[\ud800-\udbff]$/, '') : cut
}
